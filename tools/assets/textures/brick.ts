import { type Chance, cracks, mix, noise, ramp, stones, tileSize, wrap } from "./fields";
import type { Painter } from "./surface";

// A tile covers about 3.6 m of wall.
const bond = { courses: 40, stretchers: 14, headerEvery: 5, halfJoint: 1.7, corner: 3.2 } as const;
const clays = [0x8f5440, 0x935d49, 0x86503f, 0x9a6851, 0x8b5946, 0x7b4a3c, 0x8e5b47, 0x6b4a41, 0xa3765b, 0x8d5642];
const courseHeight = tileSize / bond.courses;

function layCourse(chance: Chance, course: number) {
  const count = bond.stretchers * (course % bond.headerEvery === 0 ? 2 : 1);
  const spread = () => chance() * 2 - 1;
  return {
    length: tileSize / count,
    shift: (tileSize / bond.stretchers) * ((course % 2) / 2 + (count > bond.stretchers ? 0.25 : 0) + spread() * 0.08),
    bricks: Array.from({ length: count }, () => ({
      clay: clays[Math.floor(chance() * clays.length)],
      tone: spread() * 0.09,
      offsetX: spread() * 1.1,
      offsetY: spread() * 0.7,
      skew: spread() * 0.018,
      tilt: spread() * 0.03,
      proud: spread() * 0.8,
      decay: chance() ** 5,
      burntEnd: spread() ** 3,
      // Each brick reads the noise at a place of its own, so that no mark runs on across a joint.
      grainOffset: Math.floor(chance() * tileSize) * tileSize,
    })),
  };
}

/** Old clay brick in common bond: chipped and spalled faces, washed-out joints, lime bloom and soot. */
export function brickWall(chance: Chance): Painter {
  const courses = Array.from({ length: bond.courses }, (_, course) => layCourse(chance, course));
  const sag = noise(chance, 5, 0.35);
  const [erosion, bloom, soot] = [10, 14, 9].map((cells) => noise(chance, cells, 0.78));
  const [chips, flakes, sand] = [noise(chance, 90), noise(chance, 36), noise(chance, 400, 0.9)];
  const [mottle, streaks] = [noise(chance, 40, 0.8, 80), noise(chance, 48, 0.7, 4)];
  const pores = stones(chance, 9000, 0.6, 2.2);
  const splits = cracks(chance, { count: 6, length: 300, width: 1.5, jag: 1, heading: Math.PI / 2 });
  return (texel, at, x, y) => {
    const level = wrap(y + sag[at] * 0.9 + courseHeight / 2, tileSize) / courseHeight;
    const course = courses[Math.floor(level)];
    const along = wrap(x + course.shift, tileSize) / course.length;
    const brick = course.bricks[Math.floor(along)];
    const own = (at + brick.grainOffset) % sand.length;
    const dx = ((along % 1) - 0.5) * course.length + brick.offsetX;
    const dy = ((level % 1) - 0.5) * courseHeight + brick.offsetY + dx * brick.skew;
    const pastCorner = (offset: number, span: number) =>
      Math.max(0, Math.abs(offset) - span / 2 + bond.halfJoint + bond.corner);
    const edge = bond.corner - Math.hypot(pastCorner(dx, course.length), pastCorner(dy, courseHeight));
    const chipped = Math.max(0, flakes[own] + chips[own] * 0.5 - 0.9) * 2.6 * ramp(bond.corner, 1.5, edge);
    const inside = edge + 0.2 + chips[own] * 0.3 - chipped;
    const face = ramp(-0.6, 0.8, inside);
    const spall = ramp(1.9, 2.2, -flakes[own] + brick.decay * 2.4 + erosion[at] * 0.3);
    const washedOut = ramp(0.1, 1.4, erosion[at]);

    texel.coat(brick.clay, 1, 0.8 + mottle[own] * 0.04);
    texel.coat(0x453834, ramp(0, 30, dx * brick.burntEnd) * 0.6, 0.66);
    texel.coat(0xae7454, spall * 0.6, 0.96);
    texel.lighten(brick.tone + mottle[own] * 0.07);
    texel.coat(0xb0a18e, ramp(0.9, 2.6, chips[at] * 0.6 + mottle[at] * 0.5 - erosion[at] * 0.5) * 0.6);
    texel.coat(0xa0988a, 1 - face, 0.97);
    texel.coat(0x524a41, (1 - face) * washedOut * 0.75);
    texel.coat(0xbdb5a8, ramp(0.3, 2.6, bloom[at] + sand[at] * 0.35 + mottle[own] * 0.3) * 0.36, 0.98);
    texel.coat(0x38332e, ramp(-0.4, 2.6, soot[at] * 0.6 + streaks[at] * 0.7) * 0.34);
    texel.lighten(sand[at] * 0.06 - 0.02 - splits[at] * 0.5);

    const clay = brick.proud + dx * brick.tilt + mottle[own] * 0.22 - spall * (1.5 + chips[at] * 0.4);
    const mortar = -1.9 - washedOut * 2 + chips[at] * 0.3;
    const relief = mix(mortar, clay, ramp(-0.8, 2, inside));
    texel.height = relief + sand[at] * 0.11 - pores.rise[at] * 1.1 - splits[at] * 2.5;
  };
}
