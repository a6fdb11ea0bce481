import { Vector3 } from "three";
import { sides } from "../../drawing/measures";
import { solveLimb } from "../motion/reach";
import { type CharacterRig, limbLengths, rigRest } from "./character-rig";

/** Where both hands hold a long gun, in the root's space: the support hand, then the trigger hand. */
const gripPoints = [
  [0.02, 1.35, 0.73],
  [0.18, 1.35, 0.34],
] as const;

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
