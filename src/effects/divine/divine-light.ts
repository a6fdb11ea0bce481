import { AdditiveBlending, FrontSide, type MeshBasicMaterial, type MeshBasicMaterialParameters } from "three";
import { patchShader } from "../../drawing/shaders/shader-patch";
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
  return patchShader(divineMaterial(color, { blending: AdditiveBlending, side: FrontSide, ...look }), {
    key: "divine-shaft-v1",
    vertex: {
      head: "varying vec3 vFacing; varying vec3 vSeen;",
      project_vertex: /* glsl */ `
        vFacing = normal;
        #ifdef USE_INSTANCING
          vFacing = normalize(transpose(inverse(mat3(instanceMatrix))) * normal);
        #endif
        vFacing = normalMatrix * vFacing;
        vSeen = mvPosition.xyz;`,
    },
    fragment: {
      head: "varying vec3 vFacing; varying vec3 vSeen;",
      color_fragment: "diffuseColor.a *= smoothstep(0.08, 0.72, abs(dot(normalize(vFacing), normalize(vSeen))));",
    },
  });
}
