// Lopsided: one arm has grown into a club of bone, which drags the whole body over.
import { ConeGeometry } from "three";
import { humanLimbs, humanTrunk, shapeArms, shapeHands, shapeLegs, shapeShoes, shapeTrunk } from "./anatomy";
import { Clay } from "./clay";
import { fleshPalette, shapeFace } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs, type Triple } from "./skeleton";
import { framesOf, standingFeet } from "./walk";

const clubLimbs: Limbs = {
  ...humanLimbs,
  arm: [0.25, 1.53, -0.02],
  fore: [0.49, 1.28, -0.02],
  hand: [0.73, 1.03, 0],
  fingers: [0.83, 0.93, 0],
};
const joints = jointsOf({ ...humanTrunk, neck: [-0.02, 1.62, 0], head: [-0.03, 1.74, 0.03] }, clubLimbs, humanLimbs);
const cloth: Triple = [1, 1, 1];
const bone: Triple = [0.62, 0.55, 0.4];

/** A horn that points from one place to another. */
function horn(
  clay: Clay,
  owner: "arm" | "fore" | "hand" | "chest",
  [x, y, z]: Triple,
  [dx, dy, dz]: Triple,
  thick: number,
): void {
  const length = Math.hypot(dx, dy, dz);
  const shape = new ConeGeometry(thick, length, 6, 2).translate(0, length / 2, 0);
  shape.rotateX(Math.acos(dy / length)).rotateY(Math.atan2(dx, dz));
  clay.piece(owner, shape.translate(x, y, z), bone);
}

function shapeClub(clay: Clay): void {
  clay.only("L", () => {
    const lumpy = { blend: 0.035 };
    clay.ball("arm", clay.at("arm", [0.02, 0.015, 0]), [0.13, 0.15, 0.13], [0, 0, 0.7]);
    clay.limb("chest", [0.05, 1.56, -0.04], clay.at("arm", [-0.03, 0.04, -0.01]), 0.08, 0.1);
    clay.limb("arm", clay.at("arm"), clay.at("fore"), 0.1, 0.095);
    clay.limb("fore", clay.at("fore"), clay.at("hand"), 0.1, 0.125);
    clay.ball("fore", clay.along("fore", "hand", 0.45, [0.02, 0.02, 0.02]), [0.135, 0.16, 0.125], [0, 0, 0.77], lumpy);
    clay.paint = bone;
    clay.ball("hand", clay.at("fingers", [-0.02, 0.02, 0]), [0.13, 0.15, 0.135], [0, 0, 0.77], { blend: 0.012 });
    for (const [x, y, z, size] of [
      [0.09, 0.02, 0.07, 0.07],
      [0.05, -0.08, -0.05, 0.075],
      [-0.05, -0.07, 0.07, 0.07],
      [0.1, 0.03, -0.06, 0.06],
    ] as const)
      clay.ball("hand", clay.at("fingers", [x, y, z]), [size, size * 0.85, size], undefined, { blend: 0.02 });
    for (const [share, x, y, z] of [
      [0.2, 0.06, 0.07, 0.04],
      [0.55, 0.08, 0.08, -0.02],
      [0.85, 0.09, 0.09, 0.03],
    ] as const)
      clay.ball("fore", clay.along("fore", "hand", share, [x, y, z]), [0.06, 0.05, 0.055], [0, 0, 0.77], {
        blend: 0.01,
      });
    clay.paint = fleshPalette.skin;
    horn(clay, "hand", clay.at("fingers", [0.06, -0.03, 0.03]), [0.13, -0.06, 0.06], 0.035);
    horn(clay, "hand", clay.at("fingers", [0.02, -0.08, -0.02]), [0.03, -0.14, -0.05], 0.035);
    horn(clay, "fore", clay.along("fore", "hand", 0.55, [0.09, 0.09, 0]), [0.1, 0.1, 0.02], 0.032);
    horn(clay, "arm", clay.at("arm", [0.05, 0.1, 0]), [0.09, 0.15, 0.0], 0.04);
  });
}

function shape(): Clay {
  const clay = new Clay(joints);
  const build = { trunk: 1.12, arms: 0.95, legs: 1.1 };
  clay.paint = cloth;
  clay.bare = 0;
  shapeLegs(clay, build);
  clay.ball("pelvis", [0, 1.0, -0.008], [0.17, 0.11, 0.12]);
  clay.paint = fleshPalette.skin;
  clay.bare = 1;
  shapeShoes(clay, 1.1);
  shapeTrunk(clay, build);
  clay.ball("chest", [0.1, 1.43, -0.05], [0.19, 0.17, 0.15], undefined, { blend: 0.05 });
  shapeArms(clay, build);
  shapeHands(clay, 1.15);
  shapeClub(clay);
  clay.moved([0, 1.775, 0], [-0.03, 1.72, 0.045], 0.95, () =>
    shapeFace(clay, fleshPalette, { gape: 0.018, jaw: 1.15, brow: 1.3, neck: 0.08 }),
  );
  clay.paint = bone;
  for (let knot = 0; knot < 6; knot++)
    clay.ball(
      "chest",
      [0.03 + knot * 0.006, 1.3 + knot * 0.05, -0.17 - Math.sin((knot / 5) * Math.PI) * 0.015],
      [0.024, 0.022, 0.035],
      undefined,
      { blend: 0.01 },
    );
  clay.paint = fleshPalette.skin;
  return clay;
}

const stand: BodyPose = {
  hips: { at: [-0.02, -0.04, -0.02], turn: [0.1, 0, -0.04] },
  belly: [0.1, 0, -0.06],
  chest: [0.14, 0.08, -0.1],
  neck: [0.05, -0.05, 0.1],
  head: [-0.2, 0, 0.06],
  arms: {
    L: { upper: [0.55, -0.85, 0.15], fore: [0.18, -0.9, 0.45], hand: [0.05, -0.9, 0.5], roll: 0 },
    R: { upper: [0.6, -0.7, -0.1], fore: [0.25, 0.1, 0.9], hand: [0, -0.3, 0.9], roll: 0.8 },
  },
  feet: standingFeet(0.18, 0.2),
};

const windup: BodyPose = {
  ...stand,
  hips: { at: [-0.02, -0.1, -0.06], turn: [0.02, 0.1, 0] },
  belly: [-0.05, 0.1, 0],
  chest: [-0.1, 0.25, 0.05],
  neck: [0.1, -0.15, 0],
  head: [0.0, -0.15, 0],
  arms: {
    L: { upper: [0.8, 0.5, -0.55], fore: [0.3, 0.9, -0.2], hand: [0.2, 0.9, 0], roll: 0 },
    R: { upper: [0.7, 0.1, -0.7], fore: [0.5, 0.4, 0.4], hand: [0.2, 0.1, 0.7], roll: 0.4 },
  },
};

export const charger: Figure = {
  clay: shape,
  frames: framesOf(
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
      heel: 0.9,
      lift: 1.2,
    },
    windup,
  ),
  fine: {
    x: [
      [-0.8, -0.55],
      [-0.15, 0.12],
    ],
    y: [
      [0.98, 1.2],
      [1.64, 2.2],
    ],
    z: [[-0.16, 0.2]],
  },
  vertices: 4500,
  colour: [0.4, 0.42, 0.36],
};
