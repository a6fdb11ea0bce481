import {
  BoxGeometry,
  type BufferGeometry,
  CapsuleGeometry,
  CylinderGeometry,
  Group,
  InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  SphereGeometry,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";
import { isMesh, materialsOf } from "./meshes";

const partFinish = { roughness: 0.66, metalness: 0.12 } as const;
const litChamber = { color: 0x89ffe0, emissive: 0x39d7b1, emissiveIntensity: 0.8 } as const;

/** Shared by everything that is built of parts, and never disposed. Each is 1 m across; the cylinder has radius 1. */
export const partGeometry = {
  box: new BoxGeometry(),
  bevelledBox: new RoundedBoxGeometry(1, 1, 1, 1, 0.12),
  sphere: new SphereGeometry(0.5, 12, 8),
  capsule: new CapsuleGeometry(0.24, 0.52, 3, 6).scale(1 / 0.48, 1, 1 / 0.48),
  cylinder: new CylinderGeometry(1, 1, 1, 8),
} as const;

export type PartMesh = Mesh<BufferGeometry, MeshStandardMaterial>;

const partMaterials = new Map<number, MeshStandardMaterial>();

/** One material for each colour, shared: clone it before changing it. */
export function partMaterial(color: number): MeshStandardMaterial {
  let material = partMaterials.get(color);
  if (!material) {
    material = new MeshStandardMaterial({ ...partFinish, ...(color === litChamber.color ? litChamber : { color }) });
    partMaterials.set(color, material);
  }
  return material;
}

export function addBoxPart(
  parent: Object3D,
  x: number,
  y: number,
  z: number,
  sizeX: number,
  sizeY: number,
  sizeZ: number,
  color: number,
): PartMesh {
  const part = new Mesh(partGeometry.bevelledBox, partMaterial(color));
  part.position.set(x, y, z);
  part.scale.set(sizeX, sizeY, sizeZ);
  part.castShadow = part.receiveShadow = true;
  parent.add(part);
  return part;
}

export function addCylinderPart(
  parent: Object3D,
  x: number,
  y: number,
  z: number,
  radius: number,
  height: number,
  color: number,
): PartMesh {
  const part = new Mesh(partGeometry.cylinder, partMaterial(color));
  part.position.set(x, y, z);
  part.scale.set(radius, height, radius);
  part.castShadow = true;
  parent.add(part);
  return part;
}

export function addNamedGroup(parent: Object3D, name: string, x: number, y: number, z: number): Group {
  const group = new Group();
  group.name = name;
  group.position.set(x, y, z);
  parent.add(group);
  return group;
}

/** Frees what the meshes under the root own; the kit's shapes and materials and any `sharedAsset` stay. */
export function disposePartTree(root: Object3D): void {
  const shared = new Set<BufferGeometry | Material>([...Object.values(partGeometry), ...partMaterials.values()]);
  root.traverse((object) => {
    if (object instanceof InstancedMesh) object.dispose(); // its matrices are its own, even in a clone
    if (!isMesh(object) || object.userData.sharedAsset) return;
    if (!shared.has(object.geometry)) object.geometry.dispose();
    for (const material of materialsOf(object)) {
      if (shared.has(material)) continue;
      if (material instanceof MeshBasicMaterial) material.map?.dispose();
      material.dispose();
    }
  });
}
