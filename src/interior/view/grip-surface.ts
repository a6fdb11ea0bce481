import type { MeshStandardMaterial } from "three";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { bendNormalGlsl } from "../../drawing/surfaces/world-projection";

interface Surface {
  /** Sets `detail`, from -1 to 1, and colours the surface. */
  color: string;
  relief: string; // m
  roughness: readonly [least: string, most: string];
}

const surfaces: Readonly<Record<"skin" | "glove", Surface>> = {
  skin: {
    color: /* glsl */ `
      float variation = sin(99.0 * spot.x + sin(47.0 * spot.y)) * sin(83.0 * spot.y + 71.0 * spot.z);
      float detail = sin(2400.0 * spot.x) * sin(1900.0 * spot.y + 1700.0 * spot.z) * fade;
      diffuseColor.rgb *= 0.92 + 0.035 * variation;
      diffuseColor.rgb *= mix(vec3(1.0), vec3(1.035, 0.96, 0.95), 0.3 * smoothstep(0.0, 0.025, spot.z));`,
    relief: "0.000025",
    roughness: ["0.60", "0.87"],
  },
  glove: {
    color: /* glsl */ `
      float detail = sin(2900.0 * spot.x) * sin(2900.0 * spot.y + 1900.0 * spot.z) * fade;
      diffuseColor.rgb *= 0.88 + 0.07 * detail;`,
    relief: "0.00005",
    roughness: ["0.82", "0.98"],
  },
};

const varyings = "varying vec3 vGripPosition;";

/** Gives a hand's material the fine grain of skin or knitted cloth, once. */
export function patchGripSurface(material: MeshStandardMaterial, kind: keyof typeof surfaces): void {
  if (material.userData.fpsSurface === kind) return;
  material.userData.fpsSurface = kind;
  const { color, relief, roughness } = surfaces[kind];
  patchShader(material, {
    key: `fps-grip-surface-v1-${kind}`,
    vertex: { head: varyings, begin_vertex: "vGripPosition = position;" },
    fragment: {
      head: `${varyings} ${bendNormalGlsl}`,
      color_fragment: /* glsl */ `
        vec3 spot = vGripPosition;
        float fade = 1.0 - smoothstep(0.0007, 0.0025, max(length(dFdx(spot)), length(dFdy(spot))));
        ${color}`,
      roughnessmap_fragment: `roughnessFactor = clamp(roughnessFactor + 0.035 * detail, ${roughness.join(", ")});`,
      normal_fragment_maps: `normal = bendNormal(normal, vViewPosition, ${relief} * detail, 1e-7);`,
    },
  });
}
