import { Group, type Object3D, Quaternion, Vector3 } from "three";
import { addHeroTrunk, limbColors } from "../../scene/hero-figure";
import { addNamedGroup } from "../../scene/kit/parts";
import { sides } from "../../scene/town/pieces";
import { mergeMeshesByMaterial } from "../merging";
import { addPieces } from "../pieces";
import { solveLimb } from "../reach";
import { plate } from "./armor-parts";

export const riderName = "Rovan-motorcycle-rider";
/** On the +x side, in the motorcycle's space with the bars straight. */
export const gripPoint = [0.38, 1.38, 0.38] as const;

// Lengths are metres, in the rider's space and on his +x side.
const riderConfig = {
  seat: new Vector3(0, 0.05, -0.3), // in the motorcycle's space, as is the ankle
  trunk: { pivot: 1.06, lean: 0.32, scale: 0.8, standingHip: 0.76 },
  arm: { shoulder: [0.31, 1.563, 0.167], upper: 0.32, lower: 0.34, hint: [0.7, -0.4, -0.6] },
  leg: { hip: [0.14, 1.01, 0], upper: 0.44, lower: 0.43, hint: [0.55, 0.04, 1], ankle: [0.36, 0.51, 0.14] },
} as const;

const target = new Vector3();
const hint = new Vector3();
const reach = new Vector3();
const intoRider = new Quaternion();

function onSide(point: Vector3, side: number, [x, y, z]: readonly number[]): Vector3 {
  return point.set(side * x, y, z);
}

/** At full lock the far grip is beyond an arm's length, and the shoulder follows it. */
function reachGrip(forearm: Object3D, side: number, grip: Vector3): void {
  const { arm } = riderConfig;
  const upperArm = forearm.parent;
  if (!upperArm) return;
  reach.subVectors(grip, onSide(upperArm.position, side, arm.shoulder));
  upperArm.position.add(reach.setLength(Math.max(0, reach.length() - arm.upper - arm.lower)));
  solveLimb(upperArm, forearm, grip, onSide(hint, side, arm.hint), arm.upper, arm.lower);
}

/** Puts a hand on its grip, wherever the bars have turned it. */
export function holdGrip(rider: Object3D, steering: Object3D, forearm: Object3D, side: number): void {
  onSide(target, side, gripPoint).sub(steering.position).applyQuaternion(steering.quaternion).add(steering.position);
  target.sub(rider.position).applyQuaternion(intoRider.copy(rider.quaternion).invert());
  reachGrip(forearm, side, target);
}

function addTrunk(body: Group): void {
  const { pivot, lean, scale, standingHip } = riderConfig.trunk;
  const standing = new Group();
  addHeroTrunk(standing);
  standing.position.y = -standingHip;
  const trunk = addNamedGroup(body, "trunk", 0, pivot, 0).add(standing);
  trunk.rotation.x = lean;
  trunk.scale.setScalar(scale);
}

function addArm(rider: Group, side: number, index: number): void {
  const { upper, lower } = riderConfig.arm;
  const upperArm = addNamedGroup(rider, "upper-arm", 0, 0, 0);
  const forearm = addNamedGroup(upperArm, `rider-grip-chain-${index}`, 0, -upper, 0);
  addPieces(upperArm, [plate(limbColors.sleeve, [0.18, upper + 0.1, 0.19], [0, -upper / 2, 0])]);
  addPieces(forearm, [
    plate(limbColors.sleeve, [0.16, lower, 0.17], [0, 0.04 - lower / 2, 0]),
    plate(limbColors.glove, [0.17, 0.16, 0.18], [0, -lower, 0]),
  ]);
  reachGrip(forearm, side, onSide(target, side, gripPoint).sub(riderConfig.seat));
}

function addLeg(body: Group, side: number): void {
  const { leg, seat } = riderConfig;
  const thigh = addNamedGroup(body, "thigh", 0, 0, 0);
  const calf = addNamedGroup(thigh, "calf", 0, -leg.upper, 0);
  addPieces(thigh, [plate(limbColors.trouser, [0.23, leg.upper + 0.14, 0.25], [0, -leg.upper / 2, 0])]);
  addPieces(calf, [plate(limbColors.trouser, [0.19, leg.lower, 0.21], [0, -leg.lower / 2, 0])]);
  onSide(thigh.position, side, leg.hip);
  const ankle = onSide(target, side, leg.ankle).sub(seat);
  solveLimb(thigh, calf, ankle, onSide(hint, side, leg.hint), leg.upper, leg.lower);
  addPieces(body, [plate(limbColors.boot, [0.21, 0.19, 0.4], [ankle.x, ankle.y + 0.02, ankle.z + 0.06])]);
}

/** The hero in the saddle, hidden until somebody rides. */
export function buildRider(): Group {
  const rider = new Group();
  const body = addNamedGroup(rider, "body", 0, 0, 0);
  addTrunk(body);
  sides.forEach((side, index) => {
    addLeg(body, side);
    addArm(rider, side, index);
  });
  // The kit's box is shared, and the merge would free it.
  body.traverse((part) => {
    part.userData.sharedAsset = true;
  });
  mergeMeshesByMaterial(body);
  rider.name = riderName;
  rider.position.copy(riderConfig.seat);
  rider.visible = false;
  return rider;
}
