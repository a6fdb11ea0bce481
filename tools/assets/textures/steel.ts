import { type Chance, cracks, fieldOf, noise, ramp, runOff, stones } from "./fields";
import type { Painter } from "./surface";

/** Scuffed sheet steel. The town's shader takes red above blue for rust, so all that isn't rust stays a cool grey. */
export function wornSteel(chance: Chance): Painter {
  const [clouds, corrosion, scale] = [noise(chance, 8, 0.8), noise(chance, 18, 0.8), noise(chance, 90, 0.8)];
  const streaks = noise(chance, 50, 0.7, 6);
  const scratches = cracks(chance, { count: 170, length: 130, width: 0.9, jag: 0.05 });
  const pits = stones(chance, 1500, 0.8, 4);
  const rust = fieldOf((at) =>
    Math.max(ramp(1.8, 2.4, corrosion[at] + scale[at] * 0.2), pits.rise[at] * ramp(0, 1.2, corrosion[at])),
  );
  const bleeding = runOff(rust, (at) => 0.95 + 0.042 * ramp(-1.2, 1.2, streaks[at]));
  return (texel, at) => {
    texel.coat(0x919496);
    texel.coat(0x6c7175, ramp(0.3, 1.3, clouds[at]) * 0.35);
    texel.lighten(streaks[at] * 0.014 + scale[at] * 0.018 - clouds[at] * 0.02);
    texel.coat(0xbcc0c3, scratches[at] * 0.6);
    texel.coat(0x8b6a4c, Math.max(bleeding[at] * 0.55, ramp(1, 2, corrosion[at]) * 0.4));
    texel.coat(0x7d5338, rust[at] * 0.9);
    texel.coat(0x4b3226, rust[at] * ramp(-0.8, 1.2, scale[at]) * 0.8);
    texel.height = rust[at] * scale[at] * 0.5 - pits.rise[at] * 0.6;
  };
}
