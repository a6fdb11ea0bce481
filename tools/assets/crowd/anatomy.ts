// The parts of a human body that several of the infected share, each as lean or as heavy as its owner.
import type { FineRanges } from "./body";
import type { Clay } from "./clay";
import { type Joints, jointsOf, type Limbs, type Triple } from "./skeleton";

export const humanTrunk = {
  pelvis: [0, 1.06, 0],
  belly: [0, 1.16, -0.01],
  chest: [0, 1.37, -0.02],
  neck: [0, 1.695, -0.03],
  head: [0, 1.815, -0.005],
} as const satisfies Record<string, Triple>;
/** Modelled with the arms half raised and the legs apart, so that nothing melts together. */
export const humanLimbs: Limbs = {
  arm: [0.185, 1.59, -0.03],
  fore: [0.39, 1.385, -0.035],
  hand: [0.575, 1.2, -0.015],
  fingers: [0.65, 1.125, -0.005],
  thigh: [0.095, 1.02, 0],
  calf: [0.13, 0.565, 0.012],
  foot: [0.145, 0.105, -0.035],
  ball: [0.16, 0.03, 0.1],
  toes: [0.165, 0, 0.205],
};
export const humanJoints: Joints = jointsOf(humanTrunk, humanLimbs);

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

/** Loose trousers, which crumple over the shoes and are worn through at the knees. */
export function shapeTrousers(clay: Clay, { legs }: Build): void {
  clay.both((side) => {
    const loose = side === "L" ? 1 : 1.06;
    const knee = clay.at("calf", [0, 0, -0.006]);
    const hem = clay.along("calf", "foot", 0.8, [0, 0, -0.008]);
    clay.limb("thigh", clay.at("thigh", [0.014, 0, -0.005]), knee, 0.098 * legs, 0.073 * legs * loose);
    clay.ball("thigh", clay.along("thigh", "calf", 0.35, [0.01, 0, 0.025]), [0.07 * legs, 0.16, 0.06 * legs]);
    clay.limb("calf", knee, hem, 0.07 * legs * loose, 0.066 * legs * loose, 1, undefined, { blend: 0.02 });
    const folds = [
      [0.14, 0.074, 0.5],
      [0.62, 0.069, -0.4],
      [0.8, 0.076, 0.4],
    ] as const;
    for (const [down, girth, tilt] of folds) {
      const at = clay.along("calf", "foot", down, [0, 0, -0.008]);
      clay.ball("calf", at, [girth * legs * loose, 0.017, girth * legs * loose], [tilt, 0, tilt * 0.5], {
        blend: 0.016,
      });
    }
    clay.ball("calf", clay.at("calf", [0, 0.004, 0.047 * legs]), [0.035, 0.04, 0.022], undefined, { blend: 0.015 });
  });
  clay.ball("pelvis", [0, 1.02, -0.008], [0.165, 0.11, 0.12]);
  clay.both(() => clay.ball("pelvis", [0.075, 0.98, -0.06], [0.088, 0.09, 0.075]));
}

/** Lies where the game paints a belt, so that cloth and skin part along its edges. */
export function shapeBelt(clay: Clay, wide: number, deep: number, forwards = 0): void {
  clay.drum("pelvis", [0, 1.055, forwards], [wide, 0.036, deep], 0.008, { paint: [1, 1, 1], bare: 0, blend: 0.005 });
}

const worn: Triple = [0.5, 0.5, 0.5]; // cloth around a tear

/** What shows where the game leaves the trousers open: at the torn knees, and below the hems. */
export function shapeGaps(clay: Clay, skin: Triple, shoes: Triple = skin): void {
  clay.both(() => {
    clay.stain([0.15, 0.56, 0.1], [0.19, 0.19, 0.19], worn, 1);
    clay.stain([0.15, 0.56, 0.1], [0.11, 0.11, 0.11], skin, 1, 1);
    clay.stain([0.17, 0.09, 0.02], [0.17, 0.1, 0.3], shoes, 1, 1);
  });
}

export interface RibCage {
  count: number;
  top: number; // m
  gap: number;
  wide: number;
  deep: number;
  thick: number;
  /** Share of the way from the spine to the breastbone. */
  from?: number;
  middle?: number; // m that the chest's middle lies forwards
}

/** Ribs that stand out as real ridges, each sinking towards the front. */
export function shapeRibs(clay: Clay, cage: RibCage, blend = 0.01): void {
  const { count, top, gap, wide, deep, thick, from = 0, middle = -0.015 } = cage;
  const steps = 5;
  clay.both(() => {
    for (let rib = 0; rib < count; rib++) {
      const share = count > 1 ? rib / (count - 1) : 0;
      const swell = 0.86 + 0.16 * Math.sin(share * Math.PI * 0.8);
      const at = (step: number): Triple => {
        const around = from + (1 - from) * (step / steps);
        const turn = (around - 0.5) * Math.PI * (0.93 - share * 0.1);
        const y = top - rib * gap - around * around * 0.062;
        return [wide * swell * Math.cos(turn), y, middle + deep * swell * Math.sin(turn)];
      };
      for (let step = 0; step < steps; step++) {
        clay.limb("chest", at(step), at(step + 1), thick, thick, 1, undefined, { blend });
      }
    }
  });
}

export function shapeShoes(clay: Clay, size = 1): void {
  clay.both(() => {
    const finish = { blend: 0.02 };
    const [heel, ball] = [clay.at("foot", [0, -0.03, -0.02]), clay.at("ball", [0, 0.025, 0.01])];
    clay.limb("foot", heel, ball, 0.046 * size, 0.044 * size, 0.85, [0, 1, 0], finish);
    clay.ball("foot", clay.at("ball", [0, 0.012, 0.045]), [0.047 * size, 0.036 * size, 0.06 * size], undefined, finish);
    clay.ball("foot", clay.at("foot", [0, -0.062, -0.028]), [0.04 * size, 0.042, 0.046 * size], undefined, finish);
    clay.limb(
      "foot",
      clay.at("foot", [0, 0.01, -0.01]),
      clay.at("foot", [0, 0.08, -0.008]),
      0.047,
      0.05,
      1,
      undefined,
      finish,
    );
    const sole = clay.at("ball", [-0.006, -0.012, -0.035]);
    clay.block("foot", sole, [0.049 * size, 0.016, 0.138 * size], 0.015, [0, 0.1, 0], { blend: 0.008 });
  });
}

/** Bare toes. */
export function shapeFeet(clay: Clay, size = 1): void {
  clay.both(() => {
    const ball = clay.at("ball", [0, 0.006, 0]);
    clay.limb("calf", clay.along("calf", "foot", 0.55), clay.at("foot"), 0.042 * size, 0.034 * size);
    clay.limb("foot", clay.at("foot", [0, -0.035, -0.035]), ball, 0.037 * size, 0.038 * size, 0.75, [0, 1, 0]);
    for (let toe = -1; toe <= 1; toe++) {
      const tip = clay.at("ball", [toe * 0.036 * size, -0.012, 0.08 * size]);
      const root = clay.at("ball", [toe * 0.022 * size, 0, 0]);
      clay.limb("foot", root, tip, 0.018 * size, 0.012 * size, 1, undefined, { blend: 0.01 });
    }
  });
}

/** Bare, from the belt upwards. */
export function shapeTrunk(clay: Clay, { trunk: girth }: Build): void {
  clay.limb("belly", [0, 1.11, 0.002], [0, 1.3, -0.008], 0.138 * girth, 0.14 * girth, 0.76);
  clay.ball("chest", [0, 1.44, -0.022], [0.168 * girth, 0.19, 0.122 * girth]);
  clay.both(() => {
    clay.ball("chest", [0.078, 1.5, 0.055 * girth], [0.088, 0.06, 0.04], [0, 0.25, -0.2]);
    clay.ball("chest", [0.1, 1.515, -0.105 * girth], [0.075, 0.095, 0.035], [0, -0.2, 0]);
  });
  shapeShoulders(clay, girth);
}

function shapeShoulders(clay: Clay, girth: number): void {
  clay.both(() => {
    clay.limb("chest", [0.03, 1.605, -0.03], clay.at("arm", [-0.01, 0, 0]), 0.06 * girth, 0.056 * girth);
    clay.limb("neck", [0.012, 1.72, -0.04], [0.115, 1.62, -0.04], 0.04, 0.034);
  });
}

/** A shirt that hangs from the shoulders, bags over the belt and ends in wide sleeves. */
export function shapeShirt(clay: Clay, { trunk: girth, arms }: Build): void {
  clay.limb("belly", [0, 1.13, 0.004], [0, 1.3, -0.01], 0.15 * girth, 0.152 * girth, 0.78);
  clay.ball("belly", [0, 1.135, 0.008], [0.166 * girth, 0.032, 0.134 * girth], undefined, { blend: 0.014 });
  clay.ball("chest", [0, 1.43, -0.024], [0.176 * girth, 0.195, 0.13 * girth]);
  clay.both(() => {
    clay.ball("chest", [0.085, 1.505, 0.045 * girth], [0.085, 0.07, 0.04], [0, 0.25, -0.2]);
    clay.ball("chest", [0.1, 1.52, -0.108 * girth], [0.08, 0.1, 0.035], [0, -0.2, 0]);
    // Creases run from the armpit to the waist.
    clay.groove("belly", [0.165 * girth, 1.36, 0.05], [0.05, 1.2, 0.128 * girth], 0.008, 0.006, 0.02);
    clay.groove("belly", [0.16 * girth, 1.3, -0.07], [0.03, 1.2, -0.128 * girth], 0.008, 0.006, 0.02);
    const [shoulder, cuff] = [clay.at("arm", [-0.01, 0, 0]), clay.along("arm", "fore", 0.86)];
    clay.limb("arm", shoulder, cuff, 0.064 * arms, 0.06 * arms, 1, undefined, { blend: 0.035 });
    const wide = clay.along("arm", "fore", 0.8);
    clay.limb("arm", wide, cuff, 0.06 * arms, 0.066 * arms, 1, undefined, { blend: 0.01 });
  });
  clay.limb("neck", [0, 1.69, -0.026], [0, 1.715, -0.02], 0.08, 0.072, 0.9, [0, 0, 1], { blend: 0.02 });
  shapeShoulders(clay, girth);
}

export function shapeArms(clay: Clay, { arms }: Build): void {
  const along = [0, 0, 0.78] as const;
  clay.both(() => {
    clay.ball("arm", clay.at("arm", [0.018, -0.012, 0]), [0.06 * arms, 0.078 * arms, 0.06 * arms], [0, 0, 0.7]);
    clay.limb("arm", clay.at("arm"), clay.at("fore"), 0.049 * arms, 0.037 * arms);
    clay.ball("arm", clay.along("arm", "fore", 0.52, [0, 0, 0.016]), [0.038 * arms, 0.085, 0.034 * arms], along);
    clay.ball("arm", clay.along("arm", "fore", 0.5, [0, 0, -0.018]), [0.037 * arms, 0.09, 0.034 * arms], along);
    shapeForearm(clay, arms);
  });
}

/** Within `both`: bony at the elbow and the wrist. */
export function shapeForearm(clay: Clay, girth: number): void {
  const [elbow, wrist] = [clay.at("fore"), clay.at("hand")];
  clay.limb("fore", elbow, wrist, 0.038 * girth, 0.024 * girth);
  clay.ball("fore", clay.along("fore", "hand", 0.28, [0, 0, 0.01]), [0.04 * girth, 0.075, 0.036 * girth], [0, 0, 0.78]);
  clay.ball("fore", clay.at("fore", [0.006, 0.006, -0.024]), [0.022, 0.022, 0.022], undefined, { blend: 0.015 });
  clay.ball("fore", clay.along("fore", "hand", 0.94, [0.01, 0.01, -0.016]), [0.014, 0.014, 0.014], undefined, {
    blend: 0.012,
  });
}

/** Along the arm, and out of the back of the hand, as it is modelled. */
const alongArm: Triple = [0.7, -0.712, 0.05];
const backOfHand: Triple = [0.712, 0.7, 0];
const fingerLengths = [0.9, 1.05, 1, 0.8];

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
    const joint = { blend: 0.006 };
    const palm = step(wrist, 0.085 * size, 0);
    clay.limb("hand", wrist, palm, 0.032 * size, 0.044 * size, 0.5, backOfHand, { blend: 0.02 });
    for (const [finger, length] of fingerLengths.entries()) {
      const aside = (1.5 - finger) * 0.0245 * size;
      const root = step([knuckles[0], knuckles[1], knuckles[2] + aside], -0.01, 0);
      const middle = step(root, 0.055 * length * size, curl * 0.6, aside * 0.16);
      const tip = step(middle, 0.052 * length * size, curl * 2, aside * 0.1);
      clay.limb("hand", root, middle, 0.013 * size, 0.0115 * size, 1, undefined, { blend: 0.007 });
      clay.limb("hand", middle, tip, 0.0118 * size, 0.0065 * size, 1, undefined, joint);
    }
    const thumb = step([wrist[0], wrist[1], wrist[2] + 0.022 * size], 0.02 * size, 0);
    const bend = step(thumb, 0.045 * size, 0.3, 0.036 * size);
    const tip = step(bend, 0.04 * size, 0.6, 0.012 * size);
    clay.limb("hand", thumb, bend, 0.017 * size, 0.0135 * size, 1, undefined, { blend: 0.012 });
    clay.limb("hand", bend, tip, 0.013 * size, 0.008 * size, 1, undefined, joint);
    clay.care(knuckles, 0.12 * size, 1.8);
  });
}

/** Where the mesh is fine: hands and head of the human frame. */
export const humanFine: FineRanges = {
  x: [
    [-0.82, -0.55],
    [-0.13, 0.13],
    [0.55, 0.82],
  ],
  y: [
    [0.97, 1.23],
    [1.72, 2.25],
  ],
  z: [[-0.16, 0.2]],
};
