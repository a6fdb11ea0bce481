import {
  type BufferAttribute,
  type BufferGeometry,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  type Material,
  Mesh,
  type Object3D,
} from "three";

/** Unlike `instanceof`, this keeps the types of the geometry and the material. */
export function isMesh(object: Object3D): object is Mesh {
  return object instanceof Mesh;
}

export function meshesOf(root: Object3D): Mesh[] {
  return root.getObjectsByProperty("isMesh", true).filter(isMesh);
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

/** An empty pool that is never culled. A tinted one has white slots from the start, or its first colour would recompile it. */
export function instancePool<Surface extends Material>(
  geometry: BufferGeometry,
  material: Surface,
  capacity: number,
  tinted = false,
): InstancedMesh<BufferGeometry, Surface> {
  const pool = new InstancedMesh(geometry, material, capacity);
  pool.count = 0;
  pool.frustumCulled = false;
  pool.instanceMatrix.setUsage(DynamicDrawUsage);
  if (tinted) {
    pool.instanceColor = new InstancedBufferAttribute(new Float32Array(capacity * 3).fill(1), 3);
    pool.instanceColor.setUsage(DynamicDrawUsage);
  }
  return pool;
}
