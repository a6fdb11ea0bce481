import { Group } from "three";
import type { WeaponKind } from "../../core/tables";
import { mergeMeshesByMaterial, sharedClone } from "../merging";
import { machinegun, rifle, shotgun } from "./firearms";
import { flamethrower, plasma, rocket, transitioner } from "./heavy-guns";
import { axe, chainsaw, mace, sword } from "./melee";
import { meshesIn, type WeaponDesign } from "./pieces";
import { saber } from "./saber";

// biome-ignore format: a list
const weaponDesigns: Readonly<Record<WeaponKind, () => WeaponDesign>> = {
  rifle, shotgun, machinegun, plasma, saber, rocket, axe, sword, mace, chainsaw, flamethrower, transitioner,
};

const weaponModelCache = new Map<WeaponKind, Group>();

function buildWeapon(kind: WeaponKind): Group {
  const { fixed, named = [] } = weaponDesigns[kind]();
  const body = new Group().add(...meshesIn(fixed));
  mergeMeshesByMaterial(body);
  const model = new Group().add(...named, ...body.children);
  model.name = `field-weapon-${kind}`;
  model.userData.equipmentGraphicsVersion = 3;
  weaponModelCache.set(kind, model);
  return model;
}

/** A model whose nodes are the caller's own; its geometry and materials are shared and never freed. */
export function fieldWeaponModel(kind: WeaponKind): Group {
  return sharedClone(weaponModelCache.get(kind) ?? buildWeapon(kind));
}
