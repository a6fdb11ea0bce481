import {
  BufferAttribute,
  type BufferGeometry,
  Color,
  CustomBlending,
  GreaterDepth,
  Mesh,
  MeshBasicMaterial,
  NotEqualStencilFunc,
  type Object3D,
  OneFactor,
  OneMinusSrcAlphaFactor,
  ReplaceStencilOp,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { plainCopy } from "../models/merging";
import { isMesh } from "./kit/meshes";

const silhouetteColor = 0x4df5e0;
const veil = { color: 0x1aa8b0, opacity: 0.55 } as const;
const rim = { width: 0.075, lowest: 0.03 } as const; // m; any lower, and the street would count as hiding it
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

function tinted(shape: BufferGeometry, color: number, opacity: number): BufferGeometry {
  const tint = [...new Color(color).toArray(), opacity];
  const tints = Float32Array.from({ length: 4 * shape.attributes.position.count }, (_, index) => tint[index % 4]);
  return shape.setAttribute("color", new BufferAttribute(tints, 4));
}

function swollen(shape: BufferGeometry): BufferGeometry {
  const { position, normal } = shape.attributes;
  const point = new Vector3();
  const outwards = new Vector3();
  for (let index = 0; index < position.count; index++) {
    point.fromBufferAttribute(position, index).addScaledVector(outwards.fromBufferAttribute(normal, index), rim.width);
    position.setXYZ(index, point.x, Math.max(rim.lowest, point.y), point.z);
  }
  return shape;
}

/** Blended, yet not `transparent`, which would draw it after the hero. The stencil lets it paint each pixel once. */
function whereHidden(shape: BufferGeometry): Mesh {
  const material = new MeshBasicMaterial({
    vertexColors: true,
    toneMapped: false,
    blending: CustomBlending,
    blendSrcAlpha: OneFactor,
    blendDstAlpha: OneMinusSrcAlphaFactor,
    depthFunc: GreaterDepth,
    depthWrite: false,
    stencilWrite: true,
    stencilRef: 1,
    stencilFunc: NotEqualStencilFunc,
    stencilZPass: ReplaceStencilOp,
  });
  const mesh = new Mesh(shape, material);
  mesh.renderOrder = drawOrder.silhouette;
  return mesh;
}

/** A veil in a bright outline that shows only where something stands before it, so that no throng hides the hero. */
export function silhouette(shape: BufferGeometry): Mesh {
  const inside = tinted(plainCopy(shape), veil.color, veil.opacity);
  return whereHidden(mergeGeometries([inside, tinted(swollen(plainCopy(shape)), silhouetteColor, 1)]));
}

/** His ring is a line already, and needs no outline. */
export function ringSilhouette(ring: BufferGeometry): Mesh {
  return whereHidden(tinted(plainCopy(ring), silhouetteColor, 1));
}

/** The hero's own things must not count as hiding him. */
export function drawOverSilhouette(root: Object3D): void {
  root.traverse((part) => {
    if (isMesh(part) && part.renderOrder === 0) part.renderOrder = drawOrder.hero;
  });
}
