import { type BufferGeometry, type Material, type Mesh, MeshStandardMaterial, type Object3D } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { unindexedCopy, weldVertices } from "../../drawing/shapes/merging";
import { isMesh } from "../../drawing/shapes/meshes";
import { addGeometry } from "../../drawing/shapes/placing";
import { type CharacterRig, rigJoints } from "./character-rig";
import { type CostumeKind, heroCostumeMaterial } from "./costume-materials";
import { fillAttribute } from "./rig-merging";

type Piece = Mesh<BufferGeometry, Material>;

const classNames: Readonly<Record<string, CostumeKind>> = {
  "Rovan-skin": "skin",
  "Rovan-metal": "metal",
  "Rovan-armor": "armor",
};
/** Materials that keep weave, fibres and sheen when the street's one cloth material draws them. */
const wovenNames = ["Rovan-cloth", "Rovan-webbing", "Rovan-cargo-fabric", "Rovan-seams", "Rovan-rescue-insignia"];

/** The meshes right under a joint, by what they should be merged with. */
function piecesBy<Key>(joint: Object3D, keyOf: (material: Material) => Key): Map<Key, Piece[]> {
  const groups = new Map<Key, Piece[]>();
  const hasOneMaterial = (node: Object3D): node is Piece => isMesh(node) && !Array.isArray(node.material);
  for (const piece of joint.children.filter(hasOneMaterial)) {
    const key = keyOf(piece.material);
    groups.set(key, [...(groups.get(key) ?? []), piece]);
  }
  return groups;
}

/** Takes the pieces off their joint, and answers them as one geometry in its space. */
function joinPieces(pieces: readonly Piece[], prepare?: (copy: BufferGeometry, material: Material) => void) {
  const copies = pieces.map((piece) => {
    piece.updateMatrix();
    const copy = unindexedCopy(piece.geometry).applyMatrix4(piece.matrix);
    prepare?.(copy, piece.material);
    return copy;
  });
  const joined = mergeGeometries(copies);
  if (!joined) throw new Error("The costume's pieces do not merge");
  for (const copy of copies) copy.dispose();
  for (const piece of pieces) {
    piece.removeFromParent();
    piece.geometry.dispose();
  }
  return joined;
}

/** One mesh for each joint and material: for people who are seen from close up. */
export function mergeHeroCostume(rig: CharacterRig): void {
  for (const joint of rigJoints(rig)) {
    for (const [material, pieces] of piecesBy(joint, (found) => found)) {
      const parts = pieces.map(({ name }) => name);
      const merged = addGeometry(joint, joinPieces(pieces), material, [0, 0, 0]);
      merged.name = `costume-${material.name}`;
      merged.userData.parts = parts;
    }
  }
}

function writeResponse(geometry: BufferGeometry, material: Material): void {
  if (!(material instanceof MeshStandardMaterial)) throw new Error(`${material.name} is no costume material`);
  const { name, color, roughness, metalness, emissive, emissiveIntensity } = material;
  fillAttribute(geometry, "color", color.toArray());
  fillAttribute(geometry, "costumeSurface", [roughness, metalness, wovenNames.includes(name) ? 1 : 0]);
  fillAttribute(geometry, "costumeGlow", emissive.clone().multiplyScalar(emissiveIntensity).toArray());
}

/** At most four meshes for each joint, whose colours and finish lie in their vertices: for the street. */
export function bakeHeroCostume(rig: CharacterRig): void {
  const sources = new Set<Material>();
  const materials = new Map<CostumeKind, MeshStandardMaterial>();
  const materialOf = (kind: CostumeKind): MeshStandardMaterial => {
    const material = materials.get(kind) ?? heroCostumeMaterial(kind, true);
    materials.set(kind, material);
    material.vertexColors = true;
    material.color.set(0xffffff);
    return material;
  };
  for (const joint of rigJoints(rig)) {
    for (const [kind, pieces] of piecesBy(joint, ({ name }) => classNames[name] ?? "cloth")) {
      for (const { material } of pieces) sources.add(material);
      const joined = joinPieces(pieces, writeResponse);
      const material = materialOf(kind);
      addGeometry(joint, weldVertices(joined), material, [0, 0, 0]).name = `field-${material.name}`;
      joined.dispose();
    }
  }
  for (const source of sources) source.dispose();
}
