import { Color, MeshStandardMaterial } from "three";
import { type WeaponKind, weaponTable } from "../../core/tables";
import { fbmNoiseGlsl } from "../../effects/kit/effect-shader";
import { patchShader } from "../../scene/kit/shader-patch";
import { passSurfacePoint, surfacePoint } from "../vehicles/surface-patches";

const wornMetalConfig = { reflections: 1.12, bareMetal: { light: 0.22, heavy: 0.44 } } as const; // shares

/** Dull patches, and fine parallel scratches that fade out where they would shimmer. */
function applyWornMetal(material: MeshStandardMaterial, heavy: boolean): MeshStandardMaterial {
  const bareMetal = wornMetalConfig.bareMetal[heavy ? "heavy" : "light"];
  material.envMapIntensity = wornMetalConfig.reflections;
  material.userData.finish = "worn-metal-v2";
  return patchShader(material, {
    key: `weapon-finish-v2-${heavy}`,
    vertex: passSurfacePoint,
    fragment: {
      head: `${surfacePoint}\n${fbmNoiseGlsl}`,
      color_fragment: `
        float worn = noise(32.0 * vSurfacePoint.xz + 13.0 * vSurfacePoint.y);
        float grain = 630.0 * (vSurfacePoint.x + 0.18 * vSurfacePoint.y);
        float scratch = 1.0 - smoothstep(0.02, 0.13, abs(sin(grain)));
        scratch *= smoothstep(0.55, 0.78, noise(90.0 * vSurfacePoint.zy)) * (1.0 - smoothstep(0.25, 1.0, fwidth(grain)));
        diffuseColor.rgb = mix(diffuseColor.rgb * (0.96 + 0.06 * worn), vec3(0.38, 0.41, 0.42), ${bareMetal} * scratch);`,
      roughnessmap_fragment:
        "roughnessFactor = clamp(roughnessFactor + 0.06 * (worn - 0.4) - 0.14 * scratch, 0.12, 0.95);",
      normal_fragment_maps:
        "normal = bumpedNormal(normal, -vViewPosition, 0.00012 * (worn - 0.5) - 0.00016 * scratch);",
    },
  });
}

function wornMetal(color: number, metalness: number, roughness: number, heavy: boolean): MeshStandardMaterial {
  return applyWornMetal(new MeshStandardMaterial({ color, metalness, roughness }), heavy);
}

export const gunMetalMaterial = wornMetal(0x3b444b, 0.8, 0.3, false);
/** The finisher's close-up finds a blade by this colour. */
export const brightSteelMaterial = wornMetal(0xaebdc1, 0.87, 0.26, false);
export const drabMaterial = wornMetal(0x55682e, 0.5, 0.24, true);
export const brassMaterial = wornMetal(0xcda74c, 0.75, 0.26, true);
export const gripMaterial = new MeshStandardMaterial({ color: 0x0e1314, roughness: 0.92 });
export const energyCellMaterial = new MeshStandardMaterial({
  color: 0x99ffe0,
  emissive: 0x39eab6,
  emissiveIntensity: 1.3,
  roughness: 0.24,
});

/** A gun's own colour as light. Squared and on a dark body, since the sun and the tone mapping both bleach it. */
function ownGlow(kind: WeaponKind): MeshStandardMaterial {
  const tint = new Color(weaponTable[kind].color);
  const emissive = tint.clone().multiply(tint);
  return new MeshStandardMaterial({
    color: emissive.clone().multiplyScalar(0.12),
    emissive,
    emissiveIntensity: 0.6,
    roughness: 0.4,
  });
}

export const plasmaGlowMaterial = ownGlow("plasma");
export const gearGlowMaterial = ownGlow("transitioner");
