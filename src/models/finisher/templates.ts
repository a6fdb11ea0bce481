import {
  BackSide,
  type BufferGeometry,
  DoubleSide,
  FrontSide,
  type Material,
  Mesh,
  MeshDepthMaterial,
  MeshStandardMaterial,
  type Side,
} from "three";
import type { FinisherStyle } from "../../combat/hero/finishers";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { splitBody, type TemplatePart } from "./body-split";
import { hasVertices } from "./slicer";

export const finisherStyles = ["sword", "mace", "chainsaw"] as const satisfies readonly FinisherStyle[];

/** A family's body as one style of weapon parts it. A running finisher only moves the pieces. */
export interface FinisherTemplate {
  parts: readonly TemplatePart[];
  material: Material;
  contactHeight: number; // m, of the cut
}

const castingSide: Readonly<Record<Side, Side>> = {
  [FrontSide]: BackSide,
  [BackSide]: FrontSide,
  [DoubleSide]: DoubleSide,
};

/** A crowd's material for pieces that have moved: its clothes stay where they were on the whole body. */
export function finisherMaterial(source: Material): Material {
  const material = source.clone();
  material.onBeforeCompile = source.onBeforeCompile;
  material.customProgramCacheKey = source.customProgramCacheKey;
  material.defines = { ...material.defines, SEEN_CLOSELY: "" };
  return patchShader(material, {
    key: "finisher-v1",
    vertex: { head: "attribute vec3 finisherPosition;", morphtarget_vertex: "vSurfacePoint = finisherPosition;" },
  });
}

/** The material with which the library draws the pieces' shadows. */
export function shadowMaterial(source: Material): MeshDepthMaterial {
  const look = source instanceof MeshStandardMaterial ? { map: source.map, alphaMap: source.alphaMap } : {};
  const material = new MeshDepthMaterial({ ...look, alphaTest: source.alphaTest, side: castingSide[source.side] });
  material.toneMapped = false;
  return material;
}

export function finisherTemplate(body: BufferGeometry, material: Material, style: FinisherStyle): FinisherTemplate {
  const parts = splitBody(body, style);
  const touched = parts.find(({ role }) => role === (style === "chainsaw" ? "lower" : "head")) ?? parts[0];
  const woundTop = hasVertices(touched.wound) ? (touched.wound.boundingBox?.max.y ?? 0) : 0;
  return { parts, material, contactHeight: touched.center.y + woundTop };
}

/** Every piece at its place, so that the shaders' warm-up meets what a finisher draws. */
export function warmupMeshes({ parts, material }: FinisherTemplate, flesh: Material): Mesh[] {
  return parts.flatMap(({ surface, wound }) => {
    const skin = new Mesh(surface, material);
    skin.castShadow = skin.receiveShadow = true;
    const meshes = hasVertices(wound) ? [skin, new Mesh(wound, flesh)] : [skin];
    for (const mesh of meshes) {
      mesh.receiveShadow = true;
      mesh.frustumCulled = false;
    }
    return meshes;
  });
}
