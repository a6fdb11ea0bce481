import { notBuilt } from "../../core/not-built";
import type { CharacterRig } from "./character-rig";

/** Replaces the body with Rovan's field kit; merge it afterwards. The field mode is cut more coarsely, for the street. */
export function dressHero(rig: CharacterRig, fieldMode = false): void {
  notBuilt("dressHero");
}
