import { AdditiveBlending, type MeshBasicMaterial, type MeshBasicMaterialParameters } from "three";
import { markMaterial } from "./kit/ground-shapes";

/** Above every other effect. Nothing of a guardian has depth, so his wings go before him. */
export const divineOrder = { contacts: 36, glow: 37, core: 38, beams: 39, wings: 39.5, guardians: 40 } as const;

/** Light that adds to what lies behind it. */
export const shining = { blending: AdditiveBlending } as const;

/** Unlit and at full strength, through fog and, unless told otherwise, through walls. */
export function divineMaterial(color: number, look: MeshBasicMaterialParameters = {}): MeshBasicMaterial {
  const material = markMaterial(1, color);
  material.setValues({ depthTest: false, toneMapped: false, fog: false, ...look });
  return material;
}
