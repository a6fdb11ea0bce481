// All leg: a small man on the legs of a giant, one of them in an enormous boot.
import { humanTrunk, shapeArms, shapeHands } from "./anatomy";
import { Clay } from "./clay";
import { fleshOf, shapeFace, shapeHair } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { framesOf, standingFeet } from "./walk";

/**
 * Written out in full, with no human limbs underneath. Hip to ankle comes to about 1.004 m, of
 * which `poseBones` uses at most 0.992.
 */
const limbs: Limbs = {
  arm: [0.165, 1.6, -0.02],
  fore: [0.36, 1.41, -0.025],
  hand: [0.525, 1.25, -0.01],
  fingers: [0.585, 1.19, -0.005],
  thigh: [0.115, 1.12, 0],
  calf: [0.145, 0.58, 0.015],
  foot: [0.155, 0.12, -0.04],
  ball: [0.165, 0.035, 0.12],
  toes: [0.17, 0, 0.24],
};
/**
 * For the right side, where the toes reach 0.13 m further. `placeFeet` measures the lowest point
 * of a tilted foot from them, so they must agree with the length of the boot shaped below.
 */
const bootLimbs: Limbs = { ...limbs, ball: [0.175, 0.035, 0.12], toes: [0.175, 0, 0.37] };
/**
 * The pelvis is raised to sit just above the hip joints at 1.12; neck and head keep their human
 * places.
 */
const trunk = { ...humanTrunk, pelvis: [0, 1.16, 0], belly: [0, 1.25, -0.01], chest: [0, 1.42, -0.015] } as const;
const joints = jointsOf(trunk, limbs, bootLimbs);
const palette = fleshOf([0.355, 0.45, 0.46]);
const { skin, blood } = palette;
const denim: Triple = [0.07, 0.13, 0.2];
const leather: Triple = [0.13, 0.055, 0.028];
const vest: Triple = [0.54, 0.66, 0.68];
const sole: Triple = [0.03, 0.028, 0.026];
const steel: Triple = [0.55, 0.56, 0.56];

/**
 * Hangs on the right leg's joints, so it follows `bootLimbs`. It leaves the clay's paint on
 * `sole`, and the caller has to set the next colour itself.
 */
function shapeBoot(clay: Clay): void {
  clay.only("R", () => {
    const firm = { blend: 0.014 };
    const thin = { blend: 0.006 };
    clay.paint = leather;
    // The shaft starts 0.3 of the way down the calf, while the trouser leg runs on to 0.82 inside
    // it.
    clay.limb("calf", clay.along("calf", "foot", 0.3), clay.at("foot"), 0.135, 0.102, 1, undefined, firm);
    clay.drum("calf", clay.along("calf", "foot", 0.16), [0.152, 0.03, 0.152], 0.02, thin);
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
    clay.paint = steel;
    clay.ball("foot", clay.at("ball", [0, 0.045, 0.155]), [0.103, 0.078, 0.09], undefined, { blend: 0.005 });
    clay.paint = sole;
    clay.block("foot", clay.at("ball", [0, -0.005, 0.02]), [0.122, 0.03, 0.235], 0.02, undefined, thin);
    clay.block("foot", clay.at("foot", [0, -0.095, -0.06]), [0.1, 0.04, 0.085], 0.015, undefined, thin);
    // Two straps and their buckles.
    for (const down of [0.42, 0.74]) {
      // Narrows with the shaft: 0.1315 at 0.42 and 0.1235 at 0.74, in both cases a little wider
      // than the leather beneath, so the strap stands out.
      const wide = 0.142 - down * 0.025;
      clay.drum("calf", clay.along("calf", "foot", down), [wide, 0.018, wide], 0.008, thin);
      // Pushed forwards by the strap's own radius, which puts the buckle on its front. The steel
      // is given for this piece alone and leaves the clay's paint unchanged.
      clay.block("calf", clay.along("calf", "foot", down, [0.02, 0, wide]), [0.024, 0.024, 0.01], 0.005, undefined, {
        ...thin,
        paint: steel,
      });
    }
  });
}

/**
 * `girth` thickens the leg without lengthening it, since the ends come from the joints. The right
 * leg gets 1.1, to match the boot.
 */
function shapeLeg(clay: Clay, girth: number): void {
  const fold = { blend: 0.016 };
  clay.limb("thigh", clay.at("thigh", [0.012, 0, 0]), clay.at("calf"), 0.1 * girth, 0.084 * girth);
  clay.ball("thigh", clay.along("thigh", "calf", 0.38, [0.015, 0, 0.04]), [0.09 * girth, 0.2, 0.08 * girth]);
  clay.ball("thigh", clay.along("thigh", "calf", 0.45, [0, 0, -0.045]), [0.085 * girth, 0.2, 0.07 * girth]);
  clay.limb("calf", clay.at("calf"), clay.along("calf", "foot", 0.82), 0.086 * girth, 0.072 * girth);
  clay.ball("calf", clay.along("calf", "foot", 0.3, [0, 0, -0.04]), [0.074 * girth, 0.13, 0.066 * girth]);
  clay.ball("calf", clay.at("calf", [0, 0.02, 0.05]), [0.055 * girth, 0.05, 0.045], undefined, fold);
  // Two creases just above the knee, tilted opposite ways so that they do not look like rings.
  for (const [share, tilt] of [
    [0.86, 0.4],
    [0.97, -0.35],
  ]) {
    clay.ball(
      "thigh",
      clay.along("thigh", "calf", share, [0, 0, -0.01]),
      [0.097 * girth, 0.014, 0.097 * girth],
      [tilt, 0, 0.2],
      fold,
    );
  }
  clay.ball("calf", clay.along("calf", "foot", 0.78), [0.084 * girth, 0.018, 0.084 * girth], [0.35, 0, 0.2], fold);
}

/**
 * Works from the legs upwards, changing the clay's paint as it goes: denim, the two kinds of
 * footwear, vest, then skin. A shape moved across one of these changes takes another colour.
 */
function shape(): Clay {
  const clay = new Clay(joints);
  clay.paint = denim;
  clay.both((side) => shapeLeg(clay, side === "R" ? 1.1 : 1));
  clay.ball("pelvis", [0, 1.13, -0.01], [0.18, 0.11, 0.135]);
  clay.both(() => clay.ball("pelvis", [0.08, 1.1, -0.085], [0.1, 0.1, 0.085]));
  // The ordinary shoe, for the left foot only; `shapeBoot` dresses the right.
  clay.only("L", () => {
    clay.paint = leather;
    const firm = { blend: 0.014 };
    clay.limb("foot", clay.at("foot", [0, 0.08, 0]), clay.at("foot"), 0.058, 0.056, 1, undefined, firm);
    clay.limb(
      "foot",
      clay.at("foot", [0, -0.03, -0.02]),
      clay.at("ball", [0, 0.025, 0.01]),
      0.056,
      0.054,
      0.85,
      [0, 1, 0],
      firm,
    );
    clay.ball("foot", clay.at("ball", [0, 0.012, 0.045]), [0.058, 0.045, 0.07], undefined, firm);
    clay.paint = sole;
    clay.block("foot", clay.at("ball", [-0.005, -0.014, -0.035]), [0.06, 0.017, 0.15], 0.012, undefined, {
      blend: 0.005,
    });
  });
  shapeBoot(clay);
  clay.paint = vest;
  clay.limb("belly", [0, 1.25, 0], [0, 1.36, -0.01], 0.135, 0.138, 0.8, undefined, { blend: 0.012 });
  clay.ball("chest", [0, 1.49, -0.018], [0.158, 0.155, 0.118]);
  clay.stain([0.03, 1.46, 0.1], [0.08, 0.12, 0.07], blood, 0.8);
  // Belt and buckle bring their own paint, so the vest colour set above stays in force.
  clay.drum("pelvis", [0, 1.222, -0.004], [0.168, 0.026, 0.134], 0.008, { paint: leather, blend: 0.005 });
  clay.block("pelvis", [0, 1.222, 0.131], [0.034, 0.03, 0.012], 0.006, undefined, { paint: steel, blend: 0.004 });
  clay.paint = skin;
  clay.both(() => {
    const bared = { blend: 0.014 };
    clay.limb("chest", [0.045, 1.635, -0.025], clay.at("arm", [-0.01, 0, 0]), 0.05, 0.05, 1, undefined, bared);
  });
  shapeArms(clay, { trunk: 1, arms: 0.85, legs: 1 });
  shapeHands(clay, 0.95, 0.85);
  clay.moved([0, 1.775, 0], [0, 1.775, 0.01], 1.08, () => {
    shapeFace(clay, palette, { gape: 0.01, jaw: 1.25, brow: 1.4 });
    shapeHair(clay, palette, false);
  });
  return clay;
}

/**
 * The forearms point inwards, forwards and up, which holds the fists before the chest.
 */
const stand: BodyPose = {
  hips: { at: [0, -0.02, 0], turn: [0, 0, 0] },
  belly: [0.03, 0, 0],
  chest: [0.05, 0, 0],
  neck: [0.1, 0, 0],
  head: [-0.05, 0, 0],
  arms: {
    L: { upper: [0.9, -0.45, 0.25], fore: [-0.5, 0.35, 0.8], hand: [-0.4, 0.6, 0.7], roll: 0.3 },
    R: { upper: [0.9, -0.5, 0.05], fore: [-0.5, 0.42, 0.7], hand: [-0.4, 0.7, 0.5], roll: 0.3 },
  },
  feet: standingFeet(0.16, 0.08),
};

/**
 * The hips shift 0.09 towards the left foot, which carries the weight. The right foot's heel is
 * raised so far that the boot's tip is lowest; at a lift of 0.42 this puts the ankle about 0.85 m
 * up.
 */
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

/**
 * With the toes tipped up by 1.1 radians the heel is the lowest point, so a lift of 0.92 puts the
 * ankle at about 1.05 m. Keep the target within the leg's length, or `poseBones` lowers the hips
 * to reach it.
 */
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

/**
 * Takes the kick as a further pose after the windup.
 */
const frames = framesOf(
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
    heel: 0.45,
    lift: 1.4,
  },
  windup,
  kick,
);

/**
 * The bands follow this body's joints: the hand begins at (0.525, 1.25), inside the outer x bands
 * and the lower y band. The middle x band with the upper y band covers the face.
 */
export const oskid: Figure = {
  clay: shape,
  frames,
  fine: {
    x: [
      [-0.72, -0.46],
      [-0.13, 0.13],
      [0.46, 0.72],
    ],
    y: [
      [1.12, 1.34],
      [1.72, 2.25],
    ],
    z: [[-0.16, 0.2]],
  },
  vertices: 4500,
  colour: [0.75, 0.75, 0.75],
};
