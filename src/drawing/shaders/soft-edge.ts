import type { Material } from "three";
import { patchShader } from "./shader-patch";

/** A round body of light: nothing where it turns away from the eyes, and full from that cosine to them on. */
export function softEdged<Light extends Material>(material: Light, full: number): Light {
  return patchShader(material, {
    key: `soft-edge-${full}`,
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
      color_fragment: `diffuseColor.a *= smoothstep(0.08, ${full.toFixed(2)}, abs(dot(normalize(vFacing), normalize(vSeen))));`,
    },
  });
}
