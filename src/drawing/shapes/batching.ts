import {
  BufferAttribute,
  type BufferGeometry,
  Material,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  Vector3,
} from "three";
import { mergeIndexed, plainCopy } from "./merging";

const colorChunk = "#include <color_fragment>";
const beginChunk = "#include <begin_vertex>";
const mapChunk = "#include <map_fragment>";

/** What glows stays its own, or nobody could dim it. */
function isBakeable(material: Material): material is MeshStandardMaterial {
  if (!(material instanceof MeshStandardMaterial) || material.transparent || material.vertexColors) return false;
  return material.emissive.getHex() === 0;
}

/** Everything that tells two surfaces apart, but for what the vertices can hold. The name stands for the kind. */
function finishOf(material: MeshStandardMaterial): string {
  const { map, normalMap, roughnessMap, metalnessMap, aoMap, bumpMap } = material;
  return [
    [material.customProgramCacheKey(), material.name],
    [material.normalScale.toArray(), material.envMapIntensity],
    [material.side, material.flatShading, material.alphaTest],
    [material.polygonOffset, material.polygonOffsetFactor, material.polygonOffsetUnits],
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

/** Takes colour, scale, roughness and metalness from the vertices. */
function bakedCopy(source: MeshStandardMaterial): MeshStandardMaterial {
  const copy = source.clone();
  const key = `${source.customProgramCacheKey()}-baked-surface-v3`;
  copy.color.set(0xffffff);
  copy.vertexColors = true;
  copy.userData.staticColorBaked = true;
  copy.customProgramCacheKey = () => key;
  copy.onBeforeCompile = (shader, renderer) => {
    source.onBeforeCompile(shader, renderer);
    const varyings = "varying float tileScale; varying float roughness; varying float metalness;";
    shader.vertexShader = `attribute vec3 bakedSurface; ${varyings}\n${shader.vertexShader}`.replace(
      beginChunk,
      `${beginChunk}\ntileScale = bakedSurface.x; roughness = bakedSurface.y; metalness = bakedSurface.z;`,
    );
    // The colour must act before the wear does, or it would tint the bricks under the plaster.
    shader.fragmentShader = shader.fragmentShader
      .replaceAll(/uniform (?=float (?:tileScale|roughness|metalness);)/g, "varying ")
      .replace(colorChunk, "")
      .replace(mapChunk, `${colorChunk}\n${mapChunk}`);
  };
  return copy;
}

/** Lets surfaces that differ only in what their vertices can hold share a material. */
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

    const surface = [material.userData.tileScale ?? 1, material.roughness, material.metalness];
    const colors = new Float32Array(geometry.attributes.position.count * 3);
    const surfaces = new Float32Array(colors.length);
    for (let offset = 0; offset < colors.length; offset += 3) {
      material.color.toArray(colors, offset);
      surfaces.set(surface, offset);
    }
    geometry.setAttribute("color", new BufferAttribute(colors, 3));
    geometry.setAttribute("bakedSurface", new BufferAttribute(surfaces, 3));
    return shared;
  }
}

interface BatchPart {
  geometry: BufferGeometry;
  nearness: number;
}

const above = new Vector3(0, 1, 0);
const place = new Vector3();

/**
 * Uses up a group that is in no scene: its pieces join `target` as one mesh for each material. Those nearer to the eye
 * are drawn first, so that a card needn't paint what they hide.
 */
export function batchStatic<Target extends Object3D>(pieces: Object3D, target: Target, towardsEye = above): Target {
  const baker = new StaticColorBaker();
  const batches = new Map<Material, BatchPart[]>();
  pieces.updateMatrixWorld(true);
  pieces.traverse((piece) => {
    if (!(piece instanceof Mesh) || !(piece.material instanceof Material)) return;
    const geometry = plainCopy(piece.geometry).applyMatrix4(piece.matrixWorld);
    const material = baker.bake(geometry, piece.material);
    const batch = batches.get(material) ?? [];
    batch.push({ geometry, nearness: place.setFromMatrixPosition(piece.matrixWorld).dot(towardsEye) });
    batches.set(material, batch);
  });
  for (const [material, parts] of batches) {
    if (!material.transparent) parts.sort((one, other) => other.nearness - one.nearness);
    const merged = mergeIndexed(parts.map(({ geometry }) => geometry));
    if (!merged) throw new Error(`The pieces of material "${material.name}" cannot be merged`);
    const mesh = new Mesh(merged, material);
    mesh.castShadow = true;
    mesh.receiveShadow = true;
    target.add(mesh);
  }
  // Neither the pieces nor their copies were ever drawn, so there is nothing of theirs to dispose.
  pieces.clear();
  return target;
}
