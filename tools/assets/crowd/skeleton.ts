// The bones of a body, and how a pose carries them from the place where the body was modelled.
import { Euler, Quaternion, Vector3 } from "three";
import { solveTwoBone } from "../../../src/models/motion/reach";

export type Triple = readonly [x: number, y: number, z: number];
export const sides = ["L", "R"] as const; // L is +x: the bodies face +z
export type Side = (typeof sides)[number];
type LimbPart = "arm" | "fore" | "hand" | "thigh" | "calf" | "foot";
export type BoneName = "pelvis" | "belly" | "chest" | "neck" | "head" | `${LimbPart}${Side}`;

/** Where each bone begins in the modelled body, and where hands and feet end. */
export type Joints = Readonly<Record<BoneName | `fingers${Side}` | `ball${Side}` | `toes${Side}`, Vector3>>;

const parents: Readonly<Record<BoneName, BoneName | undefined>> = {
  pelvis: undefined,
  belly: "pelvis",
  chest: "belly",
  neck: "chest",
  head: "neck",
  armL: "chest",
  foreL: "armL",
  handL: "foreL",
  armR: "chest",
  foreR: "armR",
  handR: "foreR",
  thighL: "pelvis",
  calfL: "thighL",
  footL: "calfL",
  thighR: "pelvis",
  calfR: "thighR",
  footR: "calfR",
};
export const boneNames = Object.keys(parents) as BoneName[];

export function areJoined(one: BoneName, other: BoneName): boolean {
  return one === other || parents[one] === other || parents[other] === one;
}

type Trunk = Record<"pelvis" | "belly" | "chest" | "neck" | "head", Triple>;
/** For the +x side. The toes end on the ground. */
export type Limbs = Record<LimbPart | "fingers" | "ball" | "toes", Triple>;

export function jointsOf(trunk: Trunk, limbs: Limbs, otherLimbs: Limbs = limbs): Joints {
  const joints: Record<string, Vector3> = {};
  for (const [name, place] of Object.entries(trunk)) joints[name] = new Vector3(...place);
  for (const [name, [x, y, z]] of Object.entries(limbs)) joints[`${name}L`] = new Vector3(x, y, z);
  for (const [name, [x, y, z]] of Object.entries(otherLimbs)) joints[`${name}R`] = new Vector3(-x, y, z);
  return joints as Joints;
}

/** Directions in the chest's own frame, x outwards; `roll` turns the palm (radians). */
export interface ArmPose {
  upper: Triple;
  fore: Triple;
  hand: Triple;
  roll: number;
}

/** The ball of the foot on the ground (x outwards), its height, and the heel's lift and the toes' turn outwards. */
export interface FootPose {
  x: number;
  z: number;
  lift: number;
  heel: number;
  turn: number;
}

/** Turns in radians: forwards, to the body's left (+x) and towards its right shoulder. */
export interface BodyPose {
  hips: { at: Triple; turn: Triple };
  belly: Triple;
  chest: Triple;
  neck: Triple;
  head: Triple;
  arms: Readonly<Record<Side, ArmPose>>;
  feet: Readonly<Record<Side, FootPose>>;
}

/** A bone's rigid move from the modelled body to the pose. */
export interface BoneMove {
  turn: Quaternion;
  shift: Vector3;
}
export type PosedBones = Readonly<Record<BoneName, BoneMove>>;

const legReach = 0.992; // of both bones
const heelLength = 0.08; // m behind the ankle

const turned = ([x, y, z]: Triple) => new Quaternion().setFromEuler(new Euler(x, y, z, "YXZ"));

/** The least turn that brings a bone's modelled direction into a new one, on top of its parent's. */
function aimed(parent: Quaternion, modelled: Vector3, direction: Vector3): Quaternion {
  const now = modelled.clone().applyQuaternion(parent).normalize();
  return new Quaternion().setFromUnitVectors(now, direction.clone().normalize()).multiply(parent);
}

export function poseBones(joints: Joints, pose: BodyPose): PosedBones {
  const bones: Partial<Record<BoneName, BoneMove>> = {};
  const place = (bone: BoneName, turn: Quaternion, at: Vector3) => {
    bones[bone] = { turn, shift: at.clone().sub(joints[bone].clone().applyQuaternion(turn)) };
  };
  const carry = (bone: BoneName, point: Vector3) => {
    const { turn, shift } = bones[bone] as BoneMove;
    return point.clone().applyQuaternion(turn).add(shift);
  };
  const turnOf = (bone: BoneName) => (bones[bone] as BoneMove).turn;

  place("pelvis", turned(pose.hips.turn), joints.pelvis.clone().add(new Vector3(...pose.hips.at)));
  const soles = placeFeet(joints, pose);
  // The hips sink until both feet are within the legs' reach.
  let sink = 0;
  for (const side of sides) {
    const hip = carry("pelvis", joints[`thigh${side}`]);
    const leg = legLength(joints, side) * legReach;
    const { ankle } = soles[side];
    const aside = (ankle.x - hip.x) ** 2 + (ankle.z - hip.z) ** 2;
    sink = Math.max(sink, hip.y - ankle.y - Math.sqrt(Math.max(0.01, leg ** 2 - aside)));
  }
  (bones.pelvis as BoneMove).shift.y -= sink;

  const spine = ["pelvis", "belly", "chest", "neck", "head"] as const;
  for (const [below, bone] of spine.slice(1).entries()) {
    const parent = spine[below];
    place(
      bone,
      turnOf(parent)
        .clone()
        .multiply(turned(pose[bone as "belly"])),
      carry(parent, joints[bone]),
    );
  }

  for (const side of sides) {
    const outwards = side === "L" ? 1 : -1;
    const [arm, fore, hand, fingers] = [`arm${side}`, `fore${side}`, `hand${side}`, `fingers${side}`] as const;
    const { upper, fore: lower, hand: palm, roll } = pose.arms[side];
    const inChest = ([x, y, z]: Triple) => new Vector3(x * outwards, y, z).applyQuaternion(turnOf("chest"));
    const along = (from: keyof Joints, to: keyof Joints) => joints[to].clone().sub(joints[from]);
    place(arm, aimed(turnOf("chest"), along(arm, fore), inChest(upper)), carry("chest", joints[arm]));
    const foreDirection = inChest(lower);
    const foreTurn = aimed(turnOf(arm), along(fore, hand), foreDirection);
    const rolled = new Quaternion().setFromAxisAngle(foreDirection.clone().normalize(), (roll / 2) * outwards);
    place(fore, rolled.clone().multiply(foreTurn), carry(arm, joints[fore]));
    const handTurn = rolled.clone().multiply(turnOf(fore));
    place(hand, aimed(handTurn, along(hand, fingers), inChest(palm)), carry(fore, joints[hand]));

    const [thigh, calf, foot] = [`thigh${side}`, `calf${side}`, `foot${side}`] as const;
    const hip = carry("pelvis", joints[thigh]);
    const { ankle, turn } = soles[side];
    const forwards = new Vector3(outwards * 0.12, 0, 1).applyQuaternion(turn).setY(0.1);
    const { joint, end } = solveTwoBone(
      hip,
      ankle,
      forwards,
      joints[thigh].distanceTo(joints[calf]),
      joints[calf].distanceTo(joints[foot]),
    );
    place(thigh, aimed(turnOf("pelvis"), along(thigh, calf), joint.clone().sub(hip)), hip);
    place(calf, aimed(turnOf(thigh), along(calf, foot), end.clone().sub(joint)), joint);
    place(foot, turn, end);
  }
  return bones as PosedBones;
}

const legLength = (joints: Joints, side: Side) =>
  joints[`thigh${side}`].distanceTo(joints[`calf${side}`]) + joints[`calf${side}`].distanceTo(joints[`foot${side}`]);

/** Each foot stands on its heel, its sole or the tip of its toes, whichever its turn makes the lowest. */
function placeFeet(joints: Joints, { feet }: BodyPose): Record<Side, { ankle: Vector3; turn: Quaternion }> {
  const placed = sides.map((side) => {
    const outwards = side === "L" ? 1 : -1;
    const { x, z, lift, heel, turn: toes } = feet[side];
    const turn = turned([heel, toes * outwards, 0]);
    const foot = joints[`foot${side}`];
    const fromAnkle = (point: Vector3) => point.clone().sub(foot).applyQuaternion(turn);
    const tip = fromAnkle(joints[`toes${side}`]);
    const back = fromAnkle(new Vector3(foot.x, 0, foot.z - heelLength));
    const ball = fromAnkle(joints[`ball${side}`]);
    return { ankle: new Vector3(x * outwards - ball.x, lift - Math.min(tip.y, back.y), z - ball.z), turn };
  });
  return { L: placed[0], R: placed[1] };
}

/** Weights of up to four bones for each vertex. */
export interface SkinWeights {
  bones: Uint8Array; // indices into `boneNames`
  weights: Float32Array;
}
export const bonesPerVertex = 4;

const blended = new Quaternion();
const moved = new Vector3();
const dual = new Quaternion();
const part = new Quaternion();

/** Carries a vertex with its bones, blended as screw motions so that joints keep their girth. */
export function carryVertex(
  vertex: number,
  { bones, weights }: SkinWeights,
  posed: readonly BoneMove[],
  at: Vector3,
): Vector3 {
  blended.set(0, 0, 0, 0);
  dual.set(0, 0, 0, 0);
  const lead = posed[bones[vertex * bonesPerVertex]].turn;
  for (let slot = vertex * bonesPerVertex; slot < (vertex + 1) * bonesPerVertex; slot++) {
    if (weights[slot] === 0) continue;
    const { turn, shift } = posed[bones[slot]];
    const weight = turn.dot(lead) < 0 ? -weights[slot] : weights[slot];
    part.set(shift.x, shift.y, shift.z, 0).multiply(turn);
    add(blended, turn, weight);
    add(dual, part, weight / 2);
  }
  const length = blended.length();
  add(blended, blended, 1 / length - 1);
  add(dual, dual, 1 / length - 1);
  part.copy(blended).conjugate();
  dual.multiply(part);
  moved.set(dual.x, dual.y, dual.z).multiplyScalar(2);
  return at.applyQuaternion(blended).add(moved);
}

/** The turn that `carryVertex` last gave. */
export const lastTurn = blended;

function add(sum: Quaternion, { x, y, z, w }: Quaternion, weight: number): void {
  sum.set(sum.x + x * weight, sum.y + y * weight, sum.z + z * weight, sum.w + w * weight);
}
