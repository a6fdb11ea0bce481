// Walks stiffly under its plates.
import { humanFine, humanJoints, shapeArms, shapeHands, shapeLegs, shapeShoes, shapeTrunk } from "./anatomy";
import { Clay } from "./clay";
import { fleshPalette, shapeFace } from "./face";
import type { Figure } from "./figure";
import type { BodyPose, Triple } from "./skeleton";
import { bothArms, framesOf, standingFeet } from "./walk";

const cloth: Triple = [1, 1, 1];

function shape(): Clay {
  const clay = new Clay(humanJoints);
  const build = { trunk: 1.16, arms: 1.25, legs: 1.2 };
  clay.paint = cloth;
  clay.bare = 0;
  shapeLegs(clay, build);
  shapeTrunk(clay, build);
  clay.paint = fleshPalette.skin;
  clay.bare = 1;
  shapeArms(clay, build);
  shapeHands(clay, 1.2, 0.7);
  clay.paint = [0.045, 0.04, 0.036];
  shapeShoes(clay, 1.3);
  clay.moved([0, 1.775, 0], [0, 1.74, 0], 1.05, () =>
    shapeFace(clay, fleshPalette, { gape: 0.008, jaw: 1.2, neck: 0.075 }),
  );
  return clay;
}

const stand: BodyPose = {
  hips: { at: [0, 0, 0], turn: [0, 0, 0] },
  belly: [0.02, 0, 0],
  chest: [0.02, 0, 0],
  neck: [0.06, 0, 0],
  head: [0, 0, 0],
  arms: bothArms({ upper: [0.55, -0.8, 0.1], fore: [0.12, -0.3, 0.9], hand: [0, -0.35, 0.9], roll: 0.5 }),
  feet: standingFeet(0.175, 0.12),
};

const windup: BodyPose = {
  ...stand,
  belly: [-0.12, 0, 0],
  chest: [-0.16, 0, 0],
  arms: bothArms({ upper: [0.62, 0.6, -0.25], fore: [0, 0.9, 0.05], hand: [0, 0.9, 0.2], roll: 0.4 }),
};

export const bulwark: Figure = {
  clay: shape,
  frames: framesOf(
    stand,
    {
      width: 0.15,
      sway: 0.05,
      crouch: 0.01,
      twist: 0.04,
      roll: 0.05,
      lean: 0,
      nod: 0,
      swing: 0.08,
      heel: 0.35,
      lift: 0.6,
    },
    windup,
  ),
  fine: humanFine,
  vertices: 3600,
  colour: [0.4, 0.42, 0.36],
};
