/*
 * Passes notBuilt a name and an empty group, and returns its result.
 */
import { Group } from "three";
import { notBuilt } from "../../core/not-built";

export function buildBlessedMotorcycle(): Group {
  return notBuilt("buildBlessedMotorcycle", new Group());
}
