import {
  type BufferAttribute,
  type BufferGeometry,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  type Material,
  Mesh,
  MeshDepthMaterial,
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

/** What each pool's buffer has been sent. */
const sent = new WeakMap<BufferAttribute, Float32Array>();

/** Notes the numbers as sent; false when they all were before. */
function noteSent({ array }: BufferAttribute, known: Float32Array, length: number): boolean {
  let at = 0;
  while (at < length && known[at] === array[at]) at++;
  const changed = at < length;
  for (; at < length; at++) known[at] = array[at];
  return changed;
}

/** Sends only the used front of a pool to the GPU, and nothing when that hasn't changed. */
export function uploadInstanceRange(attribute: BufferAttribute, used: number): void {
  const length = Math.min(attribute.count, used) * attribute.itemSize;
  let known = sent.get(attribute);
  if (!known) {
    known = new Float32Array(attribute.array.length).fill(Number.NaN);
    sent.set(attribute, known);
  }
  if (!noteSent(attribute, known, length)) return;
  const waiting = attribute.updateRanges[0]?.count ?? 0; // of a pool that hasn't been drawn since
  attribute.clearUpdateRanges();
  attribute.addUpdateRange(0, Math.max(waiting, length));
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
  pool.customDepthMaterial = new MeshDepthMaterial(); // a shared one would look for its program at each change of kind
  if (tinted) {
    pool.instanceColor = new InstancedBufferAttribute(new Float32Array(capacity * 3).fill(1), 3);
    pool.instanceColor.setUsage(DynamicDrawUsage);
  }
  return pool;
}
