import { Group } from "three";
import { notBuilt } from "../../core/not-built";
import type { WeaponKind } from "../../core/tables";

export function fieldWeaponModel(kind: WeaponKind): Group {
  return notBuilt("fieldWeaponModel", new Group());
}
