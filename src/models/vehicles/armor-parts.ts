import { type BufferGeometry, Float32BufferAttribute, type Mesh, type Object3D, Vector3 } from "three";
import { ConvexGeometry } from "three/addons/geometries/ConvexGeometry.js";
import { addBoxPart, addCylinderPart, partMaterial } from "../../scene/kit/parts";
import { sides, type Triple } from "../../scene/town/pieces";
import { addGeometry } from "../../scene/town/shapes";

/** One row of a machine's table of parts. */
export type Part = (parent: Object3D) => Mesh;

const unturned: Triple = [0, 0, 0];

function turned(mesh: Mesh, turn: Triple): Mesh {
  mesh.rotation.set(...turn);
  return mesh;
}

export function plate(color: number, size: Triple, at: Triple, turn = unturned): Part {
  return (parent) => turned(addBoxPart(parent, ...at, ...size, color), turn);
}

/** Eight-sided, and upright unless turned. */
export function drum(color: number, radius: number, height: number, at: Triple, turn = unturned): Part {
  return (parent) => turned(addCylinderPart(parent, ...at, radius, height, color), turn);
}

export function molded(color: number, geometry: BufferGeometry, at: Triple, turn = unturned): Part {
  return (parent) => addGeometry(parent, geometry, partMaterial(color), at, turn);
}

/** Sloped armour: the tightest skin around some corners and their mirror images. */
export function faceted(color: number, corners: readonly Triple[], at: Triple = [0, 0, 0]): Part {
  return (parent) => {
    const skin = new ConvexGeometry(corners.flatMap(([x, y, z]) => sides.map((side) => new Vector3(side * x, y, z))));
    // Only geometries with the same attributes can be merged.
    skin.setAttribute("uv", new Float32BufferAttribute(2 * skin.attributes.position.count, 2));
    return molded(color, skin, at)(parent);
  };
}

export function addParts(parent: Object3D, parts: readonly Part[]): void {
  for (const part of parts) part(parent);
}

/** Adds a mesh's twin on the other side of its parent. */
export function addMirrorImage(mesh: Mesh): void {
  const twin = mesh.clone();
  twin.position.x *= -1;
  twin.rotation.set(mesh.rotation.x, -mesh.rotation.y, -mesh.rotation.z);
  mesh.parent?.add(twin);
}

export function addPairs(parent: Object3D, parts: readonly Part[]): void {
  for (const part of parts) addMirrorImage(part(parent));
}
