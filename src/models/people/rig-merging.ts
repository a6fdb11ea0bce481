import { BufferAttribute, type BufferGeometry, Group, MeshStandardMaterial, type Object3D } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { unindexedCopy } from "../../drawing/shapes/merging";
import { isMesh, meshesOf } from "../../drawing/shapes/meshes";
import { addGeometry } from "../../drawing/shapes/placing";
import { applyFieldSurface } from "./body-material";
import type { CharacterRig } from "./character-rig";

/** Gives every vertex the same values. */
export function fillAttribute(geometry: BufferGeometry, name: string, values: readonly number[]): void {
  const size = values.length;
  const filled = new Float32Array(geometry.attributes.position.count * size);
  for (let at = 0; at < filled.length; at++) filled[at] = values[at % size];
  geometry.setAttribute(name, new BufferAttribute(filled, size));
}

/** Every mesh under the root in one geometry, in the root's space and coloured by its material. */
export function bakeRigGeometry({ root }: { root: Object3D }): BufferGeometry {
  root.updateWorldMatrix(true, true);
  const intoRoot = root.matrixWorld.clone().invert();
  const pieces = meshesOf(root).map((mesh) => {
    const piece = unindexedCopy(mesh.geometry).applyMatrix4(intoRoot.clone().multiply(mesh.matrixWorld));
    const { material } = mesh;
    const color = material instanceof MeshStandardMaterial ? material.color.toArray() : [1, 1, 1];
    fillAttribute(piece, "color", color);
    return piece;
  });
  const baked = mergeGeometries(pieces);
  if (!baked) throw new Error("The body's pieces do not merge");
  for (const piece of pieces) piece.dispose();
  return baked;
}

function mergeNode(node: Object3D): void {
  const meshes = node.children.filter(isMesh);
  if (meshes.length > 1) {
    const pieces = new Group().add(...meshes);
    const geometry = bakeRigGeometry({ root: pieces });
    for (const mesh of meshes) if (!mesh.userData.sharedAsset) mesh.geometry.dispose();
    const material = new MeshStandardMaterial({ vertexColors: true, roughness: 0.88, metalness: 0 });
    addGeometry(node, geometry, applyFieldSurface(material), [0, 0, 0]);
  }
  for (const child of node.children) if (!isMesh(child)) mergeNode(child);
}

/** One vertex-coloured mesh for each joint. Merge a rig once it is dressed, and before it joins a scene. */
export function mergeRigMeshes(rig: CharacterRig): void {
  mergeNode(rig.root);
}
