import { type BufferGeometry, GreaterDepth, Mesh, MeshBasicMaterial, type Object3D } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { plainCopy } from "../models/merging";
import { isMesh } from "./kit/meshes";

const silhouetteColor = 0x4df5e0;
/** The street and the crowd are drawn at order 0, before both. */
const drawOrder = { silhouette: 1, hero: 2 } as const;

/** All meshes of a figure as one shape, as it is posed. The figure must stand at the origin. */
export function wholeShape(figure: Object3D): BufferGeometry {
  const shapes: BufferGeometry[] = [];
  figure.updateMatrixWorld();
  figure.traverse((part) => {
    if (isMesh(part)) shapes.push(plainCopy(part.geometry).applyMatrix4(part.matrixWorld));
  });
  return mergeGeometries(shapes);
}

/** A flat shape that shows only where something stands before it, so that no throng hides the hero. */
export function silhouette(shape: BufferGeometry): Mesh {
  const material = new MeshBasicMaterial({
    color: silhouetteColor,
    toneMapped: false,
    depthFunc: GreaterDepth,
    depthWrite: false,
  });
  const mesh = new Mesh(shape, material);
  mesh.renderOrder = drawOrder.silhouette;
  return mesh;
}

/** The hero's own things must not count as hiding him. */
export function drawOverSilhouette(root: Object3D): void {
  root.traverse((part) => {
    if (isMesh(part) && part.renderOrder === 0) part.renderOrder = drawOrder.hero;
  });
}
