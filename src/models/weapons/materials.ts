import { MeshStandardMaterial } from "three";
import { fbmNoiseGlsl, noiseUniforms } from "../../drawing/shaders/noise";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { passSurfacePoint, surfacePoint } from "../vehicles/surface-patches";

const wornMetalConfig = { reflections: 1.12, bareMetal: { light: 0.22, heavy: 0.44 } } as const; // shares

/** Dull patches, and fine parallel scratches that fade out where they would shimmer. */
function applyWornMetal(material: MeshStandardMaterial, heavy: boolean): MeshStandardMaterial {
  material.envMapIntensity = wornMetalConfig.reflections;
  material.userData.finish = "worn-metal-v2";
  return patchShader(material, {
    key: "weapon-finish-v3",
    uniforms: { ...noiseUniforms, bareMetal: { value: wornMetalConfig.bareMetal[heavy ? "heavy" : "light"] } },
    vertex: passSurfacePoint,
    fragment: {
      head: `${surfacePoint}\n${fbmNoiseGlsl}\nuniform float bareMetal;`,
      color_fragment: `
        float worn = noise(32.0 * vSurfacePoint.xz + 13.0 * vSurfacePoint.y);
        float grain = 630.0 * (vSurfacePoint.x + 0.18 * vSurfacePoint.y);
        float scratch = 1.0 - smoothstep(0.02, 0.13, abs(sin(grain)));
        scratch *= smoothstep(0.55, 0.78, noise(90.0 * vSurfacePoint.zy)) * (1.0 - smoothstep(0.25, 1.0, fwidth(grain)));
        diffuseColor.rgb = mix(diffuseColor.rgb * (0.87 + 0.21 * worn), vec3(0.38, 0.41, 0.42), bareMetal * scratch);`,
      roughnessmap_fragment:
        "roughnessFactor = clamp(roughnessFactor + 0.2 * (worn - 0.4) - 0.14 * scratch, 0.12, 0.95);",
      normal_fragment_maps:
        "normal = bumpedNormal(normal, -vViewPosition, 0.00045 * (worn - 0.5) - 0.00016 * scratch);",
    },
  });
}

function wornMetal(color: number, metalness: number, roughness: number, heavy: boolean): MeshStandardMaterial {
  return applyWornMetal(new MeshStandardMaterial({ color, metalness, roughness }), heavy);
}

export const gunMetalMaterial = wornMetal(0x363b3d, 0.82, 0.34, false);
/** The finisher's close-up adds its detail to the part of a weapon that has this material. */
export const brightSteelMaterial = wornMetal(0xaebdc1, 0.87, 0.26, false);
export const drabMaterial = wornMetal(0x637b71, 0.24, 0.62, true);
export const brassMaterial = wornMetal(0xcda74c, 0.65, 0.38, true);
export const gripMaterial = new MeshStandardMaterial({ color: 0x0e1314, roughness: 0.92 });
export const energyCellMaterial = new MeshStandardMaterial({
  color: 0x99ffe0,
  emissive: 0x39eab6,
  emissiveIntensity: 1.3,
  roughness: 0.24,
});
