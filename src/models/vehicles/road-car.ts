import { Group } from "three";
import { notBuilt } from "../../core/not-built";

export type RoadCarKind = "mustang" | "darkhorse" | "bullitt" | "r8";

/** A clone of the kind's cached model, not yet finished. */
export function roadCarModel(kind: RoadCarKind): Group {
  return notBuilt("roadCarModel", new Group());
}
