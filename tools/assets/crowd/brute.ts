// The brute and the cycler: one skeleton and one rolling walk under two quite different bodies.
import { SphereGeometry } from "three";
import { humanTrunk, shapeLegs, shapeShoes } from "./anatomy";
import { Clay } from "./clay";
import { fleshPalette, shapeFace } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { bothArms, framesOf, standingFeet } from "./walk";

const limbs: Limbs = {
  arm: [0.35, 1.46, -0.02],
  fore: [0.6, 1.2, -0.025],
  hand: [0.83, 0.965, 0],
  fingers: [0.9, 0.89, 0.005],
  thigh: [0.125, 0.98, 0],
  calf: [0.16, 0.56, 0.012],
  foot: [0.175, 0.115, -0.035],
  ball: [0.185, 0.035, 0.12],
};
const joints = jointsOf(
  { ...humanTrunk, chest: [0, 1.28, -0.01], neck: [0, 1.56, 0.03], head: [0, 1.68, 0.06] },
  limbs,
);
const cloth: Triple = [1, 1, 1];

function shapeLower(clay: Clay, legs: number): void {
  clay.paint = cloth;
  clay.bare = 0;
  shapeLegs(clay, { trunk: 1, arms: 1, legs });
  clay.bare = 1;
  clay.paint = [0.05, 0.045, 0.04];
  shapeShoes(clay, 1.45);
  clay.paint = cloth;
  clay.bare = 0;
  clay.ball("pelvis", [0, 0.99, -0.005], [0.21, 0.11, 0.15]);
  clay.paint = fleshPalette.skin;
  clay.bare = 1;
}

function shapeHeavyArms(clay: Clay, girth: number, fists: number): void {
  clay.both(() => {
    clay.ball("arm", clay.at("arm", [0.02, 0, 0]), [0.125 * girth, 0.15 * girth, 0.13 * girth], [0, 0, 0.7]);
    clay.limb("arm", clay.at("arm"), clay.at("fore"), 0.1 * girth, 0.075 * girth);
    clay.ball(
      "arm",
      clay.along("arm", "fore", 0.55, [0, 0, 0.045 * girth]),
      [0.068 * girth, 0.13, 0.06 * girth],
      [0, 0, 0.77],
    );
    clay.ball(
      "arm",
      clay.along("arm", "fore", 0.5, [0, 0, -0.05 * girth]),
      [0.068 * girth, 0.14, 0.06 * girth],
      [0, 0, 0.77],
    );
    clay.limb("fore", clay.at("fore"), clay.at("hand"), 0.08 * girth, 0.062 * girth);
    clay.ball(
      "fore",
      clay.along("fore", "hand", 0.32, [0.01, 0, 0.01]),
      [0.092 * girth, 0.13, 0.086 * girth],
      [0, 0, 0.77],
    );
    const fist = clay.at("fingers");
    clay.ball(
      "hand",
      [fist[0] - 0.02, fist[1] + 0.02, fist[2]],
      [0.07 * fists, 0.085 * fists, 0.08 * fists],
      [0, 0, 0.77],
      { blend: 0.03 },
    );
    for (let finger = 0; finger < 4; finger++) {
      const z = fist[2] + (1.5 - finger) * 0.037 * fists;
      clay.limb(
        "hand",
        [fist[0] + 0.045 * fists, fist[1] - 0.005, z],
        [fist[0] - 0.02 * fists, fist[1] - 0.075 * fists, z],
        0.026 * fists,
        0.024 * fists,
        1,
        undefined,
        { blend: 0.008 },
      );
    }
    clay.limb(
      "hand",
      [fist[0] - 0.045, fist[1] + 0.01, fist[2] + 0.06 * fists],
      [fist[0] - 0.035 * fists, fist[1] - 0.06 * fists, fist[2] + 0.05 * fists],
      0.027 * fists,
      0.021 * fists,
      1,
      undefined,
      { blend: 0.01 },
    );
    clay.care(fist, 0.13, 1.5);
  });
}

function bruteClay(): Clay {
  const clay = new Clay(joints);
  shapeLower(clay, 1.35);
  clay.limb("belly", [0, 1.06, 0], [0, 1.22, 0], 0.19, 0.21, 0.74);
  clay.ball("chest", [0, 1.38, -0.015], [0.3, 0.2, 0.175], undefined, { blend: 0.06 });
  clay.both(() => {
    clay.ball("chest", [0.135, 1.42, 0.12], [0.15, 0.1, 0.06], [0, 0.3, -0.15]);
    clay.ball("chest", [0.16, 1.45, -0.13], [0.15, 0.13, 0.07], [0, -0.25, 0.1]);
    clay.limb("chest", [0.06, 1.535, -0.05], clay.at("arm", [-0.03, 0.03, -0.01]), 0.085, 0.09);
    for (let row = 0; row < 3; row++)
      clay.ball("belly", [0.055, 1.12 + row * 0.075, 0.135 + row * 0.006], [0.05, 0.034, 0.025], undefined, {
        blend: 0.018,
      });
    clay.limb("chest", [0.2, 1.36, 0.07], [0.17, 1.14, 0.06], 0.05, 0.035, 1, undefined, { blend: 0.03 });
  });
  shapeHeavyArms(clay, 1, 1.05);
  clay.moved([0, 1.775, 0], [0, 1.665, 0.09], 0.82, () =>
    shapeFace(clay, fleshPalette, { gape: 0.012, jaw: 1.35, brow: 1.5, neck: 0.1 }),
  );
  return clay;
}

function cyclerClay(): Clay {
  const clay = new Clay(joints);
  const { mouth, teeth, skin } = fleshPalette;
  shapeLower(clay, 1.2);
  clay.ball("belly", [0, 1.2, 0.06], [0.285, 0.24, 0.27], [0.15, 0, 0], { blend: 0.05 });
  clay.ball("chest", [0, 1.42, -0.01], [0.3, 0.17, 0.19], undefined, { blend: 0.08 });
  clay.both(() => {
    clay.ball("chest", [0.13, 1.4, 0.14], [0.11, 0.075, 0.06], [0.2, 0.3, -0.1]);
    clay.limb("chest", [0.06, 1.5, -0.04], clay.at("arm", [-0.03, 0.01, 0]), 0.08, 0.085);
  });
  shapeHeavyArms(clay, 0.92, 0.95);
  // The head is one dome on the shoulders, split by a wide mouth under a single eye.
  clay.limb("neck", [0, 1.5, 0], [0, 1.68, 0.03], 0.14, 0.13, 1, undefined, { blend: 0.05 });
  clay.ball("head", [0, 1.8, 0.03], [0.145, 0.165, 0.15], undefined, { blend: 0.03 });
  clay.limb("head", [-0.075, 1.9, 0.135], [0.075, 1.9, 0.135], 0.03, 0.03, 1, undefined, { blend: 0.03 });
  clay.hollow("head", [0, 1.842, 0.185], [0.064, 0.05, 0.05], 0.015);
  clay.stain([0, 1.842, 0.17], [0.085, 0.066, 0.07], fleshPalette.hollow);
  clay.hollow("head", [0, 1.715, 0.17], [0.085, 0.022, 0.05], 0.012);
  clay.stain([0, 1.715, 0.16], [0.1, 0.03, 0.07], mouth);
  clay.piece("head", new SphereGeometry(0.053, 14, 9).translate(0, 1.842, 0.148), [0.78, 0.7, 0.46]);
  clay.piece(
    "head",
    new SphereGeometry(1, 12, 6).scale(0.032, 0.032, 0.012).translate(0, 1.842, 0.192),
    [0.85, 0.4, 0.04],
  );
  clay.piece(
    "head",
    new SphereGeometry(1, 8, 4).scale(0.012, 0.017, 0.008).translate(0, 1.842, 0.2),
    [0.01, 0.01, 0.008],
  );
  for (let tooth = -3; tooth <= 3; tooth++) {
    const shape = new SphereGeometry(1, 4, 2).scale(0.011, 0.021, 0.01);
    clay.piece(
      "head",
      shape.translate(tooth * 0.021, 1.7 + (tooth % 2) * 0.012, 0.163 - tooth * tooth * 0.0028),
      teeth,
    );
  }
  clay.care([0, 1.8, 0.12], 0.15, 1.8);
  clay.paint = skin;
  return clay;
}

const stand: BodyPose = {
  hips: { at: [0, -0.02, -0.02], turn: [0.08, 0, 0] },
  belly: [0.08, 0, 0],
  chest: [0.1, 0, 0],
  neck: [0, 0, 0],
  head: [-0.16, 0, 0],
  arms: bothArms({ upper: [0.42, -0.95, 0.08], fore: [0.06, -0.95, 0.28], hand: [-0.15, -1, 0.15], roll: 0.5 }),
  feet: standingFeet(0.205, 0.3),
};

const windup: BodyPose = {
  ...stand,
  hips: { at: [0, -0.05, -0.03], turn: [-0.08, 0, 0] },
  belly: [-0.14, 0, 0],
  chest: [-0.16, 0, 0],
  neck: [0.1, 0, 0],
  head: [0.05, 0, 0],
  arms: bothArms({ upper: [0.7, 0.75, -0.3], fore: [-0.25, 0.95, -0.05], hand: [-0.3, 0.9, 0.1], roll: 0.2 }),
};

const frames = framesOf(
  stand,
  {
    width: 0.19,
    sway: 0.07,
    crouch: 0.05,
    twist: 0.16,
    roll: 0.12,
    lean: 0.08,
    nod: 0.02,
    swing: 0.28,
    heel: 0.6,
    lift: 0.9,
  },
  windup,
);

const shared = {
  frames,
  fine: { x: [[-0.18, 0.18]], y: [[1.58, 2.2]], z: [[-0.05, 0.25]] },
  vertices: 4500,
  colour: [0.4, 0.42, 0.36],
} as const;

export const brute: Figure = { clay: bruteClay, ...shared };
export const cycler: Figure = { clay: cyclerClay, ...shared };
