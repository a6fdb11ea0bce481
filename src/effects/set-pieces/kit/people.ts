import type { Point } from "../../../core/geometry";
import { type CharacterRig, createCharacterRig } from "../../../models/people/character-rig";
import { mergeRigMeshes } from "../../../models/people/rig-merging";
import { duck, soleHeight } from "../../../models/people/walk-pose";

/** Somebody of the street. What he wears or carries is put on before his meshes are merged. */
export function createCivilian(name: string, dress?: (rig: CharacterRig) => void): CharacterRig {
  const rig = createCharacterRig("civilian");
  dress?.(rig);
  mergeRigMeshes(rig);
  rig.root.name = name;
  return rig;
}

/** Puts a posed person on the street. In cover he ducks so many metres. */
export function standOnStreet(rig: CharacterRig, { x, z }: Point, cover = 0): void {
  rig.root.position.set(x, -soleHeight - cover, z);
  if (cover > 0) duck(rig, cover);
}

/** Looks up and waves, for a weight from 0 to 1. */
export function greet({ head, arms, forearms }: CharacterRig, weight: number): void {
  head.rotation.x = -0.14 * weight;
  arms[1].rotation.z = 0.17 + 0.95 * weight;
  forearms[1].rotation.z = 0.8 * weight;
}

/** Hangs the upper arms down, or swings them against each other, and bends the elbows. */
export function swingArms({ arms, forearms }: CharacterRig, swing: number, phase: number, bend: number): void {
  arms.forEach((arm, index) => {
    arm.rotation.x = swing * Math.sin(phase + Math.PI * index);
    forearms[index].rotation.x = bend;
  });
}
