import { BufferAttribute, BufferGeometry, Group, InstancedMesh, type Material, Mesh, type Object3D } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { isMesh } from "./meshes";

type PiecesByMaterial = Map<Material, BufferGeometry[]>;

/** One geometry of many, indexed or not; nothing when their attributes differ. */
export function mergeIndexed(geometries: BufferGeometry[]): BufferGeometry | undefined {
  if (geometries.length === 0) return;
  for (const geometry of geometries) {
    if (!geometry.index) geometry.setIndex([...Array(geometry.attributes.position.count).keys()]);
  }
  return mergeGeometries(geometries) ?? undefined;
}

/** Cheaper than `clone`, which first builds a default shape of the geometry's own class. */
export function plainCopy(geometry: BufferGeometry): BufferGeometry {
  return new BufferGeometry().copy(geometry);
}

/** The shape, and its twin half a turn about the vertical away: a text reads the right way round on both. */
export function onBothFaces(shape: BufferGeometry): BufferGeometry {
  return mergeGeometries([shape, plainCopy(shape).rotateY(Math.PI)]);
}

/** A copy that has no index, whether or not its source has one. */
export function unindexedCopy(geometry: BufferGeometry): BufferGeometry {
  return geometry.index ? geometry.toNonIndexed() : plainCopy(geometry);
}

function agree(grid: Int32Array, width: number, one: number, other: number): boolean {
  for (let cell = 0; cell < width; cell++) if (grid[one * width + cell] !== grid[other * width + cell]) return false;
  return true;
}

/** For each vertex the place of its first equal, and the vertices that are first. `grid` has `width` cells a vertex. */
function findEqualVertices(grid: Int32Array, width: number): { index: number[]; firsts: number[] } {
  const count = grid.length / width;
  const slots = new Int32Array(2 ** Math.ceil(Math.log2(2 * count + 1)));
  const index: number[] = [];
  const firsts: number[] = [];
  for (let vertex = 0; vertex < count; vertex++) {
    let hash = 0;
    for (let cell = 0; cell < width; cell++) hash = Math.imul(hash ^ grid[vertex * width + cell], 0x9e3779b1);
    let slot = (hash ^ (hash >>> 15)) & (slots.length - 1);
    while (slots[slot] > 0 && !agree(grid, width, firsts[slots[slot] - 1], vertex))
      slot = (slot + 1) & (slots.length - 1);
    if (slots[slot] === 0) slots[slot] = firsts.push(vertex);
    index.push(slots[slot] - 1);
  }
  return { index, firsts };
}

/** Joins the vertices of an unindexed geometry that agree in all attributes. The library's own way takes ten times as long. */
export function weldVertices(geometry: BufferGeometry, tolerance = 1e-4): BufferGeometry {
  const attributes = Object.entries(geometry.attributes);
  const width = attributes.reduce((sum, [, { itemSize }]) => sum + itemSize, 0);
  const grid = new Int32Array(geometry.attributes.position.count * width);
  let column = 0;
  for (const [, { array, itemSize }] of attributes) {
    for (let from = 0, to = column; from < array.length; from += itemSize, to += width) {
      for (let item = 0; item < itemSize; item++) grid[to + item] = Math.round(array[from + item] / tolerance);
    }
    column += itemSize;
  }
  const { index, firsts } = findEqualVertices(grid, width);
  const welded = new BufferGeometry().setIndex(index);
  for (const [name, { array, itemSize }] of attributes) {
    const packed = array.slice(0, firsts.length * itemSize);
    firsts.forEach((vertex, place) => {
      for (let item = 0; item < itemSize; item++) packed[place * itemSize + item] = array[vertex * itemSize + item];
    });
    welded.setAttribute(name, new BufferAttribute(packed, itemSize));
  }
  return welded;
}

/** One geometry of many, which share the vertices that agree. Uses the parts up. */
export function mergePartGeometries(parts: readonly BufferGeometry[]): BufferGeometry {
  const copies = parts.map(unindexedCopy);
  const whole = mergeGeometries(copies);
  if (!whole) throw new Error("The parts do not merge");
  for (const geometry of [...parts, ...copies, whole]) geometry.dispose();
  return weldVertices(whole);
}

/** A mesh of a cached model: its clones share its geometry and material, so nobody frees them. */
export function sharedMesh(geometry: BufferGeometry, material: Material): Mesh {
  const mesh = new Mesh(geometry, material);
  mesh.castShadow = mesh.receiveShadow = true;
  mesh.userData.sharedAsset = true;
  return mesh;
}

/** A deep clone of a cached model, with every mesh flagged as shared. */
export function sharedClone<Model extends Object3D>(model: Model): Model {
  const clone = model.clone();
  clone.traverse((node) => {
    if (isMesh(node)) node.userData.sharedAsset = true;
  });
  return clone;
}

/** Builds each kind's model once, and hands out clones of it. */
export function modelCache<Kind, Model extends Object3D>(build: (kind: Kind) => Model): (kind: Kind) => Model {
  const models = new Map<Kind, Model>();
  return (kind) => {
    const model = models.get(kind) ?? build(kind);
    models.set(kind, model);
    return sharedClone(model);
  };
}

function filePiece(pieces: PiecesByMaterial, material: Material, piece: BufferGeometry): void {
  const filed = pieces.get(material);
  if (filed) filed.push(piece);
  else pieces.set(material, [piece]);
}

function addMerged(
  group: Object3D,
  pieces: PiecesByMaterial,
  merge: (geometries: BufferGeometry[]) => BufferGeometry | null | undefined,
): void {
  for (const [material, geometries] of pieces) {
    const merged = merge(geometries);
    for (const geometry of geometries) geometry.dispose();
    if (merged) group.add(sharedMesh(merged, material));
  }
}

/** Flattens a subtree in place into one mesh for each material; no other node survives. */
export function mergeMeshesByMaterial(group: Object3D): void {
  group.updateWorldMatrix(true, true);
  const intoGroup = group.matrixWorld.clone().invert();
  const pieces: PiecesByMaterial = new Map();
  const owned = new Set<BufferGeometry>();
  group.traverse((node) => {
    if (!isMesh(node) || Array.isArray(node.material)) return;
    const piece = unindexedCopy(node.geometry).applyMatrix4(intoGroup.clone().multiply(node.matrixWorld));
    filePiece(pieces, node.material, piece);
    if (!node.userData.sharedAsset) owned.add(node.geometry);
  });
  group.clear();
  for (const geometry of owned) geometry.dispose();
  addMerged(group, pieces, mergeGeometries);
}

/** A new tree with the same groups (at scale 1) and instanced meshes, and each group's plain meshes merged. */
export function staticBatch(source: Object3D): Group {
  const batch = new Group();
  batch.name = source.name;
  batch.position.copy(source.position);
  batch.rotation.copy(source.rotation);
  const pieces: PiecesByMaterial = new Map();
  for (const child of source.children) {
    if (child instanceof InstancedMesh) batch.add(child.clone());
    else if (child instanceof Group) batch.add(staticBatch(child));
    else if (isMesh(child) && !Array.isArray(child.material)) {
      child.updateMatrix();
      filePiece(pieces, child.material, plainCopy(child.geometry).applyMatrix4(child.matrix));
    }
  }
  addMerged(batch, pieces, mergeIndexed);
  return batch;
}
