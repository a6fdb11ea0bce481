// The spitter: long and thin, its ribs bare, its head thrown back over a swollen throat.
import { humanLimbs, humanTrunk, shapeArms, shapeBelt, shapeFeet, shapeHands, shapeLegs, shapeRibs } from "./anatomy";
import { Clay } from "./clay";
import { addEye, addTeeth, shadePalette } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { bothArms, framesOf, standingFeet } from "./walk";

/**
 * Longer arms than the spread would give can't be had by moving one joint alone: arm, elbow, wrist
 * and fingertips are set together, since `poseBones` takes bone lengths from the gaps between
 * them.
 */
const limbs: Limbs = {
  ...humanLimbs,
  arm: [0.165, 1.57, -0.03],
  fore: [0.39, 1.35, -0.035],
  hand: [0.62, 1.12, -0.02],
  fingers: [0.695, 1.045, -0.01],
};
/**
 * The neck and head joints are moved to suit `shapeHead`, whose neck limb runs from 1.62 to 1.86
 * and so spans both.
 */
const joints = jointsOf({ ...humanTrunk, neck: [0, 1.67, -0.035], head: [0, 1.83, -0.03] }, limbs);
const gap: Triple = [0.42, 0.3, 0.27]; // the shade between two ribs
const sac: Triple = [0.8, 0.4, 0.31];

/**
 * Adds the bones that show through the skin: ribs, collarbones, shoulder blades and the knobs of
 * the spine.
 */
function shapeBones(clay: Clay): void {
  const bone = { blend: 0.01 };
  shapeRibs(clay, { count: 6, top: 1.6, gap: 0.05, wide: 0.142, deep: 0.112, thick: 0.0145 });
  clay.both(() => {
    const collar = { blend: 0.012 };
    clay.limb("chest", [0.02, 1.61, 0.045], clay.at("arm", [-0.02, 0.035, 0.02]), 0.012, 0.014, 1, undefined, collar);
    clay.ball("chest", [0.09, 1.52, -0.107], [0.05, 0.085, 0.02], [0, -0.25, 0.15], { blend: 0.012 });
    clay.stain([0.11, 1.42, 0], [0.07, 0.17, 0.14], gap, 0.35);
  });
  // Twelve knobs from 1.12 up to 1.637, bulging backwards by up to 14 mm halfway along.
  for (let knot = 0; knot < 12; knot++) {
    const y = 1.12 + knot * 0.047;
    const at: Triple = [0, y, -0.108 - Math.sin((knot / 11) * Math.PI) * 0.014];
    // The owner changes between knob 5 at 1.355 and knob 6 at 1.402, so six move with the belly
    // and six with the chest.
    clay.ball(y > 1.37 ? "chest" : "belly", at, [0.014, 0.015, 0.026], undefined, bone);
  }
}

/**
 * Builds the swollen throat first, then the skull and jaw, and last the open mouth with its teeth.
 * Places are absolute, so moving the head means moving them together with the head joint.
 */
function shapeHead(clay: Clay): void {
  const soft = { blend: 0.02 };
  const fine = { blend: 0.01 };
  const { hollow, mouth, teeth } = shadePalette;
  clay.limb("neck", [0, 1.62, -0.03], [0, 1.86, -0.03], 0.046, 0.042);
  clay.ball("neck", [0, 1.735, 0.038], [0.07, 0.09, 0.066], [0.25, 0, 0], { blend: 0.025 });
  // This swelling and the next differ in height and size, which keeps the throat uneven.
  clay.ball("neck", [0.03, 1.695, 0.068], [0.036, 0.035, 0.034], undefined, { blend: 0.014 });
  clay.ball("neck", [-0.03, 1.76, 0.07], [0.03, 0.034, 0.03], undefined, { blend: 0.014 });
  clay.stain([0, 1.73, 0.08], [0.085, 0.09, 0.06], sac, 0.9);
  clay.ball("head", [0, 2.025, -0.05], [0.072, 0.092, 0.108], [-0.3, 0, 0], soft);
  clay.ball("head", [0, 1.92, 0.012], [0.05, 0.1, 0.048], undefined, { blend: 0.03 });
  clay.both(() => {
    clay.limb("head", [0.046, 1.89, -0.01], [0.016, 1.78, 0.07], 0.015, 0.016, 1, undefined, soft);
    clay.limb("head", [0.01, 2.003, 0.05], [0.05, 1.993, 0.024], 0.012, 0.011, 1, undefined, fine);
    clay.limb("head", [0.03, 1.94, 0.045], [0.058, 1.95, 0.005], 0.011, 0.012, 1, undefined, fine);
    clay.hollow("head", [0.03, 1.972, 0.06], [0.022, 0.022, 0.026]);
    clay.hollow("head", [0.05, 1.88, 0.035], [0.016, 0.04, 0.024], 0.02);
    clay.stain([0.03, 1.97, 0.045], [0.038, 0.036, 0.045], hollow, 0.95);
    // The eye's centre lies at the back of the socket hollowed above: 0.06 - 0.026 = 0.034.
    addEye(clay, [0.029, 1.972, 0.034], 0.0135, shadePalette);
    clay.limb("neck", [0.046, 1.88, -0.03], [0.022, 1.66, 0.008], 0.011, 0.012, 1, undefined, fine);
  });
  // Open from 1.807 to 1.899. The two rows of teeth, at 1.891 and 1.812, sit just within those
  // limits and must follow if the mouth changes.
  clay.hollow("head", [0, 1.853, 0.068], [0.03, 0.046, 0.042], 0.008);
  // Reaches further than the hollow in each direction, so the lips darken too.
  clay.stain([0, 1.853, 0.055], [0.038, 0.058, 0.055], mouth);
  addTeeth(clay, [0, 1.891, 0.063], 0.052, 0.015, teeth, []);
  addTeeth(clay, [0, 1.812, 0.066], 0.046, 0.014, teeth, [2]);
  clay.care([0, 1.91, 0.02], 0.12, 2.6);
}

function shape(): Clay {
  const clay = new Clay(joints);
  // Set once for the whole body; the darker places are stained on afterwards.
  clay.paint = shadePalette.skin;
  const build = { trunk: 0.8, arms: 0.78, legs: 0.88 };
  shapeLegs(clay, build);
  shapeFeet(clay);
  clay.ball("pelvis", [0, 1.03, -0.01], [0.135, 0.1, 0.095]);
  // A thin waist, between a pelvis and a chest that are both wider, leaves the ribs standing out.
  clay.limb("belly", [0, 1.11, -0.035], [0, 1.28, -0.038], 0.082, 0.085, 0.78);
  clay.ball("chest", [0, 1.45, -0.015], [0.13, 0.18, 0.098]);
  clay.both(() => clay.limb("chest", [0.02, 1.59, -0.035], clay.at("arm"), 0.044, 0.042));
  shapeBones(clay);
  shapeArms(clay, build);
  shapeHands(clay, 1.4, 0.5);
  clay.both(() => clay.stain(clay.at("fingers", [0.08, -0.08, 0]), [0.13, 0.13, 0.12], shadePalette.hollow, 0.7));
  shapeHead(clay);
  shapeBelt(clay, 0.138, 0.108, -0.01);
  return clay;
}

/**
 * The head ends up tilted back by 0.24 radians in all. The arms differ a little from side to side,
 * so they are written out rather than made with `bothArms`.
 */
const stand: BodyPose = {
  hips: { at: [0, -0.02, 0], turn: [0.02, 0, 0] },
  belly: [0, 0, 0],
  chest: [0.02, 0, 0],
  neck: [-0.06, 0, 0],
  head: [-0.22, 0, 0],
  arms: {
    L: { upper: [0.74, -0.62, 0.1], fore: [0.12, 0.5, 1], hand: [0, -0.25, 0.9], roll: 0.9 },
    R: { upper: [0.78, -0.56, 0.05], fore: [0.12, 0.4, 1], hand: [0, -0.35, 0.85], roll: 0.9 },
  },
  feet: standingFeet(0.16),
};

/**
 * Leans back by 0.8 radians from hips to head and opens the arms behind the body; the feet stay as
 * in `stand`.
 */
const windup: BodyPose = {
  ...stand,
  hips: { at: [0, -0.05, -0.02], turn: [-0.05, 0, 0] },
  belly: [-0.18, 0, 0],
  chest: [-0.25, 0, 0],
  neck: [-0.12, 0, 0],
  head: [-0.2, 0, 0],
  arms: bothArms({ upper: [0.85, 0.35, -0.5], fore: [0.5, 0.75, -0.3], hand: [0.2, 0.6, 0.2], roll: 0.4 }),
};

const frames = framesOf(
  stand,
  {
    width: 0.11,
    sway: 0.03,
    crouch: 0.06,
    twist: 0.12,
    roll: 0.05,
    lean: 0.06,
    nod: 0.09,
    swing: 0.22,
    heel: 0.7,
    lift: 1.15,
  },
  windup,
);

/**
 * The `fine` bands are in the modelled body's metres and depend on the joints. The outer x bands
 * and the lower y band take in the hand, which begins at (0.62, 1.12); the middle x band and the
 * upper y band take in the head, whose skull tops out near 2.12.
 */
export const mutant: Figure = {
  clay: shape,
  frames,
  fine: {
    x: [
      [-0.88, -0.6],
      [-0.16, 0.16],
      [0.6, 0.88],
    ],
    y: [
      [0.9, 1.17],
      [1.26, 2.25],
    ],
    z: [[-0.16, 0.2]],
  },
  vertices: 3500,
  colour: [0.62, 0.68, 0.58],
};
