import { BufferGeometry, Group, InstancedMesh, type Material, Mesh, type Object3D } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { isMesh } from "../scene/kit/meshes";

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

/** A copy that has no index, whether or not its source has one. */
export function unindexedCopy(geometry: BufferGeometry): BufferGeometry {
  return geometry.index ? geometry.toNonIndexed() : plainCopy(geometry);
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
export function modelCache<Kind>(build: (kind: Kind) => Group): (kind: Kind) => Group {
  const models = new Map<Kind, Group>();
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
