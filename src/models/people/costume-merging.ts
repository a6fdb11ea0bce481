import { notBuilt } from "../../core/not-built";
import type { CharacterRig } from "./character-rig";

/** One mesh for each joint and material: for people seen from close up. */
export function mergeHeroCostume(rig: CharacterRig): void {
  notBuilt("mergeHeroCostume");
}

/** At most four meshes for each joint, whose colours and finish lie in their vertices: for the street. */
export function bakeHeroCostume(rig: CharacterRig): void {
  notBuilt("bakeHeroCostume");
}
