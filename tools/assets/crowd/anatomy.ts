// The parts of a human body that several of the infected share, each as lean or as heavy as its owner.
import type { Clay } from "./clay";
import { type Joints, jointsOf, type Limbs, type Triple } from "./skeleton";

const trunk = {
  pelvis: [0, 1.03, 0],
  belly: [0, 1.13, -0.01],
  chest: [0, 1.34, -0.02],
  neck: [0, 1.655, -0.03],
  head: [0, 1.775, -0.005],
} as const satisfies Record<string, Triple>;
/** Modelled with the arms half raised and the legs apart, so that nothing melts together. */
export const humanLimbs: Limbs = {
  arm: [0.18, 1.575, -0.03],
  fore: [0.385, 1.375, -0.035],
  hand: [0.57, 1.19, -0.015],
  fingers: [0.645, 1.115, -0.005],
  thigh: [0.095, 0.99, 0],
  calf: [0.13, 0.56, 0.012],
  foot: [0.145, 0.105, -0.035],
  ball: [0.16, 0.03, 0.1],
};
export const humanJoints: Joints = jointsOf(trunk, humanLimbs);
export const humanTrunk = trunk;

/** Thicknesses as shares of a plain build. */
export interface Build {
  trunk: number;
  arms: number;
  legs: number;
}

export function shapeLegs(clay: Clay, { legs }: Build): void {
  clay.both(() => {
    const knee = clay.at("calf");
    clay.limb("thigh", clay.at("thigh", [0.012, 0, 0]), knee, 0.088 * legs, 0.056 * legs);
    clay.ball("thigh", clay.along("thigh", "calf", 0.38, [0.01, 0, 0.028]), [0.062 * legs, 0.17, 0.055 * legs]);
    clay.ball("thigh", clay.along("thigh", "calf", 0.5, [0, 0, -0.03]), [0.055 * legs, 0.16, 0.045 * legs]);
    clay.ball("calf", clay.at("calf", [0, 0.005, 0.03]), [0.04 * legs, 0.048, 0.03], undefined, { blend: 0.02 });
    clay.limb("calf", knee, clay.at("foot"), 0.054 * legs, 0.036 * legs);
    clay.ball("calf", clay.along("calf", "foot", 0.3, [0, 0, -0.032]), [0.046 * legs, 0.115, 0.042 * legs]);
  });
}

export function shapeShoes(clay: Clay, size = 1): void {
  clay.both(() => {
    const finish = { blend: 0.025 };
    clay.limb(
      "foot",
      clay.at("foot", [0, -0.03, -0.02]),
      clay.at("ball", [0, 0.025, 0.01]),
      0.048 * size,
      0.046 * size,
      0.85,
      [0, 1, 0],
      finish,
    );
    clay.ball("foot", clay.at("ball", [0, 0.012, 0.045]), [0.05 * size, 0.04 * size, 0.062 * size], undefined, finish);
    clay.ball("foot", clay.at("foot", [0, -0.062, -0.028]), [0.042 * size, 0.042, 0.048 * size], undefined, finish);
  });
}

export function shapeTrunk(clay: Clay, { trunk: girth }: Build): void {
  clay.ball("pelvis", [0, 1.0, -0.008], [0.158 * girth, 0.115, 0.112 * girth]);
  clay.limb("belly", [0, 1.08, 0.002], [0, 1.27, -0.008], 0.138 * girth, 0.14 * girth, 0.76);
  clay.ball("chest", [0, 1.415, -0.022], [0.168 * girth, 0.195, 0.122 * girth]);
  clay.both(() => {
    clay.ball("pelvis", [0.075, 0.955, -0.065], [0.085 * girth, 0.09, 0.075 * girth]);
    clay.ball("chest", [0.078, 1.475, 0.065 * girth], [0.088, 0.06, 0.04], [0, 0.25, -0.2]);
    clay.ball("chest", [0.1, 1.49, -0.105 * girth], [0.075, 0.095, 0.035], [0, -0.2, 0]);
    clay.limb("chest", [0.03, 1.585, -0.03], clay.at("arm", [-0.01, 0, 0]), 0.062, 0.056);
    clay.limb("neck", [0.012, 1.69, -0.04], [0.12, 1.6, -0.04], 0.042, 0.034);
  });
}

export function shapeArms(clay: Clay, { arms }: Build): void {
  clay.both(() => {
    clay.ball("arm", clay.at("arm", [0.018, -0.012, 0]), [0.06 * arms, 0.078 * arms, 0.06 * arms], [0, 0, 0.7]);
    clay.limb("arm", clay.at("arm"), clay.at("fore"), 0.049 * arms, 0.037 * arms);
    clay.ball("arm", clay.along("arm", "fore", 0.52, [0, 0, 0.016]), [0.038 * arms, 0.085, 0.034 * arms], [0, 0, 0.78]);
    clay.ball("arm", clay.along("arm", "fore", 0.5, [0, 0, -0.018]), [0.037 * arms, 0.09, 0.034 * arms], [0, 0, 0.78]);
    clay.limb("fore", clay.at("fore"), clay.at("hand"), 0.039 * arms, 0.025 * arms);
    clay.ball(
      "fore",
      clay.along("fore", "hand", 0.28, [0, 0, 0.008]),
      [0.04 * arms, 0.075, 0.037 * arms],
      [0, 0, 0.78],
    );
  });
}

/** Along the arm, and out of the back of the hand, as it is modelled. */
const alongArm: Triple = [0.7, -0.712, 0.05];
const backOfHand: Triple = [0.712, 0.7, 0];

/** Five crooked fingers: each bends towards the palm. */
export function shapeHands(clay: Clay, size = 1, curl = 0.4): void {
  const step = (from: Triple, length: number, bend: number, aside = 0): Triple => [
    from[0] + (alongArm[0] * Math.cos(bend) - backOfHand[0] * Math.sin(bend)) * length,
    from[1] + (alongArm[1] * Math.cos(bend) - backOfHand[1] * Math.sin(bend)) * length,
    from[2] + aside,
  ];
  clay.both(() => {
    const wrist = clay.at("hand");
    const knuckles = clay.at("fingers");
    const soft = { blend: 0.012 };
    clay.limb("hand", wrist, step(wrist, 0.085 * size, 0), 0.032 * size, 0.044 * size, 0.5, backOfHand, {
      blend: 0.02,
    });
    for (const [finger, length] of [0.9, 1.05, 1, 0.8].entries()) {
      const aside = (1.5 - finger) * 0.0245 * size;
      const root = step([knuckles[0], knuckles[1], knuckles[2] + aside], -0.01, 0);
      const middle = step(root, 0.055 * length * size, curl * 0.6, aside * 0.12);
      const tip = step(middle, 0.05 * length * size, curl * 2, aside * 0.08);
      clay.limb("hand", root, middle, 0.0125 * size, 0.0115 * size, 1, undefined, { blend: 0.007 });
      clay.limb("hand", middle, tip, 0.0115 * size, 0.008 * size, 1, undefined, { blend: 0.005 });
    }
    const thumb = step([wrist[0], wrist[1], wrist[2] + 0.022 * size], 0.02 * size, 0);
    const joint = step(thumb, 0.045 * size, 0.3, 0.036 * size);
    clay.limb("hand", thumb, joint, 0.017 * size, 0.0135 * size, 1, undefined, soft);
    clay.limb("hand", joint, step(joint, 0.04 * size, 0.6, 0.012 * size), 0.013 * size, 0.009 * size, 1, undefined, {
      blend: 0.006,
    });
    clay.care(knuckles, 0.12 * size, 2);
  });
}

/** Where the mesh is fine: hands and head of the human frame. */
export const humanFine = {
  x: [
    [-0.8, -0.55],
    [-0.12, 0.12],
    [0.55, 0.8],
  ],
  y: [
    [0.98, 1.2],
    [1.7, 2.2],
  ],
  z: [[-0.16, 0.2]],
} as const;
