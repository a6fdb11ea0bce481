// All leg: a small man on the legs of a giant, one of them in an enormous boot.
import { humanTrunk, shapeArms, shapeHands } from "./anatomy";
import { Clay } from "./clay";
import { fleshPalette, shapeFace, shapeHair } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { framesOf, standingFeet } from "./walk";

const limbs: Limbs = {
  arm: [0.16, 1.6, -0.02],
  fore: [0.335, 1.43, -0.025],
  hand: [0.49, 1.28, -0.01],
  fingers: [0.55, 1.22, -0.005],
  thigh: [0.125, 1.12, 0],
  calf: [0.16, 0.58, 0.015],
  foot: [0.175, 0.12, -0.04],
  ball: [0.185, 0.035, 0.12],
};
const joints = jointsOf(
  { ...humanTrunk, pelvis: [0, 1.16, 0], belly: [0, 1.24, -0.01], chest: [0, 1.4, -0.015] },
  limbs,
);
const denim: Triple = [0.075, 0.1, 0.135];
const leather: Triple = [0.1, 0.045, 0.025];
const vest: Triple = [0.6, 0.55, 0.46];
const sole: Triple = [0.03, 0.028, 0.026];

function shapeBoot(clay: Clay): void {
  clay.only("R", () => {
    const firm = { blend: 0.02 };
    clay.paint = leather;
    clay.limb("calf", clay.along("calf", "foot", 0.3), clay.at("foot"), 0.135, 0.105, 1, undefined, firm);
    clay.limb(
      "calf",
      clay.along("calf", "foot", 0.27, [0, 0, -0.02]),
      clay.along("calf", "foot", 0.36, [0, 0, -0.02]),
      0.15,
      0.148,
      1,
      undefined,
      firm,
    );
    clay.limb(
      "foot",
      clay.at("foot", [0, -0.02, -0.02]),
      clay.at("ball", [0, 0.05, 0.03]),
      0.1,
      0.1,
      1,
      undefined,
      firm,
    );
    clay.ball("foot", clay.at("ball", [0, 0.05, 0.1]), [0.115, 0.095, 0.13], undefined, firm);
    clay.paint = sole;
    clay.block("foot", clay.at("ball", [0, -0.005, 0.02]), [0.122, 0.03, 0.225], 0.025, undefined, { blend: 0.006 });
    clay.block("foot", clay.at("foot", [0, -0.095, -0.06]), [0.1, 0.04, 0.085], 0.02, undefined, { blend: 0.006 });
  });
}

function shape(): Clay {
  const clay = new Clay(joints);
  clay.paint = denim;
  clay.both((side) => {
    const girth = side === "R" ? 1.12 : 1;
    clay.limb("thigh", clay.at("thigh", [0.012, 0, 0]), clay.at("calf"), 0.125 * girth, 0.082 * girth);
    clay.ball("thigh", clay.along("thigh", "calf", 0.38, [0.015, 0, 0.04]), [0.1 * girth, 0.2, 0.085 * girth]);
    clay.ball("thigh", clay.along("thigh", "calf", 0.45, [0, 0, -0.045]), [0.085 * girth, 0.2, 0.07 * girth]);
    clay.limb("calf", clay.at("calf"), clay.at("foot"), 0.08 * girth, 0.052);
    clay.ball("calf", clay.along("calf", "foot", 0.32, [0, 0, -0.04]), [0.072 * girth, 0.13, 0.066 * girth]);
  });
  clay.ball("pelvis", [0, 1.14, -0.01], [0.2, 0.11, 0.145]);
  clay.both(() => clay.ball("pelvis", [0.08, 1.1, -0.085], [0.1, 0.1, 0.085]));
  clay.only("L", () => {
    clay.paint = leather;
    clay.limb(
      "foot",
      clay.at("foot", [0, -0.03, -0.02]),
      clay.at("ball", [0, 0.025, 0.01]),
      0.056,
      0.054,
      0.85,
      [0, 1, 0],
    );
    clay.ball("foot", clay.at("ball", [0, 0.012, 0.045]), [0.058, 0.045, 0.07]);
  });
  shapeBoot(clay);
  clay.paint = vest;
  clay.limb("belly", [0, 1.22, 0], [0, 1.34, -0.01], 0.13, 0.135, 0.8, undefined, { blend: 0.02 });
  clay.ball("chest", [0, 1.47, -0.018], [0.155, 0.155, 0.115]);
  clay.paint = fleshPalette.skin;
  clay.both(() =>
    clay.limb("chest", [0.04, 1.605, -0.025], clay.at("arm", [-0.01, 0, 0]), 0.052, 0.05, 1, undefined, {
      blend: 0.02,
    }),
  );
  shapeArms(clay, { trunk: 1, arms: 0.85, legs: 1 });
  shapeHands(clay, 0.95, 0.85);
  clay.moved([0, 1.775, 0], [0, 1.77, 0.005], 1, () => {
    shapeFace(clay, fleshPalette, { gape: 0.01, jaw: 1.2, brow: 1.3 });
    shapeHair(clay, fleshPalette);
  });
  return clay;
}

const guard = {
  L: { upper: [0.4, -0.85, 0.3], fore: [-0.35, 0.75, 0.75], hand: [-0.3, 0.6, 0.7], roll: 0.3 },
  R: { upper: [0.45, -0.85, 0.1], fore: [-0.3, 0.8, 0.55], hand: [-0.3, 0.7, 0.5], roll: 0.3 },
} as const satisfies BodyPose["arms"];

const stand: BodyPose = {
  hips: { at: [0, -0.02, 0], turn: [0, 0, 0] },
  belly: [0.03, 0, 0],
  chest: [0.05, 0, 0],
  neck: [0.1, 0, 0],
  head: [-0.05, 0, 0],
  arms: guard,
  feet: standingFeet(0.19, 0.2),
};

const windup: BodyPose = {
  ...stand,
  hips: { at: [0.09, -0.06, 0.02], turn: [0.15, 0.25, 0.05] },
  belly: [0.1, -0.1, -0.03],
  chest: [0.1, -0.15, 0],
  feet: {
    L: { x: 0.13, z: 0.04, lift: 0, heel: 0, turn: 0.35 },
    R: { x: 0.2, z: -0.62, lift: 0.42, heel: 1.2, turn: 0 },
  },
};

const kick: BodyPose = {
  ...stand,
  hips: { at: [0.1, -0.05, -0.04], turn: [-0.3, -0.3, 0.05] },
  belly: [-0.12, 0.1, 0],
  chest: [0.05, 0.1, 0],
  arms: {
    L: { upper: [0.8, -0.4, 0.4], fore: [0.2, 0.5, 0.8], hand: [0, 0.5, 0.8], roll: 0.3 },
    R: { upper: [0.8, -0.45, -0.5], fore: [0.4, 0.2, 0.3], hand: [0.2, 0.2, 0.5], roll: 0.3 },
  },
  feet: {
    L: { x: 0.13, z: -0.02, lift: 0, heel: 0, turn: 0.5 },
    R: { x: 0.12, z: 0.96, lift: 0.92, heel: -1.1, turn: 0 },
  },
};

export const oskid: Figure = {
  clay: shape,
  frames: framesOf(
    stand,
    {
      width: 0.16,
      sway: 0.05,
      crouch: 0.03,
      twist: 0.1,
      roll: 0.05,
      lean: 0.04,
      nod: 0.02,
      swing: 0.08,
      heel: 0.75,
      lift: 1.4,
    },
    windup,
    kick,
  ),
  fine: {
    x: [
      [-0.7, -0.46],
      [-0.12, 0.12],
      [0.46, 0.7],
    ],
    y: [
      [1.1, 1.32],
      [1.7, 2.2],
    ],
    z: [[-0.16, 0.2]],
  },
  vertices: 4500,
  colour: [0.75, 0.75, 0.75],
};
