// The spitter: long and thin, its ribs bare, its head thrown back over a swollen throat.
import { SphereGeometry } from "three";
import { humanLimbs, humanTrunk, shapeArms, shapeHands, shapeLegs } from "./anatomy";
import { Clay } from "./clay";
import { shadePalette } from "./face";
import type { Figure } from "./figure";
import { type BodyPose, jointsOf, type Limbs } from "./skeleton";
import { bothArms, framesOf, standingFeet } from "./walk";

const limbs: Limbs = {
  ...humanLimbs,
  arm: [0.165, 1.55, -0.03],
  fore: [0.39, 1.33, -0.035],
  hand: [0.62, 1.1, -0.02],
  fingers: [0.695, 1.025, -0.01],
};
const joints = jointsOf({ ...humanTrunk, neck: [0, 1.63, -0.035], head: [0, 1.79, -0.03] }, limbs);

function shapeRibs(clay: Clay): void {
  const bone = { blend: 0.012 };
  clay.both(() => {
    for (let rib = 0; rib < 6; rib++) {
      const y = 1.505 - rib * 0.046;
      const wide = 0.118 + Math.sin((rib / 5) * Math.PI * 0.75) * 0.026;
      const points = [
        [0.014, y + 0.03, -0.115],
        [wide * 0.8, y + 0.018, -0.09],
        [wide, y - 0.008, -0.012],
        [wide * 0.78, y - 0.034, 0.066],
        [0.03 + rib * 0.008, y - 0.036 + rib * 0.003, 0.094],
      ] as const;
      for (const [step, from] of points.slice(0, -1).entries())
        clay.limb("chest", from, points[step + 1], 0.0125, 0.0125, 1, undefined, bone);
    }
    clay.limb("chest", [0.02, 1.565, 0.045], clay.at("arm", [-0.02, 0.035, 0.02]), 0.012, 0.014, 1, undefined, bone);
    clay.ball("chest", [0.09, 1.475, -0.105], [0.05, 0.085, 0.02], [0, -0.25, 0.15], { blend: 0.015 });
    clay.ball("pelvis", [0.1, 1.085, 0.05], [0.035, 0.04, 0.03], undefined, { blend: 0.02 });
  });
  for (let knot = 0; knot < 11; knot++) {
    const y = 1.1 + knot * 0.047;
    clay.ball(
      y > 1.33 ? "chest" : "belly",
      [0, y, -0.106 - Math.sin((knot / 10) * Math.PI) * 0.012],
      [0.014, 0.015, 0.022],
      undefined,
      bone,
    );
  }
}

function shapeHead(clay: Clay): void {
  const soft = { blend: 0.02 };
  const fine = { blend: 0.01 };
  const { hollow, mouth, eyes, teeth } = shadePalette;
  clay.limb("neck", [0, 1.58, -0.03], [0, 1.82, -0.03], 0.045, 0.042);
  clay.ball("neck", [0, 1.71, 0.035], [0.066, 0.085, 0.062], [0.25, 0, 0], { blend: 0.03 });
  clay.ball("neck", [0.025, 1.665, 0.06], [0.036, 0.035, 0.034], undefined, soft);
  clay.ball("head", [0, 1.985, -0.05], [0.072, 0.095, 0.105], [-0.3, 0, 0], soft);
  clay.ball("head", [0, 1.88, 0.012], [0.052, 0.1, 0.05], undefined, { blend: 0.03 });
  clay.both(() => {
    clay.limb("head", [0.046, 1.85, -0.01], [0.016, 1.745, 0.07], 0.016, 0.017, 1, undefined, soft);
    clay.limb("head", [0.01, 1.965, 0.05], [0.05, 1.955, 0.026], 0.012, 0.011, 1, undefined, fine);
    clay.hollow("head", [0.03, 1.932, 0.06], [0.022, 0.024, 0.024]);
    clay.hollow("head", [0.05, 1.84, 0.04], [0.014, 0.034, 0.022], 0.02);
    clay.stain([0.03, 1.932, 0.05], [0.036, 0.036, 0.045], hollow);
    clay.piece("head", new SphereGeometry(0.012, 6, 5).translate(0.03, 1.932, 0.036), eyes);
    clay.limb("neck", [0.045, 1.84, -0.03], [0.02, 1.62, 0.01], 0.011, 0.012, 1, undefined, fine);
  });
  clay.hollow("head", [0, 1.815, 0.068], [0.031, 0.044, 0.04], 0.008);
  clay.stain([0, 1.815, 0.055], [0.04, 0.055, 0.055], mouth);
  for (const [y, size] of [
    [1.852, 1],
    [1.773, -1],
  ] as const)
    for (let tooth = -2; tooth <= 2; tooth++) {
      const shape = new SphereGeometry(1, 4, 2).scale(0.004, 0.016, 0.004);
      clay.piece("head", shape.translate(tooth * 0.0105, y - size * 0.003, 0.064 - tooth * tooth * 0.003), teeth);
    }
  clay.care([0, 1.87, 0.02], 0.14, 2.2);
}

function shape(): Clay {
  const clay = new Clay(joints);
  clay.paint = shadePalette.skin;
  const build = { trunk: 0.8, arms: 0.78, legs: 0.85 };
  shapeLegs(clay, build);
  clay.both(() => {
    clay.limb("foot", clay.at("foot", [0, -0.04, -0.03]), clay.at("ball", [0, 0.005, 0]), 0.036, 0.036, 0.7, [0, 1, 0]);
    for (let toe = -1; toe <= 1; toe++)
      clay.limb(
        "foot",
        clay.at("ball", [toe * 0.022, 0, 0]),
        clay.at("ball", [toe * 0.034, -0.012, 0.085]),
        0.017,
        0.011,
        1,
        undefined,
        { blend: 0.01 },
      );
  });
  clay.ball("pelvis", [0, 1.0, -0.01], [0.135, 0.1, 0.095]);
  clay.limb("belly", [0, 1.08, -0.03], [0, 1.25, -0.035], 0.088, 0.09, 0.8);
  clay.ball("chest", [0, 1.41, -0.015], [0.132, 0.175, 0.1]);
  clay.both(() => clay.limb("chest", [0.02, 1.55, -0.035], clay.at("arm"), 0.045, 0.043));
  shapeRibs(clay);
  shapeArms(clay, build);
  shapeHands(clay, 1.35, 0.5);
  shapeHead(clay);
  return clay;
}

const stand: BodyPose = {
  hips: { at: [0, -0.03, 0.0], turn: [0.1, 0, 0] },
  belly: [0.04, 0, 0],
  chest: [0.08, 0, 0],
  neck: [-0.12, 0, 0],
  head: [-0.28, 0, 0],
  arms: {
    L: { upper: [0.72, -0.66, 0.1], fore: [0.12, 0.12, 1], hand: [0, -0.75, 0.65], roll: 0.9 },
    R: { upper: [0.75, -0.6, 0.05], fore: [0.12, 0.0, 1], hand: [0, -0.85, 0.5], roll: 0.9 },
  },
  feet: standingFeet(0.16),
};

const windup: BodyPose = {
  ...stand,
  hips: { at: [0, -0.05, -0.02], turn: [-0.05, 0, 0] },
  belly: [-0.18, 0, 0],
  chest: [-0.25, 0, 0],
  neck: [-0.12, 0, 0],
  head: [-0.2, 0, 0],
  arms: bothArms({ upper: [0.85, 0.35, -0.5], fore: [0.5, 0.75, -0.3], hand: [0.2, 0.6, 0.2], roll: 0.4 }),
};

export const mutant: Figure = {
  clay: shape,
  frames: framesOf(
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
      heel: 0.9,
      lift: 1.15,
    },
    windup,
  ),
  fine: {
    x: [
      [-0.85, -0.6],
      [-0.15, 0.15],
      [0.6, 0.85],
    ],
    y: [
      [0.9, 1.1],
      [1.2, 2.2],
    ],
    z: [[-0.16, 0.2]],
  },
  vertices: 3500,
  colour: [0.58, 0.6, 0.5],
};
