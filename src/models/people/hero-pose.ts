/*
 * Poses a hero's rig for one moment, working up from the feet. poseHero takes a base pose from
 * poseCharacterRig, lets standOnFeet place the legs and settle the hip height, then sets and turns
 * the torso from that height. carryOnTrunk next puts the head and shoulders on the turned torso,
 * and reachWeaponGrip bends the arms from those shoulders, so the order matters. The vectors,
 * quaternion and foot steps at module level are scratch space shared by all calls, and each result
 * must be used before the next one overwrites it.
 */
import { Quaternion, Vector3 } from "three";
import { clampNumber } from "../../core/geometry";
import { type WeaponKind, weaponTable } from "../../core/tables";
import { sides, type Triple } from "../../drawing/measures";
import type { MotionSampler } from "../motion/motion-sampler";
import { type Reach, solveLimb, solveTwoBone } from "../motion/reach";
import { type CharacterRig, limbLengths, rigRest } from "./character-rig";
import { type FootStep, footCycle } from "./gait";
import { poseCharacterRig } from "./walk-pose";

export type HeroMotion = Readonly<Pick<MotionSampler, "speed" | "phase" | "forward" | "sideways" | "turnRate">>;

/** What a blow adds to the pose. */
export interface MeleePose {
  swing: number; // 0 to 1
  twist: number; // rad, signed by the side
  reach: number; // m that the blade is thrust forward
}

interface HeroPose {
  motion?: HeroMotion; // else the time drives the gait
  stride?: number; // 0 to 1, else as the speed has it
  /**
   * At 1 it would draw the gun grips back by 0.55 m; it is not clamped here.
   */
  recoil?: number;
  reducedMotion?: boolean;
  weapon?: WeaponKind;
  lookYaw?: number; // rad
  meleePose?: MeleePose;
}

const gaitConfig = { fullSpeed: 4.5, phaseScale: 1.55, idleRate: 7, stride: 0.68 } as const; // m/s, none, 1/s, m
const legConfig = { limit: 0.931, hipHeight: 0.93, soleHeight: 0.008 } as const; // m
const trunkConfig = { standingHips: 0.99, headAbove: 0.64, shouldersAbove: 0.53 } as const; // m
const lookConfig = { yaw: 0.36, turnRate: 6, lean: 0.045 } as const; // rad, rad/s, rad
const usualMotion = { speed: 4, phase: 0, forward: 1, sideways: 0, turnRate: 0 } as const;
/** From the elbow to the palm's anchor, which lies a little before the forearm's own axis. */
const palm = new Vector3(...rigRest.palm);
/**
 * The lower bone is measured to the palm and not along the forearm alone, so the solved end point
 * is where the palm goes.
 */
const armConfig = { lower: palm.length(), limit: 0.658 } as const; // m
const palmDirection = palm.clone().normalize();

/** Where each hand holds a weapon, in the root's space: the support hand, then the trigger hand. */
const gunGrips: readonly Triple[] = [
  [0.075, 1.43, 0.45],
  [0.14, 1.34, 0.13],
];
const bladeGrips: readonly Triple[] = [
  [-0.1, 1.36, 0.46],
  [0.16, 1.29, 0.26],
];
const bladeTwists = [0.25, 0.45] as const; // m for each radian
/** How far ahead the support hand holds a longer gun, in metres. */
const supportDepths: Readonly<Partial<Record<WeaponKind, number>>> = {
  rocket: 0.47,
  machinegun: 0.49,
  flamethrower: 0.49,
};

const down = new Vector3(0, -1, 0);
const target = new Vector3();
const hint = new Vector3();
const bone = new Vector3();
const turn = new Quaternion();
const armReach: Reach = { joint: new Vector3(), end: new Vector3() };
const steps: readonly [FootStep, FootStep] = [
  { travel: 0, lift: 0 },
  { travel: 0, lift: 0 },
];

function gripTarget(index: number, recoil: number, weapon: WeaponKind, pose?: MeleePose): Vector3 {
  if (!pose || !weaponTable[weapon].melee) {
    const [x, y, z] = gunGrips[index];
    // Only the support hand takes a depth from the table: a rocket moves it from 0.45 to 0.47,
    // while the trigger hand keeps 0.13.
    return target.set(x, y, ((index === 0 && supportDepths[weapon]) || z) - 0.55 * recoil);
  }
  const [x, y, z] = bladeGrips[index];
  const dip = weapon === "sword" || weapon === "saber" ? 0.025 : 0.07;
  // A twist of 0.2 moves the support hand 0.05 m and the trigger hand 0.09 m along x.
  return target.set(x + pose.twist * bladeTwists[index], y - pose.swing * dip, z + pose.reach);
}

/** Brings both hands to the held weapon. A shoulder slides forward when the grip is beyond an arm's length. */
export function reachWeaponGrip(
  { arms, forearms }: CharacterRig,
  drop: number,
  recoil: number,
  weapon: WeaponKind,
  meleePose?: MeleePose,
): void {
  sides.forEach((side, index) => {
    const [arm, forearm] = [arms[index], forearms[index]];
    const { position: shoulder, quaternion: armTurn } = arm;
    gripTarget(index, recoil, weapon, meleePose).y += drop;
    const across = (target.x - shoulder.x) ** 2 + (target.y - shoulder.y) ** 2;
    // The shoulder only ever moves forward. With a squared offset of 0.09 across, the arm still
    // covers about 0.586 m ahead, so a grip at z 0.7 pulls the shoulder up to 0.114. Beyond reach
    // sideways, it comes level with the grip.
    shoulder.z = Math.max(shoulder.z, target.z - Math.sqrt(Math.max(0, armConfig.limit ** 2 - across)));
    hint.set(side, -0.7, -0.25);
    solveTwoBone(shoulder, target, hint, limbLengths.upperArm, armConfig.lower, armReach, armConfig.limit);
    armTurn.setFromUnitVectors(down, bone.subVectors(armReach.joint, shoulder).normalize());
    turn.setFromUnitVectors(palmDirection, bone.subVectors(armReach.end, armReach.joint).normalize());
    // `turn` is in the root's space but the forearm hangs on the arm, so the arm's turn is taken
    // out first; otherwise it would count twice.
    forearm.quaternion.copy(armTurn).invert().multiply(turn);
  });
}

/** The hips come down until both feet reach their steps; answers how high they are then. */
function standOnFeet(
  { legs, calves }: CharacterRig,
  gait: number,
  pace: number,
  { forward, sideways }: HeroMotion,
  wantedHips: number,
  sway: number,
  ahead: number,
): number {
  // Standing still gives a length of 0, and dividing by 1 instead keeps NaN out of the feet.
  const way = Math.hypot(forward, sideways) || 1;
  let hips = wantedHips;
  steps.forEach((step, index) => {
    const { travel, lift } = footCycle(gait + index * Math.PI, gaitConfig.stride * pace, step);
    const apart = ((travel * sideways) / way - sway) ** 2 + ((travel * forward) / way - ahead) ** 2;
    // With the foot under its hip the leg allows 0.939, so the wanted 0.93 stands. A squared
    // offset of 0.09 allows only about 0.889. Both feet are measured before either leg is solved,
    // since the lower answer holds for both.
    hips = Math.min(hips, legConfig.soleHeight + lift + Math.sqrt(Math.max(0, legConfig.limit ** 2 - apart)));
  });
  sides.forEach((side, index) => {
    const { travel, lift } = steps[index];
    const hipX = side * rigRest.hip[0];
    legs[index].position.set(hipX + sway, hips, ahead);
    target.set(hipX + (travel * sideways) / way, legConfig.soleHeight + lift, (travel * forward) / way);
    hint.set(0.12 * side, 0, 1);
    solveLimb(legs[index], calves[index], target, hint, limbLengths.thigh, limbLengths.shin, legConfig.limit);
  });
  return hips;
}

/** Head and shoulders go with the trunk, once it is turned. */
export function carryOnTrunk({ torso, head, arms }: CharacterRig, reducedMotion: boolean): void {
  // Positions are set afresh from the waist, so a shoulder slid forward by reachWeaponGrip does
  // not creep further with each pose.
  const fromWaist = (point: Vector3, x: number, y: number, z: number) => {
    point.set(x, y, z);
    if (!reducedMotion) point.applyQuaternion(torso.quaternion);
    point.add(torso.position);
  };
  fromWaist(head.position, 0, trunkConfig.headAbove, rigRest.head[2]);
  sides.forEach((side, index) => {
    fromWaist(arms[index].position, side * rigRest.shoulder[0], trunkConfig.shouldersAbove, 0);
  });
}

export function poseHero(rig: CharacterRig, time: number, moving: boolean, melee: boolean, pose: HeroPose = {}): void {
  const { motion, stride, recoil = 0, reducedMotion = false, weapon = "rifle", lookYaw = 0, meleePose } = pose;
  const { root, torso, head } = rig;
  const { speed, sideways, turnRate } = motion ?? usualMotion;
  // A given stride wins, even 0. Otherwise a speed of 2.25 gives a pace of 0.5.
  const pace = clampNumber(stride ?? (moving ? speed / gaitConfig.fullSpeed : 0), 0, 1);
  const gait = gaitConfig.phaseScale * (motion?.phase ?? gaitConfig.idleRate * time);
  poseCharacterRig(rig, gait, pace > 0.001, true, melee);

  const lively = reducedMotion ? 0 : 1;
  const step = Math.sin(gait) * pace;
  const breath = Math.sin(1.65 * time) * (1 - pace) * lively;
  const sway = -0.028 * step * lively;
  const ahead = (melee ? 0.028 * (meleePose?.swing ?? 0) : -0.08 * recoil) * lively;
  const bounce = (0.012 * Math.sin(2 * gait) * pace - 0.035 * recoil) * lively;
  const wantedHips = legConfig.hipHeight - 0.025 * pace + bounce;
  const hips = standOnFeet(rig, gait, pace, motion ?? usualMotion, wantedHips, sway, ahead);
  // Measured from the standing height of 0.99: hips at 0.93 give about -0.06, which lowers the
  // waist and the weapon grips together.
  const drop = hips - trunkConfig.standingHips + 0.005 * breath;
  torso.position.set(sway, rigRest.waist + drop, ahead);

  const turning = clampNumber(turnRate, -lookConfig.turnRate, lookConfig.turnRate);
  const yaw = step * (reducedMotion ? 0.045 : 0.075) + 0.018 * turning * pace * lively;
  const lean = clampNumber(0.006 * sideways + 0.006 * turnRate, -lookConfig.lean, lookConfig.lean) * pace;
  torso.rotation.set(0.04 * pace - 0.35 * recoil, yaw + 0.2 * lookYaw * lively, (-0.022 * step - lean) * lively);
  head.rotation.x = 0.012 * breath - 0.13 * recoil;
  head.rotation.y = clampNumber(lookYaw, -lookConfig.yaw, lookConfig.yaw) * lively - 0.45 * yaw;
  // Must come before carryOnTrunk, so that the shoulders follow the twist. The head turns back by
  // 0.45 of it.
  if (melee && meleePose) {
    torso.rotation.y += meleePose.twist;
    torso.rotation.x += 0.055 * meleePose.swing;
    head.rotation.y -= 0.45 * meleePose.twist;
  }
  carryOnTrunk(rig, reducedMotion);
  // This shows only in a melee stance without a meleePose, as reachWeaponGrip sets the arms' turns
  // anew.
  for (const { rotation } of rig.arms) rotation.x -= 0.5 * recoil;
  if (!melee || meleePose) reachWeaponGrip(rig, drop, recoil, weapon, meleePose);
  root.rotation.z = 0;
  root.updateMatrixWorld(true);
}
