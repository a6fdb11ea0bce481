import { type BufferAttribute, type Material, Mesh, type Object3D } from "three";

/** Unlike `instanceof`, this keeps the types of the geometry and the material. */
export function isMesh(object: Object3D): object is Mesh {
  return object instanceof Mesh;
}

export function materialsOf({ material }: { material: Material | Material[] }): Material[] {
  return Array.isArray(material) ? material : [material];
}

/** Sends only the used front of a pool to the GPU. */
export function uploadInstanceRange(attribute: BufferAttribute, used: number): void {
  attribute.clearUpdateRanges();
  if (used <= 0) return;
  attribute.addUpdateRange(0, Math.min(attribute.count, used) * attribute.itemSize);
  attribute.needsUpdate = true;
}
