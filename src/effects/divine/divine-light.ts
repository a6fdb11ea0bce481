import { AdditiveBlending, FrontSide, type MeshBasicMaterial, type MeshBasicMaterialParameters } from "three";
import { softEdged } from "../../drawing/shaders/soft-edge";
import { signMaterial } from "../../drawing/shapes/ground-shapes";

/** Above every other effect. Nothing of a guardian has depth, so his wings go before him. */
export const divineOrder = { contacts: 36, glow: 37, core: 38, beams: 39, wings: 39.5, guardians: 40 } as const;

/** Unlit and at full strength, through fog and, unless told otherwise, through walls. */
export function divineMaterial(color: number, look: MeshBasicMaterialParameters = {}): MeshBasicMaterial {
  const material = signMaterial(1, color);
  material.setValues({ depthTest: false, ...look });
  return material;
}

/** Makes a tube a shaft of light: it adds to what lies behind it, most down its middle and nothing at its edges. */
export function shaftMaterial(color: number, look: MeshBasicMaterialParameters): MeshBasicMaterial {
  return softEdged(divineMaterial(color, { blending: AdditiveBlending, side: FrontSide, ...look }), 0.72);
}
