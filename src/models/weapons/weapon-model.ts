import { Color, Group } from "three";
import { notBuilt } from "../../core/not-built";
import { type WeaponKind, weaponTable } from "../../core/tables";
import { addBoxPart } from "../../scene/kit/parts";

export function fieldWeaponModel(kind: WeaponKind): Group {
  const { melee, color } = weaponTable[kind];
  const model = new Group();
  addBoxPart(model, 0, 0, 0.2, 0.2, melee ? 0.2 : 0.32, melee ? 0.5 : 1, 0x22292d);
  addBoxPart(model, 0, 0.04, 1.1, melee ? 0.24 : 0.12, 0.12, melee ? 1.4 : 0.8, new Color(color).getHex());
  return notBuilt("fieldWeaponModel", model);
}
