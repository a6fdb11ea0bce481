// Lopsided: one arm has grown into a club of bone, which drags the whole body over.
import { type BufferGeometry, ConeGeometry, Quaternion, Vector3 } from "three";
import {
  humanLimbs,
  humanTrunk,
  shapeArms,
  shapeBelt,
  shapeFeet,
  shapeGaps,
  shapeHands,
  shapeRibs,
  shapeTrousers,
  shapeTrunk,
} from "./anatomy";
import { Clay } from "./clay";
import { fleshOf, shapeFace } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { framesOf, standingFeet } from "./walk";

/**
 * Replaces the arm alone, and the legs stay human. `shapeClub` measures from these joints, so
 * moving one carries the club with it.
 */
const clubLimbs: Limbs = {
  ...humanLimbs,
  arm: [0.26, 1.47, -0.02],
  fore: [0.5, 1.22, -0.02],
  hand: [0.74, 0.97, 0],
  fingers: [0.84, 0.87, 0],
};
/**
 * Neck and head sit a little towards -x, away from the club.
 */
const trunk = { ...humanTrunk, neck: [-0.02, 1.665, 0.01], head: [-0.03, 1.775, 0.04] } as const;
/**
 * The club's limbs come first and the plain ones second. The order must agree with `only("L")` in
 * `shapeClub`, or the club would be built on the wrong arm.
 */
const joints = jointsOf(trunk, clubLimbs, humanLimbs);
const palette = fleshOf([0.355, 0.425, 0.455]);
const { skin, blood } = palette;
const bone: Triple = [0.64, 0.64, 0.56];
const slanted: Triple = [0, 0, 0.77];

/**
 * The way a cone points when three.js makes it, and so the start of every horn's turn.
 */
const up = new Vector3(0, 1, 0);

/** A horn that grows from a place by so much. */
function hornShape(at: Triple, reach: Triple, thick: number): BufferGeometry {
  const way = new Vector3(...reach);
  // Has to be read before `normalize`, which changes `way` in place to length 1. A reach of (0.13,
  // -0.06, 0.06) gives a horn 0.155 long. The reach must not be zero, since it also gives the
  // direction.
  const length = way.length();
  // A cone is made around its middle. Raising it by half its length puts the base at the origin,
  // so that the turn swings the tip and the base stays at `at`.
  const shape = new ConeGeometry(thick, length, 6, 1).translate(0, length / 2, 0);
  return shape.applyQuaternion(new Quaternion().setFromUnitVectors(up, way.normalize())).translate(...at);
}

/** Lumps of bone on the fist: where each lies, and its radius. */
const knobs = [
  [0.09, 0.02, 0.07, 0.07],
  [0.05, -0.08, -0.05, 0.075],
  [-0.05, -0.07, 0.07, 0.07],
  [0.1, 0.03, -0.06, 0.06],
] as const;
/** Plates that break through the forearm: how far down, and how far out. */
const ridges = [
  [0.15, 0.07, 0.07, 0.05],
  [0.5, 0.09, 0.085, -0.02],
  [0.82, 0.1, 0.095, 0.04],
] as const;

function shapeClub(clay: Clay): void {
  // With the side set to L, joints are read from the club's arm and nothing is mirrored.
  clay.only("L", () => {
    const torn = { blend: 0.009 };
    clay.ball("arm", clay.at("arm", [0.02, 0.015, 0]), [0.13, 0.155, 0.135], [0, 0, 0.7]);
    clay.limb("chest", [0.05, 1.55, -0.03], clay.at("arm", [-0.03, 0.03, -0.01]), 0.08, 0.1);
    clay.limb("arm", clay.at("arm"), clay.at("fore"), 0.1, 0.092);
    clay.limb("fore", clay.at("fore"), clay.at("hand"), 0.1, 0.125);
    const swelling = clay.along("fore", "hand", 0.45, [0.02, 0.02, 0.02]);
    clay.ball("fore", swelling, [0.135, 0.16, 0.125], slanted, { blend: 0.035 });
    // Two cords along the forearm, one in front and one behind. Each runs from 0.3 before its
    // share to 0.4 after it: from 0 to 0.7 and from 0.25 to 0.95 of the way to the hand.
    for (const [at, z] of [
      [0.3, 0.1],
      [0.55, -0.1],
    ]) {
      clay.limb(
        "fore",
        clay.along("fore", "hand", at - 0.3, [0, 0, z]),
        clay.along("fore", "hand", at + 0.4, [0, 0, z]),
        0.02,
        0.024,
        1,
        undefined,
        { blend: 0.02 },
      );
    }
    // From here until the paint is set back, lumps come out as bone. Stains and horns bring their
    // own colour and do not depend on it.
    clay.paint = bone;
    clay.ball("hand", clay.at("fingers", [-0.02, 0.02, 0]), [0.13, 0.15, 0.135], slanted, { blend: 0.01 });
    for (const [x, y, z, size] of knobs) {
      clay.ball("hand", clay.at("fingers", [x, y, z]), [size, size * 0.85, size], undefined, { blend: 0.018 });
    }
    for (const [share, x, y, z] of ridges) {
      clay.ball("fore", clay.along("fore", "hand", share, [x, y, z]), [0.065, 0.05, 0.055], slanted, torn);
      // Pulled in to 0.8 of the plate's offset and wider than the plate, so the blood shows in the
      // flesh around it.
      clay.stain(clay.along("fore", "hand", share, [x * 0.8, y * 0.8, z]), [0.1, 0.1, 0.1], blood, 0.45);
    }
    clay.ball("arm", clay.at("arm", [0.06, 0.12, 0.02]), [0.07, 0.05, 0.07], [0, 0, -0.6], torn);
    // The caller goes on to the head after this, and lumps there without a paint of their own
    // would otherwise turn to bone.
    clay.paint = skin;
    clay.piece("hand", hornShape(clay.at("fingers", [0.06, -0.03, 0.03]), [0.13, -0.06, 0.06], 0.035), bone);
    clay.piece("hand", hornShape(clay.at("fingers", [0.02, -0.08, -0.02]), [0.03, -0.14, -0.05], 0.035), bone);
  });
}

function shape(): Clay {
  const clay = new Clay(joints);
  const build = { trunk: 1.12, arms: 0.95, legs: 1.1 };
  clay.paint = [1, 1, 1];
  clay.bare = 0;
  shapeTrousers(clay, { ...build, legs: 1.05 });
  clay.paint = skin;
  clay.bare = 1;
  shapeFeet(clay, 1.15);
  shapeTrunk(clay, build);
  // Extra mass towards +x, under the shoulder that carries the club. No side is set here, so it is
  // not repeated on the other.
  clay.ball("chest", [0.1, 1.42, -0.045], [0.2, 0.18, 0.15], undefined, { blend: 0.04 });
  shapeRibs(clay, { count: 5, top: 1.5, gap: 0.052, wide: 0.175, deep: 0.122, thick: 0.016, from: 0.3 }, 0.012);
  shapeArms(clay, build);
  shapeHands(clay, 1.15);
  // Only adds to what the calls before it have laid down on this arm and takes nothing away, so
  // the club must be thick enough to cover it.
  shapeClub(clay);
  // The bone plate and horn are added in here so that they move with the skull. The horn's root at
  // (0.07, 2.0, 0.03) ends up near (0.041, 1.995, 0.081).
  clay.moved([0, 1.775, 0], [-0.03, 1.765, 0.05], 1.02, () => {
    shapeFace(clay, palette, { gape: 0.018, jaw: 1.2, brow: 1.4, neck: 0.082 });
    // Bone has closed over one half of the skull.
    const plate = { paint: bone, blend: 0.006 };
    clay.ball("head", [0.046, 1.985, 0.022], [0.055, 0.062, 0.07], [0, 0, -0.3], plate);
    clay.limb("head", [0.012, 1.955, 0.088], [0.068, 1.945, 0.062], 0.017, 0.015, 1, undefined, plate);
    clay.limb("head", [0.07, 1.94, 0.03], [0.06, 1.86, 0.03], 0.02, 0.014, 1, undefined, plate);
    clay.piece("head", hornShape([0.07, 2.0, 0.03], [0.05, 0.075, 0.06], 0.021), bone);
  });
  const spine = { blend: 0.01, paint: bone };
  for (let knot = 0; knot < 7; knot++) {
    // The sine bows the row backwards: -0.168 at both ends and -0.193 at the fourth knot. The 6 is
    // the number of knots less one and has to change with it.
    const back = -0.168 - Math.sin((knot / 6) * Math.PI) * 0.025;
    const y = 1.3 + knot * 0.05;
    // Each knot lies 0.006 further to the side, from x 0.03 to 0.066, so the spine bends towards
    // the club.
    clay.ball("chest", [0.03 + knot * 0.006, y, back], [0.024, 0.02, 0.04], [0.4, 0, 0], spine);
  }
  shapeBelt(clay, 0.185, 0.142);
  shapeGaps(clay, skin);
  return clay;
}

/**
 * The arms are written one by one, as the club hangs while the other forearm is held forward.
 */
const stand: BodyPose = {
  hips: { at: [-0.02, -0.04, -0.02], turn: [0.1, 0, -0.04] },
  belly: [0.06, 0, -0.05],
  chest: [0.1, 0.08, -0.08],
  neck: [0.05, -0.05, 0.1],
  head: [-0.22, 0, 0.06],
  arms: {
    L: { upper: [0.55, -0.85, 0.15], fore: [0.18, -0.9, 0.45], hand: [0.05, -0.9, 0.5], roll: 0 },
    R: { upper: [0.6, -0.7, -0.1], fore: [0.25, 0.1, 0.9], hand: [0, -0.3, 0.9], roll: 0.8 },
  },
  feet: standingFeet(0.18, 0.2),
};

/**
 * Everything but the feet is replaced. The chest twists by 0.25 and the club arm swings up and
 * back.
 */
const windup: BodyPose = {
  ...stand,
  hips: { at: [-0.02, -0.1, -0.06], turn: [0.02, 0.1, 0] },
  belly: [-0.05, 0.1, 0],
  chest: [-0.1, 0.25, 0.05],
  neck: [0.1, -0.15, 0],
  head: [0, -0.15, 0],
  arms: {
    L: { upper: [0.8, 0.5, -0.55], fore: [0.3, 0.9, -0.2], hand: [0.2, 0.9, 0], roll: 0 },
    R: { upper: [0.7, 0.1, -0.7], fore: [0.5, 0.4, 0.4], hand: [0.2, 0.1, 0.7], roll: 0.4 },
  },
};

const frames = framesOf(
  stand,
  {
    width: 0.15,
    sway: 0.05,
    crouch: 0.07,
    twist: 0.16,
    roll: 0.1,
    lean: 0.16,
    nod: 0.04,
    swing: 0.3,
    heel: 0.7,
    lift: 1.2,
  },
  windup,
);

/**
 * The second ranges of x and y frame the head, with x centred on -0.03 as the head joint is. The
 * first ones lie at hand height on the -x side, away from the club.
 */
export const charger: Figure = {
  clay: shape,
  frames,
  fine: {
    x: [
      [-0.82, -0.55],
      [-0.16, 0.1],
    ],
    y: [
      [0.97, 1.23],
      [1.7, 2.25],
    ],
    z: [[-0.16, 0.2]],
  },
  vertices: 4500,
  colour: [0.4, 0.42, 0.36],
};
