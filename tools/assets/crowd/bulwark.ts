// Walks stiffly under its plates.
import {
  humanFine,
  humanJoints,
  shapeBelt,
  shapeForearm,
  shapeGaps,
  shapeHands,
  shapeShirt,
  shapeShoes,
  shapeTrousers,
} from "./anatomy";
import { Clay } from "./clay";
import { fleshOf, shapeFace } from "./face";
import type { Figure } from "./figure";
import type { BodyPose, Triple } from "./skeleton";
import { bothArms, framesOf, standingFeet } from "./walk";

const palette = fleshOf([0.345, 0.375, 0.29]);
const leather: Triple = [0.045, 0.04, 0.036];

/**
 * The order follows the paint: cloth first, with `bare` at 0, then skin, then leather for the
 * shoes. A call moved across one of those assignments changes its colour.
 */
function shape(): Clay {
  const clay = new Clay(humanJoints);
  const build = { trunk: 1.16, arms: 1.2, legs: 1.18 };
  clay.paint = [1, 1, 1];
  clay.bare = 0;
  shapeTrousers(clay, build);
  shapeShirt(clay, build);
  shapeBelt(clay, 0.195, 0.156);
  clay.paint = palette.skin;
  clay.bare = 1;
  // The forearm is built for whichever side is set, hence `both`.
  clay.both(() => shapeForearm(clay, 1.25));
  shapeHands(clay, 1.22, 0.7);
  clay.paint = leather;
  shapeShoes(clay, 1.3);
  // Lies outside `moved`, so its place and radii are final: it covers the head from y 1.67 to 1.91
  // in skin colour.
  clay.stain([0, 1.79, -0.02], [0.16, 0.12, 0.16], palette.skin, 1, 1);
  // Enlarges the face around its own centre. A point 0.1 above that centre lands at y 1.878.
  clay.moved([0, 1.775, 0], [0, 1.77, 0.005], 1.08, () => {
    shapeFace(clay, palette, { gape: 0.008, jaw: 1.2, neck: 0.075 });
  });
  shapeGaps(clay, palette.skin, leather);

  return clay;
}

const stand: BodyPose = {
  hips: { at: [0, 0, 0], turn: [0, 0, 0] },
  belly: [0.02, 0, 0],
  chest: [0.02, 0, 0],
  neck: [0.06, 0, 0],
  head: [0, 0, 0],
  arms: bothArms({ upper: [0.6, -0.78, 0.1], fore: [0.12, 0, 0.95], hand: [0, -0.1, 0.95], roll: 0.5 }),
  feet: standingFeet(0.155, 0.06),
};

/**
 * Hips, neck, head and feet stay as in `stand`. Only the belly, chest and arms move.
 */
const windup: BodyPose = {
  ...stand,
  belly: [-0.12, 0, 0],
  chest: [-0.16, 0, 0],
  arms: bothArms({ upper: [0.62, 0.6, -0.25], fore: [0, 0.9, 0.05], hand: [0, 0.9, 0.2], roll: 0.4 }),
};

const frames = framesOf(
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
);

export const bulwark: Figure = { clay: shape, frames, fine: humanFine, vertices: 3600, colour: [0.4, 0.42, 0.36] };
