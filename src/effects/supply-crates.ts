import { Group, type Object3D } from "three";
import { notBuilt } from "../core/not-built";
import type { PickupKind } from "../core/tables";

export function supplyCrateModel(kind: PickupKind, color: string): Object3D {
  return notBuilt("supplyCrateModel", new Group());
}
