import { Vector3 } from "three";
import { sides } from "../../drawing/measures";
import { solveLimb } from "../motion/reach";
import { type CharacterRig, limbLengths, rigRest } from "./character-rig";

/** Where both hands hold a long gun, in the root's space: the support hand, then the trigger hand. */
const gripPoints = [
  [0.02, 1.35, 0.73],
  [0.18, 1.35, 0.34],
] as const;

/** So far above the root are the soles of somebody who stands. */
export const soleHeight = 0.07; // m
const ducking = { toeAhead: 0.21, backThigh: 0.72 } as const; // m from the ankle, rad

const target = new Vector3();
const hint = new Vector3();

/**
 * A walk, or an idle stance. The phase is the gait's angle; a positive turn about x swings a limb back.
 * An armed person strides out and, unless the arms are free, holds a long gun with both hands.
 */
export function poseCharacterRig(
  rig: CharacterRig,
  phase: number,
  walking: boolean,
  armed = false,
  armsFree = false,
): void {
  const { torso, head, arms, forearms, legs, calves } = rig;
  const swing = walking ? Math.sin(phase) : 0;
  const bob = walking ? 0.028 * Math.abs(swing) : 0.005 * Math.sin(0.4 * phase);
  torso.position.y = rigRest.waist + bob;
  head.position.y = rigRest.head[1] + bob;
  torso.rotation.y = 0.045 * swing;
  head.rotation.z = armed ? 0 : 0.04 * Math.sin(0.5 * phase);
  sides.forEach((side, index) => {
    const lead = swing * side;
    legs[index].rotation.x = (armed ? 0.57 : 0.35) * lead;
    calves[index].rotation.x = Math.max(0, -lead) * (armed ? 0.82 : 0.55) + 0.04;
    arms[index].position.y = rigRest.shoulder[1] + bob;
    if (armed && !armsFree) {
      const [x, y, z] = gripPoints[index];
      target.set(x, y + bob, z);
      solveLimb(
        arms[index],
        forearms[index],
        target,
        hint.set(side, -0.7, 0),
        limbLengths.upperArm,
        limbLengths.forearm,
      );
      return;
    }
    arms[index].rotation.set(-0.45 - 0.32 * lead, 0, (armed ? 0.11 : 0.17) * side);
    forearms[index].rotation.set(-0.18 - 0.2 * Math.max(0, lead), 0, 0);
  });
  rig.root.updateMatrixWorld(true);
}

/** Bends the legs of a posed person whose root has sunk so far: one foot stays flat, the other goes back on its toes. */
export function duck({ legs, calves }: CharacterRig, depth: number): void {
  const { thigh, shin } = limbLengths;
  const { toeAhead, backThigh } = ducking;
  const front = Math.acos(1 - depth / thigh);
  legs[0].rotation.x = -front;
  calves[0].rotation.x = front;
  const kneeHeight = thigh + shin - depth - thigh * Math.cos(backThigh);
  const back = Math.atan2(toeAhead, shin) + Math.acos(kneeHeight / Math.hypot(toeAhead, shin));
  legs[1].rotation.x = -backThigh;
  calves[1].rotation.x = backThigh + back;
}
