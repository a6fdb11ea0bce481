import { Material, type MeshStandardMaterial } from "three";
import { patchShader } from "../../scene/kit/shader-patch";
import { worldFragmentHead, worldVertex } from "../../scene/town/world-projection";

interface Grain {
  /** Sets `lines`, whose sine is the grain, and whatever `tint` needs. */
  lines: string;
  tint: string;
  relief: number; // m
}

const grains = {
  wood: {
    lines: "90.0 * spot.z + 2.5 * sin(3.7 * spot.x + 0.7 * spot.y)",
    tint: "0.74 + 0.17 * grain + 0.16 * (0.5 + 0.5 * sin(12.0 * spot.z + 1.8 * sin(2.7 * spot.x)))",
    relief: 0.00045,
  },
  metal: { lines: "180.0 * spot.y + 4.0 * spot.x", tint: "0.91 + 0.09 * grain", relief: 0.00012 },
} satisfies Record<string, Grain>;

/** Gives a material the grain of sawn wood or brushed metal, in place of any earlier patch. */
export function patchInteriorSurface<Surface extends MeshStandardMaterial>(
  material: Surface,
  kind: keyof typeof grains,
): Surface {
  const { lines, tint, relief } = grains[kind];
  material.name = `interior-${kind}-v2`;
  material.onBeforeCompile = Material.prototype.onBeforeCompile;
  Reflect.deleteProperty(material, "customProgramCacheKey");
  return patchShader(material, {
    key: `interior-surface-v2-${kind}`,
    vertex: worldVertex,
    fragment: {
      head: worldFragmentHead,
      color_fragment: /* glsl */ `
        vec3 spot = vTownPosition;
        float lines = ${lines};
        float grain = 0.5 + 0.5 * sin(lines) * (1.0 - smoothstep(0.35, 2.0, fwidth(lines)));
        diffuseColor.rgb *= ${tint};`,
      roughnessmap_fragment: "roughnessFactor = clamp(roughnessFactor + 0.09 * (grain - 0.5), 0.3, 0.97);",
      normal_fragment_maps: `normal = bendNormal(normal, vViewPosition, ${relief.toFixed(5)} * (grain - 0.5), 1e-7);`,
    },
  });
}
