import { type Chance, mix, noise, ramp, stones } from "./fields";
import type { Painter } from "./surface";

const chips = [0x62615f, 0x737270, 0x82807b, 0x6a6a6b, 0x8e887d, 0x7b746a, 0x595a5b, 0x777675, 0x98958d];
/** Stones of two to four centimetres are all that the street's camera can tell apart, so these differ most. */
const gravel = [0x2b2b2c, 0x2f2e2e, 0x343434, 0x666563, 0x6d6c6a, 0x75736f, 0x9f9b91, 0xaaa69c, 0xb3aea2];

const pick = (colours: readonly number[], draw: number) => colours[Math.floor(draw * colours.length)];

/** Two metres of sun-bleached road. The wider a mark, the fainter: it returns with every tile, and the eye would count. */
export function wornAsphalt(chance: Chance): Painter {
  const [bleached, dented, worn] = [noise(chance, 7), noise(chance, 17, 0.7), noise(chance, 36, 1)];
  const [lumps, sand] = [noise(chance, 60), noise(chance, 400, 0.9)];
  const coarse = stones(chance, 5200, 5, 11);
  const fine = stones(chance, 42000, 2, 5.5);
  const grit = stones(chance, 70000, 0.9, 2.2);
  const lostStones = stones(chance, 900, 1.5, 5.5);
  return (texel, at) => {
    const exposed = ramp(-1.1, 1.1, worn[at]);
    const tar = ramp(0.6, 1.6, -worn[at]);
    const stone = ramp(0.2, 0.6, coarse.rise[at]);
    const chip = ramp(0.25, 0.75, fine.rise[at]);

    texel.coat(0x4f4e4d, 1, 0.92);
    texel.lighten(grit.rise[at] * (grit.tone[at] - 0.3) * 0.5);
    texel.coat(pick(chips, fine.tone[at]), chip * mix(0.3, 0.8, exposed), 0.76);
    texel.coat(0x2f2f30, tar * 0.4, 0.84);
    texel.coat(pick(gravel, coarse.tone[at]), stone * 0.85, 0.74);
    texel.lighten(bleached[at] * 0.01 + dented[at] * 0.015 + sand[at] * 0.05);

    const aggregate = Math.max(fine.rise[at], grit.rise[at] * 0.6);
    texel.height =
      aggregate * 0.5 - lostStones.rise[at] * 1.8 + lumps[at] * 0.7 + dented[at] * 1.2 + coarse.rise[at] * 0.8;
  };
}
