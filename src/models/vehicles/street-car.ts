import type { Group } from "three";
import { notBuilt } from "../../core/not-built";

/** The loaded car, to be cloned; nothing until its load has succeeded. */
export function streetCarModel(): Group | undefined {
  return notBuilt("streetCarModel", undefined);
}

export function loadStreetCar(): Promise<void> {
  return notBuilt("loadStreetCar", Promise.resolve());
}
