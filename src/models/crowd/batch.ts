import {
  type BufferGeometry,
  type Color,
  type DataTexture,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  type InstancedMesh,
  type Material,
  type Matrix4,
} from "three";
import { instancePool, uploadInstanceRange } from "../../drawing/shapes/meshes";
import type { CrowdModel } from "./assets";
import { shownFramesTable, writeShownFrames } from "./shown-frames";

export type BatchMesh = InstancedMesh<BufferGeometry, Material>;

/** One family's bodies, drawn in one call, and its gear in another. */
export interface CrowdBatch {
  mesh: BatchMesh;
  /** The weights of the instance that is being written. */
  pose: Float64Array;
  count: number;
  capacity: number;
  variants: InstancedBufferAttribute;
  equipment?: BatchMesh;
  strikeFrame?: number;
  recoilFrame?: number;
}

/** The shown weights are kept, so that a crowd which stands still uploads nothing. */
interface RowSnapshot {
  data: Float32Array;
  words: Int32Array;
  shown: Int32Array;
  length: number;
}

const snapshots = new WeakMap<DataTexture, RowSnapshot>();

function snapshotOf(texture: DataTexture, data: Float32Array): RowSnapshot {
  let snapshot = snapshots.get(texture);
  if (snapshot?.data !== data) {
    const words = new Int32Array(data.buffer, data.byteOffset, data.length);
    snapshot = { data, words, shown: words.slice(), length: 0 };
    snapshots.set(texture, snapshot);
  }
  return snapshot;
}

/** Sends the weights to the GPU if any of the drawn rows has changed. */
export function uploadMorphRows(texture: DataTexture | null, drawn: number): void {
  if (!texture || drawn <= 0) return;
  const { data, height } = texture.image;
  if (!(data instanceof Float32Array)) {
    texture.needsUpdate = true;
    return;
  }
  const snapshot = snapshotOf(texture, data);
  const { words, shown } = snapshot;
  const used = (drawn * words.length) / height;
  let at = 0;
  if (used <= snapshot.length) while (at < used && words[at] === shown[at]) at++;
  if (at === used) return;
  shown.set(words);
  snapshot.length = used;
  texture.needsUpdate = true;
}

/** Writes typed arrays alone, which are of one shape (ARCHITECTURE.md); Three's `setMatrixAt` serves all. */
function writeMatrix({ instanceMatrix }: BatchMesh, index: number, { elements }: Matrix4): void {
  const { array } = instanceMatrix;
  if (array instanceof Float32Array) array.set(elements, 16 * index);
}

/** An empty pool of posed bodies. */
export function bodyPool(
  { geometry, material }: Pick<BatchMesh, "geometry" | "material">,
  capacity: number,
): BatchMesh {
  const pool: BatchMesh = instancePool(geometry, material, capacity, true);
  pool.morphTexture = shownFramesTable(capacity);
  return pool;
}

/** The gear's pool stands where the bodies stand, in their poses. */
export function gearPool({ geometry, material }: Pick<BatchMesh, "geometry" | "material">, body: BatchMesh): BatchMesh {
  const pool: BatchMesh = instancePool(geometry, material, body.instanceMatrix.count);
  pool.instanceMatrix = body.instanceMatrix;
  pool.morphTexture = body.morphTexture;
  return pool;
}

export function createCrowdBatch(body: CrowdModel, gear: CrowdModel | undefined, capacity: number): CrowdBatch {
  const { geometry } = body;
  const { strikeFrame, recoilFrame } = geometry.userData;
  const variants = new InstancedBufferAttribute(new Float32Array(capacity), 1).setUsage(DynamicDrawUsage);
  geometry.setAttribute("crowdVariant", variants);
  const pose = new Float64Array(geometry.morphAttributes.position?.length ?? 0);
  const mesh = bodyPool(body, capacity);
  const equipment = gear && gearPool(gear, mesh);
  for (const pool of equipment ? [mesh, equipment] : [mesh]) pool.castShadow = pool.receiveShadow = true;
  return { mesh, pose, count: 0, capacity, variants, equipment, strikeFrame, recoilFrame };
}

/** Writes an instance in the batch's pose into a pool. Its clothes go by its seed's fraction. */
export function writeInstance(
  { pose, variants }: CrowdBatch,
  mesh: BatchMesh,
  index: number,
  place: Matrix4,
  { seed }: { seed: number },
  tint: Color,
): void {
  writeMatrix(mesh, index, place);
  if (mesh.morphTexture) writeShownFrames(mesh.morphTexture, index, pose);
  variants.array[index] = seed % 1;
  const tints = mesh.instanceColor?.array;
  if (!tints) return;
  tints[3 * index] = tint.r;
  tints[3 * index + 1] = tint.g;
  tints[3 * index + 2] = tint.b;
}

/** Adds an instance to the street's crowd. */
export function writeBody(batch: CrowdBatch, place: Matrix4, enemy: { seed: number }, tint: Color): void {
  writeInstance(batch, batch.mesh, batch.count++, place, enemy, tint);
}

/** Shows the first `count` instances of a pool and its gear's. */
export function showInstances(mesh: BatchMesh, equipment: BatchMesh | undefined, count: number): void {
  mesh.count = count;
  uploadInstanceRange(mesh.instanceMatrix, count);
  if (mesh.instanceColor) uploadInstanceRange(mesh.instanceColor, count);
  uploadMorphRows(mesh.morphTexture, count);
  if (equipment) equipment.count = count;
}
