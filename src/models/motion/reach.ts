import { type Object3D, Quaternion, Vector3 } from "three";

const reachConfig = { leastFold: 0.0001, leastBend: 0.001, noDirection: 1e-6, noHint: 0.0001 } as const; // m, m, m², m²

/** Where a chain of two bones bends, and where it ends. */
export interface Reach {
  joint: Vector3;
  end: Vector3;
}

const down = new Vector3(0, -1, 0);
const along = new Vector3();
const across = new Vector3();
const turn = new Quaternion();
const limbReach: Reach = { joint: new Vector3(), end: new Vector3() };

/** Bends towards the hint. The chain never folds flat, and never stretches beyond `limit`, which is short of straight. */
export function solveTwoBone(
  root: Vector3,
  target: Vector3,
  hint: Vector3,
  upper: number,
  lower: number,
  result: Reach = { joint: new Vector3(), end: new Vector3() },
  limit = upper + lower - reachConfig.leastBend,
): Reach {
  const { leastFold, noDirection, noHint } = reachConfig;
  along.subVectors(target, root);
  const distance = Math.min(limit, Math.max(along.length(), Math.abs(upper - lower) + leastFold));
  if (along.lengthSq() < noDirection) along.copy(down);
  along.normalize();
  across.copy(hint).addScaledVector(along, -hint.dot(along));
  if (across.lengthSq() < noHint) across.set(1, 0, 0).addScaledVector(along, -along.x);
  if (across.lengthSq() < noHint) across.set(0, 0, 1);
  const toJoint = (upper ** 2 - lower ** 2 + distance ** 2) / (2 * distance);
  across.setLength(Math.sqrt(Math.max(0, upper ** 2 - toJoint ** 2)));
  result.joint.copy(root).addScaledVector(along, toJoint).add(across);
  result.end.copy(root).addScaledVector(along, distance);
  return result;
}

/** Turns a limb and its child, which both hang along -y at rest. Target and hint are in the upper limb's parent's space. */
export function solveLimb(
  upperLimb: Object3D,
  lowerLimb: Object3D,
  target: Vector3,
  hint: Vector3,
  upper: number,
  lower: number,
  limit?: number,
): void {
  const { joint, end } = solveTwoBone(upperLimb.position, target, hint, upper, lower, limbReach, limit);
  upperLimb.quaternion.setFromUnitVectors(down, along.subVectors(joint, upperLimb.position).normalize());
  turn.setFromUnitVectors(down, along.subVectors(end, joint).normalize());
  lowerLimb.quaternion.copy(upperLimb.quaternion).invert().multiply(turn);
}
