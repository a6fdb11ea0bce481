// Narrow and raw: its arms trail behind it while it screams.
import { BoxGeometry } from "three";
import {
  humanFine,
  humanLimbs,
  humanTrunk,
  shapeArms,
  shapeBelt,
  shapeFeet,
  shapeGaps,
  shapeHands,
  shapeLegs,
  shapeRibs,
  shapeTrunk,
} from "./anatomy";
import { Clay } from "./clay";
import { fleshOf, shapeFace } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { bothArms, framesOf, standingFeet } from "./walk";

/**
 * Only the arm chain is replaced; the legs stay human. Places are for the +x side, and `jointsOf`
 * mirrors them.
 */
const limbs: Limbs = {
  ...humanLimbs,
  arm: [0.15, 1.59, -0.03],
  fore: [0.37, 1.375, -0.035],
  hand: [0.58, 1.165, -0.015],
  fingers: [0.655, 1.09, -0.005],
};
const joints = jointsOf(humanTrunk, limbs);
const palette = fleshOf([0.345, 0.39, 0.375]);
const { skin, blood } = palette;
const rag: Triple = [0.1, 0.085, 0.062];
const frayed: Triple = [0.05, 0.042, 0.03];

/** Each string of hair: where it leaves the head, and its length. */
const hairs = [
  [0.08, -0.03, 0.24],
  [-0.082, -0.02, 0.2],
  [0.055, -0.1, 0.3],
  [-0.045, -0.108, 0.26],
  [0.005, -0.12, 0.33],
] as const;

/** Strips of a torn smock: who carries each, where it hangs from, its length and its width. */
const strips = [
  ["pelvis", 0.1, 1.09, -0.08, 0.62, 0.11],
  ["pelvis", 0.01, 1.09, -0.1, 0.8, 0.12],
  ["pelvis", -0.09, 1.09, -0.085, 0.52, 0.11],
  ["pelvis", 0.142, 1.08, -0.01, 0.5, 0.1],
  ["pelvis", -0.142, 1.08, -0.01, 0.66, 0.11],
  ["pelvis", 0.06, 1.08, 0.1, 0.3, 0.1],
  ["chest", 0.1, 1.62, -0.09, 0.6, 0.12],
  ["chest", -0.08, 1.62, -0.095, 0.75, 0.13],
] as const;

/** Each strip frays towards its end and is blown back. */
function shapeRags(clay: Clay): void {
  for (const [owner, x, y, z, length, width] of strips) {
    // Moved down by half its length so that the top edge lies at the origin, the point about which
    // it is later turned. Four segments along the length let it bend.
    const shape = new BoxGeometry(width, length, 0.012, 1, 4, 1).translate(0, -length / 2, 0);
    const { position } = shape.attributes;
    for (let vertex = 0; vertex < position.count; vertex++) {
      // Runs from 0 at the top edge to 1 at the lower end.
      const down = -position.getY(vertex) / length;
      // The end keeps 0.38 of the width: a corner 0.055 m from the middle ends up 0.021 m from it,
      // before the wave. The wave depends on `x`, so neighbouring strips differ.
      const aside = position.getX(vertex) * (1 - 0.62 * down * down) + 0.018 * Math.sin(down * 7 + x * 40);
      // Draws up the +x half, which makes the hem slant. On a strip 0.8 m long that corner ends at
      // 0.744 m.
      const torn = position.getX(vertex) > 0 ? down * 0.07 : 0;
      position.setXYZ(
        vertex,
        aside,
        (torn - down) * length,
        position.getZ(vertex) + 0.02 * Math.sin(down * 5 + x * 30),
      );
    }
    // The negative turn swings the lower end towards the strip's own +z. The next turn points that
    // direction away from the body's axis, so strips at the back trail behind. A tilt of 0.3
    // carries the end of a 0.8 m strip about 0.24 m out.
    shape.rotateX(z > 0.05 ? -0.06 : owner === "chest" ? -0.38 : -0.3);
    // The move comes last, because both turns are about the origin.
    shape.rotateY(Math.atan2(x, z)).translate(x, y, z);
    // Heights here are the body's, not the strip's: one hung at 1.09 with length 0.8 changes
    // colour below 0.53.
    clay.piece(owner, shape, (_x, height) => (height < y - length * 0.7 ? frayed : rag));
  }
}

function shape(): Clay {
  const clay = new Clay(joints);
  const build = { trunk: 0.82, arms: 0.82, legs: 0.88 };
  // Paint and `bare` are state on the clay. These values are for the legs and pelvis and are
  // replaced before the feet, so the order of calls matters.
  clay.paint = [1, 1, 1];
  clay.bare = 0;
  shapeLegs(clay, build);
  clay.ball("pelvis", [0, 1.01, -0.008], [0.136, 0.1, 0.104]);
  clay.paint = skin;
  clay.bare = 1;
  shapeFeet(clay, 1.05);
  shapeTrunk(clay, build);
  shapeRibs(clay, { count: 6, top: 1.56, gap: 0.046, wide: 0.138, deep: 0.102, thick: 0.0125, from: 0.2 });
  clay.both(() => {
    const collar = clay.at("arm", [-0.02, 0.035, 0.02]);
    clay.limb("chest", [0.02, 1.655, 0.035], collar, 0.012, 0.014, 1, undefined, { blend: 0.01 });
  });
  shapeArms(clay, build);
  shapeHands(clay, 1.35, 0.25);
  clay.both(() => clay.stain(clay.at("fingers", [0.07, -0.07, 0]), [0.11, 0.11, 0.11], blood, 0.75));
  // The neck cords, stain and hair are shaped inside the callback so that they undergo the same
  // move as the face.
  clay.moved([0, 1.775, 0], [0, 1.79, 0.005], 1.08, () => {
    shapeFace(clay, palette, { gape: 0.066, brow: 0.9, ears: false, neck: 0.047 });
    clay.both(() => {
      for (const aside of [0.012, 0.032]) {
        clay.limb("neck", [aside, 1.78, 0.024], [aside * 1.6, 1.63, 0.035], 0.0095, 0.0095, 1, undefined, {
          blend: 0.006,
        });
      }
    });
    clay.stain([0, 1.72, 0.05], [0.05, 0.09, 0.05], blood, 0.5);
    // What hair is left hangs in wet strings.
    const strings = { paint: palette.hair, blend: 0.006 };
    for (const [x, z, length] of hairs) {
      // Hangs from the point where the next limb ends, with the same radius of 0.015, so the two
      // read as one string. The first hair ends at (0.1, 1.75, -0.0445).
      clay.limb("head", [x, 1.99, z], [x * 1.25, 1.99 - length, z * 1.15 - 0.01], 0.015, 0.006, 1, undefined, strings);
      clay.limb("head", [x * 0.3, 2.05, z * 0.4 - 0.02], [x, 1.99, z], 0.011, 0.015, 1, undefined, strings);
    }
  });
  shapeBelt(clay, 0.138, 0.108, -0.005);
  shapeRags(clay);
  shapeGaps(clay, skin);
  return clay;
}

/**
 * Turns add up along the spine: 0.42 forwards from hips to neck, less 0.34 at the head, leaves the
 * face almost level. Negative z in the arm directions puts the arms behind the chest.
 */
const stand: BodyPose = {
  hips: { at: [0, -0.02, -0.02], turn: [0.12, 0, 0] },
  belly: [0.1, 0, 0],
  chest: [0.08, 0, 0],
  neck: [0.12, 0, 0],
  head: [-0.34, 0, 0],
  arms: bothArms({ upper: [0.66, -0.6, -0.58], fore: [0.58, -0.55, -0.8], hand: [0.55, -0.2, -0.85], roll: -0.4 }),
  feet: standingFeet(0.15, 0.1),
};

/**
 * The five turns sum to -0.95 radians, which throws the head back by about 54 degrees. The feet
 * are those of `stand`.
 */
const windup: BodyPose = {
  ...stand,
  hips: { at: [0, -0.02, 0.02], turn: [-0.1, 0, 0] },
  belly: [-0.16, 0, 0],
  chest: [-0.24, 0, 0],
  neck: [-0.15, 0, 0],
  head: [-0.3, 0, 0],
  arms: bothArms({ upper: [0.85, 0.45, -0.4], fore: [0.75, 0.7, -0.3], hand: [0.7, 0.6, 0], roll: -0.2 }),
};

const frames = framesOf(
  stand,
  {
    width: 0.09,
    sway: 0.025,
    crouch: 0.04,
    twist: 0.1,
    roll: 0.05,
    lean: 0.14,
    nod: 0.05,
    swing: 0.1,
    heel: 0.7,
    lift: 1.1,
  },
  windup,
);

/**
 * `shape` is passed uncalled, so the clay is built when the figure is used, while the frames are
 * worked out on loading.
 */
export const howler: Figure = { clay: shape, frames, fine: humanFine, vertices: 4500, colour: [0.4, 0.42, 0.36] };
