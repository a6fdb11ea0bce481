import { type Object3D, Quaternion, Vector3 } from "three";
import { sides } from "../../../drawing/measures";
import { solveLimb } from "../../motion/reach";
import { type CharacterRig, createCharacterRig, limbLengths, rigRest } from "../../people/character-rig";
import { wearFieldKit } from "../../people/field-kit";
import { riderLikenessHead } from "../../people/portraits";

export const riderName = "Rovan-motorcycle-rider";
/** On the +x side, in the motorcycle's space with the bars straight. */
export const gripPoint = [0.38, 1.38, 0.38] as const;

// Lengths are metres, in the rider's space and on his +x side.
const riderConfig = {
  seat: new Vector3(0, 0.05, -0.3), // in the motorcycle's space, as is the ankle
  lean: 0.32, // rad from the waist
  nod: 0.06, // rad
  elbowHint: [0.7, -0.4, -0.6],
  leg: { calf: 0.43, hint: [0.55, 0.04, 1], ankle: [0.36, 0.51, 0.14] },
} as const;

const forward = new Vector3(1, 0, 0);
const waist = new Vector3(0, rigRest.waist, 0);
const lean = new Quaternion().setFromAxisAngle(forward, riderConfig.lean);
const target = new Vector3();
const hint = new Vector3();
const reach = new Vector3();
const intoRider = new Quaternion();

function onSide(point: Vector3, side: number, [x, y, z]: readonly number[]): Vector3 {
  return point.set(side * x, y, z);
}

/** Moves a point of the upright body to where the lean takes it. */
function leaned(point: Vector3): Vector3 {
  return point.sub(waist).applyQuaternion(lean).add(waist);
}

/** At full lock the far grip is beyond an arm's length, and the shoulder follows it. */
function reachGrip(forearm: Object3D, side: number, grip: Vector3): void {
  const upperArm = forearm.parent;
  if (!upperArm) return;
  reach.subVectors(grip, leaned(onSide(upperArm.position, side, rigRest.shoulder)));
  upperArm.position.add(reach.setLength(Math.max(0, reach.length() - limbLengths.upperArm - limbLengths.forearm)));
  onSide(hint, side, riderConfig.elbowHint);
  solveLimb(upperArm, forearm, grip, hint, limbLengths.upperArm, limbLengths.forearm);
}

/** Puts a hand on its grip, wherever the bars have turned it. */
export function holdGrip(rider: Object3D, steering: Object3D, forearm: Object3D, side: number): void {
  onSide(target, side, gripPoint).sub(steering.position).applyQuaternion(steering.quaternion).add(steering.position);
  target.sub(rider.position).applyQuaternion(intoRider.copy(rider.quaternion).invert());
  reachGrip(forearm, side, target);
}

/** Leans him over the tank, with his hands on the grips and his feet on the pegs. */
function takeSeat({ torso, head, forearms, legs, calves }: CharacterRig): void {
  const { seat, nod, leg } = riderConfig;
  torso.quaternion.copy(lean);
  leaned(head.position);
  head.rotation.x = nod;
  sides.forEach((side, index) => {
    reachGrip(forearms[index], side, onSide(target, side, gripPoint).sub(seat));
    onSide(target, side, leg.ankle).sub(seat);
    onSide(hint, side, leg.hint);
    solveLimb(legs[index], calves[index], target, hint, limbLengths.thigh, leg.calf);
  });
}

/** The hero in the saddle, hidden until somebody rides. */
export function buildRider(): Object3D {
  const rig = createCharacterRig("survivor");
  wearFieldKit(rig);
  rig.head.clear();
  rig.head.add(riderLikenessHead());
  rig.forearms.forEach((forearm, index) => {
    forearm.name = `rider-grip-chain-${index}`;
  });
  takeSeat(rig);
  rig.root.name = riderName;
  rig.root.position.copy(riderConfig.seat);
  rig.root.visible = false;
  return rig.root;
}
