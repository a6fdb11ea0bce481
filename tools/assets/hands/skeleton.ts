// A right hand's bones. Modelled flat: the wrist is up, the fingers hang down, the palm faces +z. Lengths are metres.
import { Quaternion, Vector3 } from "three";
import type { BoneMove, Triple } from "../crowd/skeleton";

export interface Bone {
  parent: number;
  from: Vector3;
  to: Vector3;
  radii: readonly [number, number];
  back: Vector3; // where the nail or the knuckle looks
}

interface Digit {
  root: Triple;
  radii: readonly [number, number, number, number];
  /** Each bone's way. */
  bones: readonly [Triple, Triple, Triple];
  back: Triple;
}

const finger = (x: number, y: number, fan: number, lengths: Triple, girth: number): Digit => {
  const way = (length: number): Triple => [Math.sin(fan) * length, -Math.cos(fan) * length, 0];
  return {
    root: [x, y, -0.002],
    radii: [0.0112 * girth, 0.0104 * girth, 0.0094 * girth, 0.0078 * girth],
    bones: [way(lengths[0]), way(lengths[1]), way(lengths[2])],
    back: [0, 0, -1],
  };
};

/** From the index finger to the little one, then the thumb. */
export const digits: readonly Digit[] = [
  finger(-0.0315, -0.014, -0.1, [0.043, 0.026, 0.019], 1),
  finger(-0.0095, -0.019, -0.025, [0.048, 0.03, 0.02], 1.02),
  finger(0.0118, -0.015, 0.05, [0.044, 0.028, 0.02], 0.97),
  finger(0.0312, -0.004, 0.14, [0.034, 0.02, 0.018], 0.86),
  {
    root: [-0.02, 0.052, 0.008],
    radii: [0.0145, 0.0125, 0.0112, 0.0092],
    bones: [
      [-0.028, -0.031, 0.014],
      [-0.014, -0.029, 0.008],
      [-0.006, -0.024, 0.004],
    ],
    back: [-0.75, 0.1, -0.6],
  },
];
export const thumb = 4;
export const boneOf = (digit: number, joint: number) => 1 + 3 * digit + joint;

const palm: Bone = {
  parent: -1,
  from: new Vector3(0, 0.075, 0),
  to: new Vector3(0, -0.005, 0),
  radii: [0.02, 0.02],
  back: new Vector3(0, 0, -1),
};

export const bones: readonly Bone[] = [
  palm,
  ...digits.flatMap(({ root, radii, bones: ways, back }, digit) => {
    const from = new Vector3(...root);
    return ways.map((way, joint): Bone => {
      const start = from.clone();
      from.add(new Vector3(...way));
      const along = new Vector3(...way).normalize();
      const outwards = new Vector3(...back).projectOnPlane(along).normalize();
      return {
        parent: joint === 0 ? 0 : boneOf(digit, joint - 1),
        from: start,
        to: from.clone(),
        radii: [radii[joint], radii[joint + 1]],
        back: outwards,
      };
    });
  }),
];

/** How far each finger's joints are bent, in radians, and spread to the thumb's side; then the thumb's three ways. */
export interface HandPose {
  fingers: readonly (readonly [knuckle: number, middle: number, end: number, spread?: number])[];
  thumb: readonly [Triple, Triple, Triple];
}

const turnFor = ({ from, to, back }: Bone, angle: number) => {
  const along = to.clone().sub(from).normalize();
  return new Quaternion().setFromAxisAngle(back.clone().cross(along).normalize(), angle);
};

export function poseHand({ fingers, thumb: thumbWays }: HandPose): BoneMove[] {
  const moves: BoneMove[] = [{ turn: new Quaternion(), shift: new Vector3() }];
  for (const [index, bone] of bones.entries()) {
    if (index === 0) continue;
    const parent = moves[bone.parent];
    const digit = Math.floor((index - 1) / 3);
    const joint = (index - 1) % 3;
    const turn = parent.turn.clone();
    if (digit === thumb) {
      const now = bone.to.clone().sub(bone.from).applyQuaternion(turn).normalize();
      const wish = new Vector3(...thumbWays[joint]).normalize();
      turn.premultiply(new Quaternion().setFromUnitVectors(now, wish));
    } else {
      const [knuckle, middle, end, spread = 0] = fingers[digit];
      turn.multiply(turnFor(bone, [knuckle, middle, end][joint]));
      if (joint === 0) turn.premultiply(new Quaternion().setFromAxisAngle(bone.back, spread));
    }
    const at = bone.from.clone().applyQuaternion(parent.turn).add(parent.shift);
    moves.push({ turn, shift: at.sub(bone.from.clone().applyQuaternion(turn)) });
  }
  return moves;
}
