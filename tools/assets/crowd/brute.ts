// The brute and the cycler: one skeleton and one rolling walk under two quite different bodies.
import { SphereGeometry } from "three";
import { humanTrunk, shapeBelt, shapeGaps, shapeRibs, shapeShoes, shapeTrousers } from "./anatomy";
import { Clay } from "./clay";
import { addTeeth, fleshOf, type Palette, shapeFace } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { bothArms, framesOf, standingFeet } from "./walk";

/**
 * Places are for the +x side, in metres. Both figures share these joints, since one set of frames
 * drives them both, so moving a joint here reshapes the brute and the cycler together.
 */
const limbs: Limbs = {
  arm: [0.37, 1.43, -0.02],
  fore: [0.61, 1.18, -0.025],
  hand: [0.84, 0.945, 0],
  fingers: [0.91, 0.87, 0.005],
  thigh: [0.125, 1.0, 0],
  calf: [0.16, 0.56, 0.012],
  foot: [0.175, 0.115, -0.035],
  ball: [0.185, 0.035, 0.12],
  toes: [0.19, 0, 0.255],
};
const trunk = { ...humanTrunk, chest: [0, 1.31, -0.01], neck: [0, 1.6, 0.02], head: [0, 1.73, 0.05] } as const;
const joints = jointsOf(trunk, limbs);
const violet = fleshOf([0.345, 0.34, 0.365]);
const olive = fleshOf([0.335, 0.36, 0.26]);
/**
 * The cycler borrows these four as well. Only its skin comes from `olive`, so a change to the
 * violet palette can show on both bodies.
 */
const { hollow, mouth, teeth, blood } = violet;
const leather: Triple = [0.05, 0.045, 0.04];
/**
 * About 44 degrees round z. The arm runs outwards and down by nearly equal amounts (0.24 out and
 * 0.25 down from shoulder to elbow), so this tilt lays an upright egg along it.
 */
const slanted: Triple = [0, 0, 0.77];

/**
 * Has to come first in a build, because it leaves `paint` on the skin colour and `bare` at 1.
 * Lumps added later without a finish of their own take whatever was set last.
 */
function shapeLower(clay: Clay, legs: number, { skin }: Palette): void {
  clay.paint = [1, 1, 1];
  clay.bare = 0;
  shapeTrousers(clay, { trunk: 1, arms: 1, legs });
  // Added while the cloth settings still hold, so that the seat belongs to the trousers.
  clay.ball("pelvis", [0, 1.0, -0.005], [0.215, 0.1, 0.155]);
  clay.paint = leather;
  clay.bare = 1;
  shapeShoes(clay, 1.45);
  clay.paint = skin;
}

/** Four fingers rolled into the palm, and a thumb across them. */
function shapeFist(clay: Clay, size: number): void {
  // Turns hand directions into body ones. `along` follows (0.68, -0.73), the way from the hand
  // joint to the fingers, and `inward` is square to it, towards the body. At size 1.2 a knuckle at
  // (0.055, -0.028) lands about 0.069 out and 0.025 below the fingers joint.
  const at = (along: number, inward: number, z: number) => {
    const [down, in_] = [along * size, inward * size];
    return clay.at("fingers", [0.68 * down - 0.73 * in_, -0.73 * down - 0.68 * in_, z * size]);
  };
  clay.ball("hand", at(-0.01, 0.02, 0), [0.07 * size, 0.085 * size, 0.09 * size], slanted, { blend: 0.03 });
  for (let finger = 0; finger < 4; finger++) {
    // Gives 0.0705, 0.0235, -0.0235 and -0.0705, an even row around the middle of the hand. `at`
    // multiplies by `size` afterwards, so it must not be done here too.
    const z = (1.5 - finger) * 0.047;
    const [knuckle, bend, tip] = [at(0.055, -0.028, z), at(0.075, 0.055, z * 0.94), at(0.005, 0.078, z * 0.9)];
    // At size 1.2 the fingers lie 0.056 apart but are up to 0.072 thick, so they already overlap.
    // A blend as wide as the palm's 0.03 would melt them into one lump.
    clay.limb("hand", knuckle, bend, 0.03 * size, 0.028 * size, 1, undefined, { blend: 0.005 });
    clay.limb("hand", bend, tip, 0.028 * size, 0.024 * size, 1, undefined, { blend: 0.005 });
    clay.ball("hand", knuckle, [0.032 * size, 0.032 * size, 0.028 * size], undefined, { blend: 0.006 });
  }
  // The thumb ends at 0.1 inward, past the fingertips at 0.078, and swings back from z 0.078 to
  // 0.025. That is what lays it over the closed fingers.
  const [root, joint, nail] = [at(-0.055, 0.015, 0.06), at(0.005, 0.078, 0.078), at(0.035, 0.1, 0.025)];
  clay.limb("hand", root, joint, 0.034 * size, 0.03 * size, 1, undefined, { blend: 0.015 });
  clay.limb("hand", joint, nail, 0.029 * size, 0.022 * size, 1, undefined, { blend: 0.006 });
  // Only the centre follows `size`. The radii here and the radius of care below are plain metres,
  // so check them when the fist grows.
  clay.stain(at(0.06, -0.02, 0), [0.08, 0.08, 0.13], blood, 0.6);
  clay.care(at(0.02, 0.02, 0), 0.15, 1.6);
}

/** A blunt hand that never closes. */
function shapePaw(clay: Clay, size: number): void {
  // Unlike the fist, the offsets here follow the body's own axes and not the slant of the arm, so
  // the fingers hang nearly straight down.
  const [x, y, z] = clay.at("fingers");
  clay.ball("hand", [x - 0.02, y + 0.02, z], [0.07 * size, 0.085 * size, 0.08 * size], slanted, { blend: 0.03 });
  for (let finger = 0; finger < 4; finger++) {
    // `size` is applied here because no helper does it later. At 0.98 the outermost finger lies
    // 0.054 to the side.
    const aside = z + (1.5 - finger) * 0.037 * size;
    const knuckle: Triple = [x + 0.045 * size, y - 0.005, aside];
    const tip: Triple = [x - 0.02 * size, y - 0.075 * size, aside];
    clay.limb("hand", knuckle, tip, 0.026 * size, 0.024 * size, 1, undefined, { blend: 0.007 });
  }
  const thumb: Triple = [x - 0.045, y + 0.01, z + 0.06 * size];
  const thumbTip: Triple = [x - 0.035 * size, y - 0.06 * size, z + 0.05 * size];
  clay.limb("hand", thumb, thumbTip, 0.027 * size, 0.021 * size, 1, undefined, { blend: 0.01 });
  clay.stain([x + 0.03, y - 0.04, z], [0.1, 0.1, 0.13], blood, 0.6);
  clay.care([x, y, z], 0.13, 1.5);
}

/**
 * `girth` thickens the arms without lengthening them, as the length comes from the joints.
 * `shapeHand` is called inside `both`, once for each side, so it must find its place through
 * `clay.at`. Called outside, it would make a hand on the +x side only.
 */
function shapeHeavyArms(clay: Clay, girth: number, shapeHand: () => void): void {
  clay.both(() => {
    const cut = { blend: 0.022 };
    clay.ball("arm", clay.at("arm", [0.025, 0.005, 0]), [0.12 * girth, 0.15 * girth, 0.13 * girth], [0, 0, 0.7]);
    clay.limb("arm", clay.at("arm"), clay.at("fore"), 0.095 * girth, 0.07 * girth);
    // Each row holds the share of the way to the elbow, the offset in z and the width. The first
    // swells the front of the upper arm, the second the back, slightly higher up.
    for (const [share, z, wide] of [
      [0.56, 0.05, 0.066],
      [0.5, -0.056, 0.07],
    ]) {
      // The middle radius runs along the arm, which is why it stays at 0.13 whatever the girth.
      clay.ball(
        "arm",
        clay.along("arm", "fore", share, [0, 0, z * girth]),
        [wide * girth, 0.13, 0.058 * girth],
        slanted,
        cut,
      );
    }
    clay.limb("fore", clay.at("fore"), clay.at("hand"), 0.076 * girth, 0.058 * girth);
    clay.ball(
      "fore",
      clay.along("fore", "hand", 0.3, [0.02, 0.01, 0.02]),
      [0.08 * girth, 0.13, 0.075 * girth],
      slanted,
      cut,
    );
    clay.ball(
      "fore",
      clay.along("fore", "hand", 0.34, [-0.02, -0.02, -0.02]),
      [0.072 * girth, 0.12, 0.07 * girth],
      slanted,
      cut,
    );
    shapeHand();
  });
}

function bruteClay(): Clay {
  const clay = new Clay(joints);
  shapeLower(clay, 1.3, violet);
  clay.limb("belly", [0, 1.08, 0], [0, 1.25, 0], 0.185, 0.215, 0.74);
  clay.ball("chest", [0, 1.385, -0.015], [0.3, 0.2, 0.17], undefined, { blend: 0.06 });
  clay.both(() => {
    // The chest is two slabs over a ridged belly; the back fans out to the armpits.
    clay.ball("chest", [0.125, 1.45, 0.115], [0.15, 0.095, 0.062], [0.15, 0.32, -0.12], { blend: 0.025 });
    clay.ball("chest", [0.17, 1.43, -0.13], [0.15, 0.16, 0.07], [0, -0.25, 0.15], { blend: 0.03 });
    clay.limb("chest", [0.26, 1.37, -0.06], [0.15, 1.17, -0.05], 0.075, 0.05, 1, undefined, { blend: 0.03 });
    clay.limb("chest", [0.03, 1.605, -0.035], clay.at("arm", [-0.07, 0.01, -0.01]), 0.085, 0.08);
    // Three rows at heights 1.135, 1.212 and 1.289, each a little further forward than the one
    // below. `both` doubles them to six.
    for (let row = 0; row < 3; row++) {
      clay.ball("belly", [0.05, 1.135 + row * 0.077, 0.138 + row * 0.008], [0.05, 0.036, 0.022], undefined, {
        blend: 0.014,
      });
    }
  });
  shapeRibs(clay, { count: 3, top: 1.35, gap: 0.058, wide: 0.235, deep: 0.155, thick: 0.019, from: 0.5 }, 0.016);
  clay.groove("chest", [0, 1.3, -0.18], [0, 1.54, -0.2], 0.014, 0.012, 0.03);
  shapeHeavyArms(clay, 1, () => shapeFist(clay, 1.2));
  // The face is written around a head at (0, 1.775, 0) and set lower, further forward and smaller.
  // The root of a tusk at (0.034, 1.805, 0.082) ends up near (0.030, 1.764, 0.142). Anything that
  // belongs on the face has to be added in here to stay with it.
  clay.moved([0, 1.775, 0], [0, 1.738, 0.07], 0.88, () => {
    shapeFace(clay, violet, { gape: 0.014, jaw: 1.45, brow: 1.6, ears: true, neck: 0.11 });
    clay.both(() => {
      const tusk = { paint: teeth, blend: 0.004 };
      clay.limb("head", [0.034, 1.805, 0.082], [0.04, 1.858, 0.1], 0.0105, 0.003, 1, undefined, tusk);
      clay.ball("head", [0.088, 1.9, -0.005], [0.02, 0.03, 0.026], undefined, { blend: 0.008 });
    });
    // Outside `both`, so the scar and its blood mark the +x side alone.
    clay.groove("head", [0.02, 2.05, 0.02], [0.062, 1.95, 0.066], 0.006, 0.005, 0.006);
    clay.stain([0.045, 2.0, 0.05], [0.03, 0.07, 0.05], blood, 0.8);
  });
  // An old wound that never closed.
  clay.groove("chest", [-0.04, 1.51, 0.19], [0.17, 1.32, 0.2], 0.008, 0.007, 0.008);
  clay.stain([0.065, 1.415, 0.18], [0.15, 0.05, 0.06], blood, 0.6);
  shapeBelt(clay, 0.228, 0.168);
  shapeGaps(clay, violet.skin, leather);
  return clay;
}

/**
 * Centre of the head. Brow, eye, mouth and teeth are offsets from its y and z, so they follow when
 * it moves. The neck has numbers of its own and does not.
 */
const dome: Triple = [0, 1.84, 0.03];

function cyclerClay(): Clay {
  const clay = new Clay(joints);
  shapeLower(clay, 1.2, olive);
  clay.ball("belly", [0, 1.235, 0.06], [0.285, 0.235, 0.265], [0.15, 0, 0], { blend: 0.04 });
  clay.ball("chest", [0, 1.4, -0.01], [0.3, 0.17, 0.18], undefined, { blend: 0.07 });
  clay.both(() => {
    clay.ball("chest", [0.135, 1.41, 0.13], [0.115, 0.075, 0.06], [0.25, 0.3, -0.1], { blend: 0.02 });
    clay.limb("chest", [0.06, 1.5, -0.04], clay.at("arm", [-0.03, 0.02, 0]), 0.08, 0.09);
    clay.ball("belly", [0.2, 1.13, 0.02], [0.09, 0.045, 0.13], [0, 0, 0.3], { blend: 0.02 });
  });
  // The slit runs down the front of the belly just off the middle, and the stitches further down
  // are set across it at nearly the same x.
  clay.groove("belly", [0.02, 1.42, 0.27], [0.0, 1.1, 0.34], 0.01, 0.01, 0.012);
  clay.stain([0.01, 1.26, 0.32], [0.035, 0.2, 0.08], blood, 0.85);
  for (let stitch = 0; stitch < 6; stitch++) {
    const y = 1.12 + stitch * 0.052;
    // Follows the front of the belly ball, whose centre and radii are repeated here, with 0.268 in
    // place of 0.265 to lift the stitches clear. The lowest, at y 1.12, gets z 0.294. The `max`
    // keeps the root from turning into NaN should a stitch lie above or below the ball.
    const z = 0.06 + Math.sqrt(Math.max(0, 1 - ((y - 1.235) / 0.235) ** 2)) * 0.268;
    clay.piece("belly", new SphereGeometry(1, 5, 2).scale(0.034, 0.006, 0.009).translate(0.01, y, z), hollow);
  }
  shapeHeavyArms(clay, 0.92, () => shapePaw(clay, 0.98));
  // The head is one dome on the shoulders, with rolls for a neck, split by a wide mouth under a single eye.
  const [, top, ahead] = dome;
  clay.limb("neck", [0, 1.55, 0], [0, 1.72, 0.03], 0.15, 0.135, 1, undefined, { blend: 0.04 });
  clay.ball("neck", [0, 1.665, 0.03], [0.165, 0.035, 0.15], [0.12, 0, 0], { blend: 0.018 });
  clay.ball("head", dome, [0.148, 0.165, 0.15], undefined, { blend: 0.025 });
  clay.both(() => {
    // Starts at x 0, so the two mirrored halves meet in one brow above the eye.
    clay.limb("head", [0, top + 0.082, ahead + 0.115], [0.1, top + 0.045, ahead + 0.09], 0.033, 0.022, 1, undefined, {
      blend: 0.02,
    });
    clay.ball("head", [0.085, top - 0.035, ahead + 0.09], [0.04, 0.035, 0.035], undefined, { blend: 0.02 });
    // Tapers to a point and climbs from below the mouth, at `top` - 0.098, to above it, so the
    // tusk stands in front of the opening.
    clay.limb(
      "head",
      [0.075, top - 0.145, ahead + 0.125],
      [0.08, top - 0.075, ahead + 0.145],
      0.013,
      0.004,
      1,
      undefined,
      { blend: 0.008, paint: teeth },
    );
  });
  clay.hollow("head", [0, top + 0.02, ahead + 0.155], [0.062, 0.046, 0.05], 0.012);
  // Wider than the socket it darkens, 0.088 against 0.062, so that the shade spills over the rim.
  clay.stain([0, top + 0.02, ahead + 0.13], [0.088, 0.066, 0.07], hollow);
  clay.hollow("head", [0, top - 0.098, ahead + 0.15], [0.085, 0.02, 0.06], 0.01);
  clay.stain([0, top - 0.098, ahead + 0.13], [0.1, 0.03, 0.07], mouth);
  // With a radius of 0.054 the eye reaches z 0.188, just beyond the front of the dome at 0.18.
  const eye: Triple = [0, top + 0.018, ahead + 0.104];
  // White, amber and pupil are rings of one ball.
  clay.piece("head", new SphereGeometry(0.054, 16, 14).rotateX(Math.PI / 2).translate(...eye), (_x, _y, z) => {
    // The quarter turn brings a pole of the sphere to the front, so each ring of vertices has one
    // z and one colour. With 14 segments the first rings face 1, 0.97, 0.90, 0.78 and 0.62: two
    // for the pupil, two amber, the rest white. Other segment counts shift these borders.
    const facing = (z - eye[2]) / 0.054;
    return facing > 0.96 ? [0.008, 0.008, 0.006] : facing > 0.76 ? [0.95, 0.42, 0.03] : [0.72, 0.62, 0.4];
  });
  addTeeth(clay, [0, top - 0.112, ahead + 0.135], 0.13, 0.019, teeth, [0, 5]);
  clay.care([0, top - 0.02, ahead + 0.12], 0.13, 2);
  shapeBelt(clay, 0.24, 0.19, 0.015);
  shapeGaps(clay, olive.skin, leather);
  return clay;
}

const stand: BodyPose = {
  hips: { at: [0, -0.02, -0.03], turn: [0.06, 0, 0] },
  belly: [0.06, 0, 0],
  chest: [0.08, 0, 0],
  neck: [0.04, 0, 0],
  head: [-0.16, 0, 0],
  arms: bothArms({ upper: [0.42, -0.95, 0.12], fore: [0.05, -0.95, 0.26], hand: [-0.15, -1, 0.15], roll: 0.5 }),
  feet: standingFeet(0.205, 0.3),
};

/**
 * Only the feet carry over from `stand`. The trunk bends back and the upper arms go from pointing
 * down to pointing up.
 */
const windup: BodyPose = {
  ...stand,
  hips: { at: [0, -0.05, -0.03], turn: [-0.08, 0, 0] },
  belly: [-0.14, 0, 0],
  chest: [-0.16, 0, 0],
  neck: [0.1, 0, 0],
  head: [0.05, 0, 0],
  arms: bothArms({ upper: [0.7, 0.75, -0.3], fore: [-0.25, 0.95, -0.05], hand: [-0.3, 0.9, 0.1], roll: 0.2 }),
};

/**
 * Worked out once, when the module loads. Both figures hold this same object, so altering it for
 * one alters it for the other.
 */
const frames = framesOf(
  stand,
  {
    width: 0.19,
    sway: 0.07,
    crouch: 0.05,
    twist: 0.18,
    roll: 0.13,
    lean: 0.08,
    nod: 0.02,
    swing: 0.3,
    heel: 0.6,
    lift: 0.9,
  },
  windup,
);

/**
 * `fine` has to suit both heads. The cycler's dome, for instance, spans y 1.675 to 2.005 and x
 * -0.148 to 0.148, well inside it.
 */
const shared = {
  frames,
  fine: { x: [[-0.18, 0.18]], y: [[1.66, 2.25]], z: [[-0.02, 0.26]] },
  vertices: 4500,
  colour: [0.4, 0.42, 0.36],
} as const;

/**
 * The function itself is handed over, so nothing is sculpted until someone calls `clay`.
 */
export const brute: Figure = { clay: bruteClay, ...shared };
export const cycler: Figure = { clay: cyclerClay, ...shared };
