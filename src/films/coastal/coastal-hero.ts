/*
 * Builds the hero's rig and poses it for a given second of the film. Each call lays down the
 * general pose, then overwrites head and arms, and last pulls a hand towards a target by a share
 * that changes with time. The vectors and quaternions at module level are scratch space, filled
 * anew before each reach.
 */
import { MathUtils, type Object3D, Quaternion, Vector3 } from "three";
import { sides } from "../../drawing/measures";
import { solveLimb } from "../../models/motion/reach";
import { type CharacterRig, createCharacterRig, limbLengths } from "../../models/people/character-rig";
import { mergeHeroCostume } from "../../models/people/costume-merging";
import { dressHero } from "../../models/people/hero-costume";
import { poseHero } from "../../models/people/hero-pose";

const { smoothstep } = MathUtils;
const stride = { walking: 0.38, boarding: 0.28 } as const; // share of the full gait
const restingForearm = -0.14; // rad

const target = new Vector3();
const hint = new Vector3();
const restingArm = new Quaternion();
const restingElbow = new Quaternion();

export function buildCoastalHero(): CharacterRig {
  const rig = createCharacterRig("survivor");
  dressHero(rig);
  mergeHeroCostume(rig);
  return rig;
}

/** Brings a hand so far from where it hangs to the target. */
function reachOut(arm: Object3D, forearm: Object3D, side: number, share: number): void {
  // The solver turns both joints, so the hanging pose must be kept before it runs.
  restingArm.copy(arm.quaternion);
  restingElbow.copy(forearm.quaternion);
  hint.set(side, -0.35, -0.3);
  solveLimb(arm, forearm, target, hint, limbLengths.upperArm, limbLengths.forearm);
  // Blends back towards the hanging pose: a share of 0.25 undoes three quarters of the reach, and
  // 1 undoes nothing.
  arm.quaternion.slerp(restingArm, 1 - share);
  forearm.quaternion.slerp(restingElbow, 1 - share);
}

/** A hand at his radio by the beacon, a walk with free arms, and at last a hand held up to be stacked. */
export function poseCoastalHero(
  rig: CharacterRig,
  seconds: number,
  walking: boolean,
  boarding: boolean,
  speaking: boolean,
): void {
  const { root, head, arms, forearms } = rig;
  const gait = (walking && stride.walking) || (boarding && stride.boarding) || 0;
  poseHero(rig, seconds, walking || boarding, true, { stride: gait });

  // Stays 1 until 11.8 s, is 0.5 at 13.05 s and 0 from 14.3 s. The raise climbs from 42 to 45 s
  // and is gone at 54 s.
  const hold = 1 - smoothstep(seconds, 11.8, 14.3);
  const raise = smoothstep(seconds, 42, 45) * (1 - smoothstep(seconds, 50, 54));
  const breath = 0.005 * Math.sin(1.65 * seconds);
  const nod = speaking ? 0.018 * Math.sin(3.2 * seconds) : breath;
  head.rotation.set(nod, 0.28 * raise - 0.16 * hold, 0.012 * Math.sin(0.6 * seconds));
  sides.forEach((side, index) => {
    // The index puts the arms half a cycle apart, so they swing against each other.
    const swing = walking ? 0.12 * Math.sin(4.6 * seconds + index * Math.PI) : 0;
    arms[index].rotation.set(-0.055 + swing, 0, 0.08 * side);
    forearms[index].rotation.set(restingForearm - Math.max(0, swing), 0, 0);
  });
  if (hold > 0) {
    target.set(-0.19, 1.65 + breath, 0.18);
    reachOut(arms[0], forearms[0], -1, hold);
  }
  if (raise > 0) {
    target.set(0.36, 1.87 + 0.025 * Math.sin(3.5 * seconds), 0.25);
    reachOut(arms[1], forearms[1], 1, raise);
  }
  root.updateMatrixWorld(true);
}
