import { type CharacterRig, createCharacterRig } from "../../../models/people/character-rig";
import { mergeRigMeshes } from "../../../models/people/rig-merging";

/** Somebody of the street. What he wears or carries is put on before his meshes are merged. */
export function createCivilian(name: string, dress?: (rig: CharacterRig) => void): CharacterRig {
  const rig = createCharacterRig("civilian");
  dress?.(rig);
  mergeRigMeshes(rig);
  rig.root.name = name;
  return rig;
}

/** Hangs the upper arms down, or swings them against each other, and bends the elbows. */
export function swingArms({ arms, forearms }: CharacterRig, swing: number, phase: number, bend: number): void {
  arms.forEach((arm, index) => {
    arm.rotation.x = swing * Math.sin(phase + Math.PI * index);
    forearms[index].rotation.x = bend;
  });
}
