import { Material, type MeshStandardMaterial } from "three";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { worldFragmentHead, worldVertex } from "../../drawing/surfaces/world-projection";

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

interface FloorPattern {
  cell: string; // m, along x and z
  seam: number; // how much darker the joints are
  damp: string; // 0..1
  gloss: number; // the roughness where it is damp
}

const usualFloor: FloorPattern = { cell: "2.2, 2.2", seam: 0.12, damp: "0.0", gloss: 0.28 };
/** Tiles in the lab, a wet floor by the harbour, planks in the lodge. */
const floorPatterns: Partial<Record<number, FloorPattern>> = {
  2: { cell: "0.92, 0.92", seam: 0.28, damp: "0.12 * (1.0 - joint)", gloss: 0.48 },
  3: {
    ...usualFloor,
    damp: "smoothstep(0.58, 0.88, sin(0.71 * ground.x + sin(0.43 * ground.y)) * cos(0.62 * ground.y))",
  },
  4: { ...usualFloor, cell: "0.24, 2.8" },
};

/** Lays the district's floor on a scanned masonry material, over its own wear. */
export function patchInteriorFloor<Surface extends MeshStandardMaterial>(material: Surface, district: number): Surface {
  const { cell, seam, damp, gloss } = floorPatterns[district] ?? usualFloor;
  return patchShader(material, {
    key: `interior-floor-v3-${district}`,
    fragment: {
      color_fragment: /* glsl */ `
        vec2 ground = vTownPosition.xz;
        vec2 tiles = ground / vec2(${cell});
        vec2 blur = max(fwidth(tiles), 0.0001);
        vec2 seams = smoothstep(0.486 - blur, 0.498 + blur, abs(fract(tiles) - 0.5));
        float joint = max(seams.x, seams.y);
        float treading = 0.5 + 0.5 * sin(0.63 * ground.x + 1.4 * sin(0.71 * ground.y));
        float damp = ${damp};
        diffuseColor.rgb *= (1.0 - ${seam.toFixed(2)} * joint) * (0.94 + 0.08 * treading);`,
      // One chunk after the roughness, so that the wear is already in it.
      metalnessmap_fragment: /* glsl */ `
        roughnessFactor = mix(mix(roughnessFactor, ${gloss.toFixed(2)}, damp), 0.98, 0.6 * joint);`,
    },
  });
}
