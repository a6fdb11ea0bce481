import { Color, Group, type Object3D } from "three";
import { notBuilt } from "../core/not-built";
import type { PickupKind } from "../core/tables";
import { addBoxPart } from "../scene/kit/parts";

export function supplyCrateModel(kind: PickupKind, color: string): Object3D {
  const crate = new Group();
  addBoxPart(crate, 0, 0.28, 0, 1, 0.56, 0.7, 0x39453f);
  addBoxPart(crate, 0, 0.32, 0, 0.5, 0.58, 0.74, new Color(color).getHex());
  return notBuilt("supplyCrateModel", crate);
}
