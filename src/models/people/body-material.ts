import { MeshStandardMaterial } from "three";
import { patchShader, type ShaderPatch } from "../../drawing/shaders/shader-patch";
import { passSurfacePoint, surfacePoint } from "../vehicles/surface-patches";

/** Fine grit and a woven wear pattern. */
const fieldSurface: ShaderPatch = {
  key: "field-surface-v1-0.18",
  vertex: passSurfacePoint,
  fragment: {
    head: surfacePoint,
    color_fragment: `
      float bodyGrit = fract(sin(dot(floor(160.0 * vSurfacePoint), vec3(12.9898, 78.233, 41.14))) * 43758.5453);
      float bodyWear = sin(41.0 * vSurfacePoint.y + 2.0 * sin(29.0 * vSurfacePoint.x)) * sin(67.0 * vSurfacePoint.z);
      diffuseColor.rgb *= 1.0 - 0.18 * (0.35 + 0.35 * bodyGrit + 0.3 * bodyWear);`,
  },
};

const bodyMaterials = new Map<number, MeshStandardMaterial>();

export function applyFieldSurface<Surface extends MeshStandardMaterial>(material: Surface): Surface {
  return patchShader(material, fieldSurface);
}

/** One material for each colour, shared by every body and never freed. */
export function bodyMaterial(color: number): MeshStandardMaterial {
  let material = bodyMaterials.get(color);
  if (!material) {
    material = applyFieldSurface(new MeshStandardMaterial({ color, roughness: 0.88, metalness: 0.025 }));
    bodyMaterials.set(color, material);
  }
  return material;
}
