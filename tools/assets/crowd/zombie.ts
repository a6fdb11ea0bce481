// The walkers, and the patient whom a missing file falls back to.
import {
  type Build,
  humanFine,
  humanJoints,
  shapeBelt,
  shapeForearm,
  shapeHands,
  shapeShirt,
  shapeShoes,
  shapeTrousers,
} from "./anatomy";
import { Clay } from "./clay";
import { type Features, type Palette, shadePalette, shapeFace, shapeHair } from "./face";
import type { Figure } from "./figure";
import type { BodyPose, Triple } from "./skeleton";
import { framesOf, standingFeet } from "./walk";

/** Rotten, so that no head shines out of a crowd seen from above. */
const rottenPalette: Palette = { ...shadePalette, skin: [0.56, 0.5, 0.42] };

/** Where the game leaves the clothes open, and how far around. */
const tears: readonly (readonly [Triple, number])[] = [
  [[0.15, 0.56, 0.1], 0.15],
  [[-0.15, 0.56, 0.1], 0.15],
  [[-0.12, 1.34, 0.12], 0.16],
  [[0.41, 1.365, -0.03], 0.16],
  [[-0.41, 1.365, -0.03], 0.16],
  [[0, 1.69, -0.01], 0.15],
];

function dead(build: Build, features: Features, palette: Palette, hasHair: boolean): Clay {
  const clay = new Clay(humanJoints);
  clay.paint = shadePalette.skin;
  shapeTrousers(clay, build);
  shapeShoes(clay, 1.08);
  shapeShirt(clay, build);
  shapeBelt(clay, 0.166 * build.trunk, 0.134 * build.trunk);
  clay.paint = palette.skin;
  clay.both(() => shapeForearm(clay, build.arms));
  shapeHands(clay, 1.15);
  clay.moved([0, 1.775, 0], [0, 1.775, 0.012], 1.13, () => {
    shapeFace(clay, palette, features);
    if (hasHair) shapeHair(clay, palette, false);
  });
  for (const [at, reach] of tears) clay.stain(at, [reach, reach, reach], palette.skin);
  clay.only("L", () =>
    clay.stain(clay.along("fore", "hand", 0.5, [0, 0, 0.03]), [0.05, 0.09, 0.04], shadePalette.blood, 0.8),
  );
  clay.both(() => clay.stain(clay.at("fingers", [0.06, -0.06, 0]), [0.09, 0.09, 0.09], shadePalette.hollow, 0.55));
  return clay;
}

const stand: BodyPose = {
  hips: { at: [0, -0.02, -0.03], turn: [0.06, 0.05, 0.03] },
  belly: [0.08, 0, -0.04],
  chest: [0.14, -0.06, -0.05],
  neck: [0.2, 0.05, 0.1],
  head: [-0.16, 0.12, 0.28],
  arms: {
    L: { upper: [0.62, -0.7, 0.32], fore: [0.12, 0.42, 1], hand: [-0.1, -0.25, 0.95], roll: 1 },
    R: { upper: [0.66, -0.74, 0.2], fore: [0.1, 0.22, 1], hand: [-0.1, -0.4, 0.9], roll: 0.8 },
  },
  feet: standingFeet(0.165),
};

const windup: BodyPose = {
  ...stand,
  hips: { at: [0, -0.02, -0.02], turn: [-0.05, 0, 0] },
  belly: [-0.14, 0, 0],
  chest: [-0.2, 0, 0],
  neck: [0.05, 0, 0],
  head: [0.1, 0, 0.1],
  arms: {
    L: { upper: [0.55, 0.75, -0.25], fore: [0.12, 0.85, 0.15], hand: [-0.1, 0.6, 0.7], roll: 0.6 },
    R: { upper: [0.6, 0.65, -0.3], fore: [0.15, 0.85, 0.1], hand: [-0.1, 0.5, 0.7], roll: 0.6 },
  },
};

const frames = framesOf(
  stand,
  {
    width: 0.13,
    sway: 0.035,
    crouch: 0.03,
    twist: 0.14,
    roll: 0.07,
    lean: 0.08,
    nod: 0.05,
    swing: 0.16,
    heel: 0.6,
    lift: 0.75,
    drags: "R",
  },
  windup,
);

export const zombie: Figure = {
  clay: () => dead({ trunk: 1, arms: 1, legs: 1 }, { gape: 0.024 }, rottenPalette, true),
  frames,
  fine: humanFine,
  vertices: 2400,
  colour: [0.64, 0.82, 0.78],
};

/** Thin and bald. */
export const patient: Figure = {
  ...zombie,
  clay: () => dead({ trunk: 0.93, arms: 0.9, legs: 0.92 }, { gape: 0.012, brow: 1.2 }, shadePalette, false),
};
