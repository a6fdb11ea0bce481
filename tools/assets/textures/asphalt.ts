import { type Chance, mix, noise, ramp, stones } from "./fields";
import type { Painter } from "./surface";

const rocks = [0x62615f, 0x737270, 0x82807b, 0x6a6a6b, 0x8e887d, 0x7b746a, 0x595a5b, 0x777675, 0x98958d];

/** Two metres of sun-bleached road. The wider a mark, the fainter: it returns with every tile, and the eye would count. */
export function wornAsphalt(chance: Chance): Painter {
  const [bleached, dented, worn] = [noise(chance, 7), noise(chance, 17, 0.7), noise(chance, 36, 1)];
  const [lumps, sand] = [noise(chance, 60), noise(chance, 400, 0.9)];
  const clods = stones(chance, 4000, 9, 18);
  const chippings = stones(chance, 42000, 2, 5.5);
  const grit = stones(chance, 70000, 0.9, 2.2);
  const lostStones = stones(chance, 900, 1.5, 5.5);
  return (texel, at) => {
    const exposed = ramp(-1.1, 1.1, worn[at]);
    const tar = ramp(0.6, 1.6, -worn[at]);
    const clod = clods.rise[at] * (clods.tone[at] - 0.5);
    const stone = ramp(0.25, 0.75, chippings.rise[at]);

    texel.coat(0x535251, 1, 0.92);
    texel.lighten(grit.rise[at] * (grit.tone[at] - 0.3) * 0.5);
    texel.coat(rocks[Math.floor(chippings.tone[at] * rocks.length)], stone * mix(0.3, 1, exposed), 0.76);
    texel.coat(0x8a8376, exposed * (1 - stone) * 0.6, 0.98);
    texel.coat(0x2f2f30, tar * 0.85, 0.84);
    texel.lighten(clod * 0.55 + bleached[at] * 0.015 + dented[at] * 0.025 + sand[at] * 0.05);

    const aggregate = Math.max(chippings.rise[at], grit.rise[at] * 0.6);
    texel.height = aggregate * 0.6 - lostStones.rise[at] * 1.8 + lumps[at] * 0.7 + dented[at] * 1.2 + clod * 4;
  };
}
