import { type Chance, cracks, noise, ramp } from "./fields";
import type { Painter } from "./surface";

/** Limewashed render: trowel marks, crazing, tide lines of damp, and flakes down to the grey undercoat. */
export function flakingPlaster(chance: Chance): Painter {
  const [peeling, damp, trowel] = [noise(chance, 13, 0.66), noise(chance, 5, 0.66), noise(chance, 18, 0.7, 28)];
  const [sand, streaks] = [noise(chance, 256, 0.9), noise(chance, 50, 0.7, 4)];
  const crazing = cracks(chance, { count: 22, length: 300, width: 1.1, jag: 1 });
  return (texel, at) => {
    const flaked = ramp(1.1, 1.2, peeling[at]);
    const fallen = ramp(1.8, 1.9, peeling[at]);
    texel.coat(0xbab5a9);
    texel.coat(0x9a8e77, ramp(0.5, 0.7, damp[at]) * (0.16 + ramp(1.2, 0.6, damp[at]) * 0.14));
    texel.coat(0xa39e93, flaked);
    texel.coat(0x898377, fallen);
    texel.coat(0x6c695f, ramp(0, 2.8, streaks[at] + damp[at] * 0.5) * 0.25);
    texel.lighten(trowel[at] * 0.02 + sand[at] * (0.018 + fallen * 0.05) - crazing[at] * 0.3);
    texel.height = trowel[at] * 0.4 + sand[at] * 0.12 - flaked * 1.2 - fallen * 2 - crazing[at];
  };
}
