import { BufferAttribute, type BufferGeometry, Material, Mesh, MeshStandardMaterial, type Object3D } from "three";
import { mergeIndexed, plainCopy } from "../../drawing/shapes/merging";

const colorChunk = "#include <color_fragment>";
const beginChunk = "#include <begin_vertex>";
const mapChunk = "#include <map_fragment>";

function isBakeable(material: Material): material is MeshStandardMaterial {
  if (!(material instanceof MeshStandardMaterial) || material.transparent || material.vertexColors) return false;
  return material.name.startsWith("scanned-") || material.name.startsWith("ruined-");
}

/** Everything that tells two surfaces apart, but for colour and scale. The name stands for the kind. */
function finishOf(material: MeshStandardMaterial): string {
  const { map, normalMap, roughnessMap, metalnessMap, aoMap, bumpMap } = material;
  return [
    [material.customProgramCacheKey(), material.name],
    [material.roughness, material.metalness, material.normalScale.toArray(), material.envMapIntensity],
    [material.side, material.flatShading, material.alphaTest],
    [material.polygonOffset, material.polygonOffsetFactor, material.polygonOffsetUnits],
    [material.emissive.getHex(), material.emissiveIntensity],
    [map, normalMap, roughnessMap, metalnessMap, aoMap, bumpMap].map((texture) => texture?.uuid),
  ].join("|");
}

function layoutOf(geometry: BufferGeometry): string {
  const names = Object.keys(geometry.attributes).filter((name) => name !== "color");
  return names
    .sort()
    .map((name) => `${name}${geometry.attributes[name].itemSize}`)
    .join("|");
}

/** Takes colour and scale from the vertices. */
function bakedCopy(source: MeshStandardMaterial): MeshStandardMaterial {
  const copy = source.clone();
  const key = `${source.customProgramCacheKey()}-baked-static-color-v2`;
  copy.color.set(0xffffff);
  copy.vertexColors = true;
  copy.userData.staticColorBaked = true;
  copy.customProgramCacheKey = () => key;
  copy.onBeforeCompile = (shader, renderer) => {
    source.onBeforeCompile(shader, renderer);
    shader.vertexShader = `attribute float bakedScale; varying float tileScale;\n${shader.vertexShader}`.replace(
      beginChunk,
      `${beginChunk}\ntileScale = bakedScale;`,
    );
    // The colour must act before the wear does, or it would tint the bricks under the plaster.
    shader.fragmentShader = shader.fragmentShader
      .replace("uniform float tileScale;", "varying float tileScale;")
      .replace(colorChunk, "")
      .replace(mapChunk, `${colorChunk}\n${mapChunk}`);
  };
  return copy;
}

/** Lets town surfaces that differ only in colour and scale share a material, by moving both into their vertices. */
export class StaticColorBaker {
  private readonly finishes = new Map<Material, string>();
  private readonly shared = new Map<string, Material>();

  /** Answers the material to draw the geometry with. */
  bake(geometry: BufferGeometry, material: Material): Material {
    if (!isBakeable(material)) return material;
    const finish = this.finishes.get(material) ?? finishOf(material);
    this.finishes.set(material, finish);
    const key = `${finish}|${layoutOf(geometry)}`;
    const shared = this.shared.get(key) ?? bakedCopy(material);
    this.shared.set(key, shared);

    const { count } = geometry.attributes.position;
    const colors = new Float32Array(count * 3);
    for (let offset = 0; offset < colors.length; offset += 3) material.color.toArray(colors, offset);
    geometry.setAttribute("color", new BufferAttribute(colors, 3));
    const scales = new Float32Array(count).fill(material.userData.tileScale);
    geometry.setAttribute("bakedScale", new BufferAttribute(scales, 1));
    return shared;
  }
}

/** Uses up a group that is in no scene: its pieces join `target` as one mesh for each material. */
export function batchStatic(pieces: Object3D, target: Object3D): void {
  const baker = new StaticColorBaker();
  const batches = new Map<Material, BufferGeometry[]>();
  pieces.updateMatrixWorld(true);
  pieces.traverse((piece) => {
    if (!(piece instanceof Mesh) || !(piece.material instanceof Material)) return;
    const part = plainCopy(piece.geometry).applyMatrix4(piece.matrixWorld);
    const material = baker.bake(part, piece.material);
    const batch = batches.get(material) ?? [];
    batch.push(part);
    batches.set(material, batch);
  });
  for (const [material, parts] of batches) {
    const merged = mergeIndexed(parts);
    if (!merged) throw new Error(`The pieces of material "${material.name}" cannot be merged`);
    const mesh = new Mesh(merged, material);
    mesh.castShadow = true;
    mesh.receiveShadow = true;
    target.add(mesh);
  }
  // Neither the pieces nor their copies were ever drawn, so there is nothing of theirs to dispose.
  pieces.clear();
}
