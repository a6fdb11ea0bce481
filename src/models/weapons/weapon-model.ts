import { Group, InstancedMesh, type Mesh, MeshStandardMaterial } from "three";
import type { WeaponKind } from "../../core/tables";
import { mergeMeshesByMaterial, modelCache, plainCopy } from "../../drawing/shapes/merging";
import { isMesh, materialsOf } from "../../drawing/shapes/meshes";
import { assemble } from "../../drawing/shapes/pieces";
import { painted } from "../../drawing/shapes/solids";
import { isPlainSurface } from "../vehicles/finish";
import { machinegun, rifle, shotgun } from "./firearms";
import { flamethrower, plasma, rocket, transitioner } from "./heavy-guns";
import { axe, chainsaw, mace, sword } from "./melee";
import { saber } from "./saber";
import type { WeaponDesign } from "./weapon-pieces";

// biome-ignore format: a list
const weaponDesigns: Readonly<Record<WeaponKind, () => WeaponDesign>> = {
  rifle, shotgun, machinegun, plasma, saber, rocket, axe, sword, mace, chainsaw, flamethrower, transitioner,
};

const stillMaterial = new MeshStandardMaterial({ vertexColors: true, metalness: 0.55, roughness: 0.45 });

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

function buildStillWeapon(kind: WeaponKind): Group {
  const model = fieldWeaponModel(kind);
  const plainParts: Mesh[] = [];
  model.traverse((part) => {
    if (!isMesh(part) || part instanceof InstancedMesh) return;
    const [material] = materialsOf(part);
    if (!isPlainSurface(material)) return;
    part.geometry = painted(plainCopy(part.geometry), material.color.getHex());
    part.material = stillMaterial;
    plainParts.push(part);
  });
  const body = new Group();
  for (const part of plainParts) body.attach(part);
  mergeMeshesByMaterial(body);
  return model.add(body);
}

/** A weapon that lies about: nothing of it moves, and all but what glows is one draw call. */
export const stillWeaponModel = modelCache(buildStillWeapon);
