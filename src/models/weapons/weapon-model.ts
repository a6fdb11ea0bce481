import { Group } from "three";
import type { WeaponKind } from "../../core/tables";
import { modelCache } from "../merging";
import { assemble } from "../pieces";
import { machinegun, rifle, shotgun } from "./firearms";
import { flamethrower, plasma, rocket, transitioner } from "./heavy-guns";
import { axe, chainsaw, mace, sword } from "./melee";
import { saber } from "./saber";
import type { WeaponDesign } from "./weapon-pieces";

// biome-ignore format: a list
const weaponDesigns: Readonly<Record<WeaponKind, () => WeaponDesign>> = {
  rifle, shotgun, machinegun, plasma, saber, rocket, axe, sword, mace, chainsaw, flamethrower, transitioner,
};

function buildWeapon(kind: WeaponKind): Group {
  const { fixed, named = [] } = weaponDesigns[kind]();
  const body = assemble(new Group(), fixed);
  const model = new Group().add(...named, ...body.children);
  model.name = `field-weapon-${kind}`;
  model.userData.equipmentGraphicsVersion = 3;
  return model;
}

/** A model whose nodes are the caller's own; its geometry and materials are shared and never freed. */
export const fieldWeaponModel = modelCache(buildWeapon);
