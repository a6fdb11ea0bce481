import { type Chance, cracks, fieldOf, noise, ramp, runOff, stones, tileSize, wrap } from "./fields";
import type { Painter } from "./surface";

const pourCount = 5;
const pourHeight = tileSize / pourCount;

/** How far the layers and what weeps out of them stand out. On a wall that repeats the tile, strong marks make blocks. */
const marks = { kept: { weeping: 0.12, tones: 0.25, clouds: 0.018 }, worn: { weeping: 0.42, tones: 1, clouds: 0.035 } };

/** Concrete poured in layers: cold joints that weep, air holes, and gravel where the skin has worn off. */
export function layeredConcrete(chance: Chance, state: keyof typeof marks): Painter {
  const mark = marks[state];
  const [waver, clouds, wear] = [noise(chance, 4, 0.52), noise(chance, 8, 0.8), noise(chance, 7, 0.72, 12)];
  const [strata, streaks] = [noise(chance, 7, 0.6, 36), noise(chance, 26, 0.8, 6)];
  const [lumps, sand, damp] = [noise(chance, 70, 0.7), noise(chance, 512, 1.3), noise(chance, 9, 0.7)];
  const gravel = stones(chance, 30000, 1.3, 4.5);
  const airHoles = stones(chance, 5200, 0.6, 2.8);
  const splits = cracks(chance, { count: 7, length: 380, width: 1, jag: 0.9 });
  const pourTones = Array.from({ length: pourCount }, () => (chance() - 0.5) * 0.06);
  const level = fieldOf((at, _, y) => wrap(y / pourHeight + 0.4 + waver[at] * 0.014, pourCount));
  const toJoint = level.map((value) => Math.abs(value - Math.round(value)) * pourHeight);
  const joint = fieldOf((at) => ramp(2.2, 0, toJoint[at] - lumps[at] * 0.6) * ramp(-1.6, 0.6, damp[at]));
  const weeping = runOff(
    fieldOf((at) => joint[at] * ramp(-0.8, 1.6, streaks[at])),
    (at) => 0.982 + 0.012 * ramp(-1, 1.5, streaks[at]),
  );
  return (texel, at) => {
    const bare = ramp(1.45, 1.8, wear[at] + ramp(26, 0, toJoint[at]) * 0.9);
    const pebble = gravel.rise[at] * bare;
    const hole = airHoles.rise[at] * ramp(-1, 0.8, strata[at] - damp[at]);

    texel.coat(0x9c9a93, 1, 0.84 + clouds[at] * 0.035 + sand[at] * 0.02);
    texel.coat(0x968c79, ramp(-0.5, 2, damp[at]) * 0.28);
    texel.coat(0xbcbab2, ramp(0.7, 1.5, clouds[at] + strata[at] * 0.5) * 0.22);
    texel.coat(0x878277, bare * 0.7, 0.97);
    texel.lighten(
      pourTones[Math.floor(level[at]) % pourCount] * mark.tones + clouds[at] * mark.clouds + strata[at] * 0.014,
    );
    texel.lighten(
      lumps[at] * 0.02 + sand[at] * 0.032 + (gravel.tone[at] - 0.5) * (pebble * 0.6 + gravel.rise[at] * 0.1),
    );
    texel.coat(0x504e46, weeping[at] * (mark.weeping + lumps[at] * 0.07), 0.74);
    texel.lighten(-splits[at] * 0.36 - joint[at] * 0.14 - hole * 0.25);

    const skin = strata[at] * 0.22 + lumps[at] * 0.16 + clouds[at] * 0.3 + sand[at] * 0.1;
    texel.height = skin - bare * 1.4 + pebble * 1.3 - hole * 1.8 - joint[at] * 1.5 - splits[at] * 1.3;
  };
}
