// Narrow and raw: its arms trail behind it while it screams.
import { humanFine, humanLimbs, humanTrunk, shapeArms, shapeHands, shapeLegs, shapeTrunk } from "./anatomy";
import { Clay } from "./clay";
import { fleshPalette, shapeFace } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { bothArms, framesOf, standingFeet } from "./walk";

const limbs: Limbs = {
  ...humanLimbs,
  arm: [0.15, 1.575, -0.03],
  fore: [0.36, 1.365, -0.035],
  hand: [0.56, 1.165, -0.015],
  fingers: [0.635, 1.09, -0.005],
};
const joints = jointsOf(humanTrunk, limbs);
const cloth: Triple = [1, 1, 1];
const rag: Triple = [0.09, 0.08, 0.062];

function shapeRags(clay: Clay): void {
  clay.paint = rag;
  const torn = { blend: 0.012 };
  for (const [x, z, length, wide] of [
    [0.1, -0.1, 0.5, 0.05],
    [0.0, -0.12, 0.62, 0.06],
    [-0.1, -0.1, 0.42, 0.05],
    [0.155, -0.02, 0.36, 0.04],
    [-0.155, -0.02, 0.5, 0.045],
  ] as const) {
    clay.limb(
      "pelvis",
      [x, 1.12, z],
      [x * 1.25, 1.12 - length, z * 1.5 - 0.05],
      wide,
      wide * 0.45,
      0.3,
      [x * 0.6, 0, z],
      torn,
    );
  }
  for (const [x, length] of [
    [0.08, 0.4],
    [-0.06, 0.5],
  ] as const)
    clay.limb("chest", [x, 1.56, -0.1], [x * 1.2, 1.56 - length, -0.19], 0.05, 0.02, 0.3, [0, 0, 1], torn);
  clay.paint = fleshPalette.skin;
}

function shape(): Clay {
  const clay = new Clay(joints);
  const build = { trunk: 0.84, arms: 0.84, legs: 0.86 };
  clay.paint = cloth;
  clay.bare = 0;
  shapeLegs(clay, build);
  clay.ball("pelvis", [0, 1.0, -0.008], [0.14, 0.1, 0.1]);
  clay.paint = fleshPalette.skin;
  clay.bare = 1;
  shapeTrunk(clay, build);
  clay.both(() => {
    clay.limb(
      "foot",
      clay.at("foot", [0, -0.04, -0.04]),
      clay.at("ball", [0, 0.005, 0.05]),
      0.036,
      0.038,
      0.7,
      [0, 1, 0],
    );
    for (let rib = 0; rib < 4; rib++)
      clay.limb(
        "chest",
        [0.12, 1.4 - rib * 0.045, -0.03],
        [0.05, 1.36 - rib * 0.045, 0.085],
        0.011,
        0.01,
        1,
        undefined,
        { blend: 0.012 },
      );
  });
  shapeArms(clay, build);
  shapeHands(clay, 1.3, 0.25);
  clay.moved([0, 1.775, 0], [0, 1.76, 0], 1.05, () => {
    shapeFace(clay, fleshPalette, { gape: 0.062, brow: 0.9, neck: 0.05 });
    clay.both(() => {
      for (const aside of [0.014, 0.034])
        clay.limb("neck", [aside, 1.79, 0.02], [aside * 1.5, 1.63, 0.03], 0.009, 0.009, 1, undefined, { blend: 0.008 });
    });
  });
  shapeRags(clay);
  return clay;
}

const stand: BodyPose = {
  hips: { at: [0, -0.02, -0.02], turn: [0.12, 0, 0] },
  belly: [0.08, 0, 0],
  chest: [0.06, 0, 0],
  neck: [0.12, 0, 0],
  head: [-0.3, 0, 0],
  arms: bothArms({ upper: [0.68, -0.6, -0.55], fore: [0.6, -0.6, -0.75], hand: [0.6, -0.3, -0.8], roll: -0.4 }),
  feet: standingFeet(0.15, 0.1),
};

const windup: BodyPose = {
  ...stand,
  hips: { at: [0, -0.02, 0.02], turn: [-0.1, 0, 0] },
  belly: [-0.16, 0, 0],
  chest: [-0.24, 0, 0],
  neck: [-0.15, 0, 0],
  head: [-0.3, 0, 0],
  arms: bothArms({ upper: [0.85, 0.45, -0.4], fore: [0.75, 0.7, -0.3], hand: [0.7, 0.6, 0], roll: -0.2 }),
};

export const howler: Figure = {
  clay: shape,
  frames: framesOf(
    stand,
    {
      width: 0.09,
      sway: 0.025,
      crouch: 0.04,
      twist: 0.1,
      roll: 0.05,
      lean: 0.14,
      nod: 0.05,
      swing: 0.1,
      heel: 1,
      lift: 1.1,
    },
    windup,
  ),
  fine: humanFine,
  vertices: 4500,
  colour: [0.4, 0.42, 0.36],
};
