import { blur, type Chance, cracks, mix, noise, ramp, stones } from "./fields";
import type { Painter } from "./surface";

const rocks = [0x62615f, 0x737270, 0x82807b, 0x6a6a6b, 0x8e887d, 0x7b746a, 0x595a5b, 0x777675, 0x98958d];

/** Two metres of sun-bleached road. It repeats every few steps, so it has no mark that the eye could count. */
export function wornAsphalt(chance: Chance): Painter {
  const [wear, dust] = [noise(chance, 24, 0.8), noise(chance, 20, 0.8)];
  const [lumps, sand] = [noise(chance, 60), noise(chance, 400, 0.9)];
  const chippings = stones(chance, 42000, 2, 5.5);
  const grit = stones(chance, 70000, 0.9, 2.2);
  const lostStones = stones(chance, 900, 1.5, 5.5);
  const splits = cracks(chance, { count: 12, length: 300, width: 1.2, jag: 1.1 });
  const crumbling = blur(splits, 4);
  return (texel, at) => {
    const exposed = ramp(-2.4, 1.2, wear[at]);
    const stone = ramp(0.25, 0.75, chippings.rise[at]);

    texel.coat(0x535251, 1, 0.92);
    texel.lighten(grit.rise[at] * (grit.tone[at] - 0.3) * 0.5);
    texel.coat(rocks[Math.floor(chippings.tone[at] * rocks.length)], stone * mix(0.45, 1, exposed), 0.76);
    texel.coat(0x837c70, ramp(-0.3, 2.4, dust[at]) * (1 - stone) * 0.25, 0.98);
    texel.lighten(sand[at] * 0.05 + lumps[at] * 0.02 - splits[at] * 0.35 - crumbling[at] * 0.25);

    const aggregate = Math.max(chippings.rise[at] * mix(0.7, 1.5, exposed), grit.rise[at] * 0.6);
    texel.height = aggregate * 0.7 + lumps[at] * 0.3 - lostStones.rise[at] * 2.2 - splits[at] * 2.2;
  };
}
