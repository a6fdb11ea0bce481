/*
 * Holds the materials and the small part builders that the classic vehicles share, and builds
 * their gun turret. The builders add a mesh to the given group at once and return it, so a caller
 * can still turn or move it. The turret is put together from these builders and merged at the end.
 */
import {
  type BufferGeometry,
  CylinderGeometry,
  type Group,
  type Material,
  type Mesh,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  type Object3D,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";
import type { VehicleKind } from "../../core/tables";
import { addNamedGroup } from "../../scene/kit/parts";
import { quarterTurn, type Triple } from "../../scene/town/pieces";
import { addGeometry, span } from "../../scene/town/shapes";
import { mergeMeshesByMaterial } from "../merging";
import { addGunMast } from "./gun-mast";

/** One of each for all classic vehicles; the finish and the wear look go by their names. */
// biome-ignore format: one material a row
export const classicMaterials = {
  trim: new MeshStandardMaterial({ name: "classic-tires-and-trim", color: 0x151919, roughness: 0.9 }),
  chrome: new MeshStandardMaterial({ name: "classic-polished-chrome", color: 0xc4cdd0, metalness: 0.93, roughness: 0.21 }),
  glass: new MeshPhysicalMaterial({ name: "classic-smoked-glass", color: 0x26342f, metalness: 0.06, roughness: 0.12, clearcoat: 1 }),
  headlamp: new MeshStandardMaterial({ name: "classic-headlamps", color: 0xfff1cd, emissive: 0xffe4a6, emissiveIntensity: 0.9 }),
  taillamp: new MeshStandardMaterial({ name: "classic-taillamps", color: 0xc42c28, emissive: 0xd31813, emissiveIntensity: 0.65 }),
  energy: new MeshStandardMaterial({ name: "classic-cure-energy", color: 0x85f6da, emissive: 0x46d2bc, emissiveIntensity: 1.2 }),
} as const;

export function addClassicPart(
  group: Object3D,
  geometry: BufferGeometry,
  material: Material,
  x: number,
  y: number,
  z: number,
): Mesh {
  return addGeometry(group, geometry, material, [x, y, z]);
}

export function addClassicBox(
  group: Object3D,
  material: Material,
  x: number,
  y: number,
  z: number,
  width: number,
  height: number,
  depth: number,
  bevel = 0.025,
): Mesh {
  // Keeps the rounding to a third of the thinnest side, so a thin plate stays a box: at 0.03
  // thick, the default of 0.025 drops to 0.01.
  const radius = Math.min(bevel, Math.min(width, height, depth) / 3);
  return addClassicPart(group, new RoundedBoxGeometry(width, height, depth, 1, radius), material, x, y, z);
}

export function addClassicRod(group: Object3D, material: Material, from: Triple, to: Triple, radius: number): Mesh {
  // The cylinder has a length of 1, so that span can fit it to the distance between the two
  // points.
  return span(addGeometry(group, new CylinderGeometry(radius, radius, 1, 10), material, from), from, to);
}

/** A cylinder that lies along z. */
export function addClassicDisc(
  group: Object3D,
  material: Material,
  x: number,
  y: number,
  z: number,
  radius: number,
  depth: number,
): Mesh {
  // The turn is made in the geometry, which leaves the rotation of the mesh free for the caller.
  return addClassicPart(group, new CylinderGeometry(radius, radius, depth, 20).rotateX(quarterTurn), material, x, y, z);
}

/**
 * The kind sets the guns: the chevelle has two thick barrels, the caddy two slim ones and a mast,
 * the corvette one and a mast, and other kinds a single slim barrel.
 */
export function mountClassicTurret(model: Group, kind: VehicleKind, y: number, z: number): void {
  const { trim, chrome, energy } = classicMaterials;
  const turret = addNamedGroup(model, "vehicle-turret", 0, y, z);
  addClassicBox(turret, trim, 0, 0, 0, 0.5, 0.12, 0.42);
  for (const x of kind === "chevelle" || kind === "caddy" ? [-0.27, 0.27] : [0]) {
    addClassicBox(turret, chrome, x, 0.1, 0.23, 0.18, 0.16, 0.58);
    // The barrel starts 0.14 inside the chrome block, which ends at z 0.52, and the energy disc
    // covers its far end.
    addClassicRod(turret, trim, [x, 0.1, 0.38], [x, 0.1, 0.94], kind === "chevelle" ? 0.075 : 0.055);
    addClassicDisc(turret, energy, x, 0.1, 0.95, 0.061, 0.04);
  }
  if (kind === "corvette" || kind === "caddy") addGunMast(turret, chrome);
  // Has to follow the mast, or the mast's parts would be left out of the merge.
  mergeMeshesByMaterial(turret);
}
