import { Color, type ColorRepresentation, MeshStandardMaterial, Vector2 } from "three";
import { patchShader, type StagePatch } from "../shaders/shader-patch";
import { hardlyMetal } from "../shaders/surface-light";
import { scanSet, urbanAtlas } from "./textures";
import { worldFragmentHead, worldVertex } from "./world-projection";

/** Where each material's quarter of the atlas begins. */
const atlasQuadrants = { concrete: [0, 0.5], brick: [0.5, 0.5], steel: [0, 0], plaster: [0.5, 0] } as const;

export type SurfaceKind = keyof typeof atlasQuadrants;

const defaultScale = 0.28; // tiles a metre
const masonryLift = 0.45; // toward white, since the scans bring their own colour
const white = new Color(0xffffff);

// Gives a plastered wall the hue that was asked for; the lift and the scan's own tint would turn them all the same grey.
const coatOfPaint = /* glsl */ `
  vec3 paint = max(diffuseColor.rgb / max(sampledDiffuseColor.rgb, 0.001) - ${masonryLift}, 0.001);
  diffuseColor.rgb = mix(diffuseColor.rgb, 1.3 * luminance(diffuseColor.rgb) * paint / luminance(paint), 0.85);
`;

const exposedBricks = /* glsl */ `
  vec2 course = vec2(masonry.x / 0.46 + 0.5 * floor(masonry.y / 0.22), masonry.y / 0.22);
  vec2 fromBrickCentre = abs(fract(course) - 0.5);
  float mortar = smoothstep(0.455, 0.493 + 0.10 * span, max(fromBrickCentre.x, fromBrickCentre.y));
  vec3 exposed = mix(vec3(0.18, 0.115, 0.083), vec3(0.27, 0.26, 0.23), mortar);
  diffuseColor.rgb = mix(diffuseColor.rgb, exposed, 0.76 * damage);
`;

function masonryFragment(kind: SurfaceKind): StagePatch {
  return {
    head: `${worldFragmentHead} uniform float tileScale;`,
    // These hide the mesh's own texture coordinates from the library's chunks.
    logdepthbuf_fragment: /* glsl */ `
      vec2 masonry = worldPair();
      vec2 vMapUv = masonry * tileScale;
      vec2 vNormalMapUv = vMapUv;
      vec2 vRoughnessMapUv = vMapUv;
    `,
    map_fragment: /* glsl */ `
      ${kind === "plaster" ? coatOfPaint : ""}
      vec3 spot = vTownPosition;
      diffuseColor.rgb *= mix(0.60, 1.0, smoothstep(0.0, 2.0, spot.y));
      float runoff = sin(8.1 * spot.x + 6.3 * spot.z) * sin(2.3 * spot.x - 3.7 * spot.z);
      float streak = smoothstep(0.40, 0.85, runoff) * (0.5 + 0.5 * sin(0.44 * spot.y + 0.7 * spot.x));
      diffuseColor.rgb *= 1.0 - 0.20 * streak;

      float span = pixelSpan(masonry);
      float toFissure = abs(sin(1.31 * masonry.x + 0.13 * sin(2.2 * masonry.y) + 0.04 * sin(7.3 * masonry.y)));
      float fissure = (1.0 - smoothstep(0.006, 0.016 + 0.45 * span, toFissure)) * (1.0 - smoothstep(0.06, 0.24, span))
        * smoothstep(0.38, 0.75, sin(0.81 * masonry.y + 0.32 * masonry.x)) * smoothstep(0.6, 1.1, spot.y);
      float wear = sin(1.27 * masonry.x + 2.1 * sin(0.93 * masonry.y)) * cos(1.71 * masonry.y + 1.5 * sin(1.19 * masonry.x));
      float ragged = 0.035 * sin(17.0 * masonry.x + 2.0 * sin(13.0 * masonry.y)) * sin(19.0 * masonry.y + 7.0 * masonry.x);
      float damage = smoothstep(0.89, 0.93, wear + ragged) * (1.0 - smoothstep(0.10, 0.40, span));
      ${kind === "plaster" ? exposedBricks : ""}
      diffuseColor.rgb *= 1.0 - 0.23 * fissure - 0.045 * damage;
    `,
    roughnessmap_fragment: "roughnessFactor = mix(roughnessFactor, 0.96, damage);",
    ...hardlyMetal,
    normal_fragment_maps: "normal = bendNormal(normal, vViewPosition, -(0.012 * damage + 0.003 * fissure), 1e-7);",
  };
}

/** Brick or concrete, projected in world space and worn by the shader; "plaster" shows bricks where it has fallen off. */
export function scannedMasonryMaterial(
  color: ColorRepresentation,
  kind: SurfaceKind,
  scale = defaultScale,
): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    ...scanSet(kind),
    name: `scanned-${kind}`,
    color: new Color(color).lerp(white, masonryLift),
    roughness: 0.96,
    metalness: 0.015,
    normalScale: new Vector2(0.65, 0.65),
    userData: { tileScale: scale },
  });
  return patchShader(material, {
    key: `urban-scan-v4-${kind}`,
    uniforms: { tileScale: { value: scale } },
    vertex: worldVertex,
    fragment: masonryFragment(kind),
  });
}

const atlasSampling: StagePatch = {
  head: /* glsl */ `
    ${worldFragmentHead}
    uniform sampler2D urbanAtlas;
    uniform vec2 quadrant;
    uniform float tileScale;
  `,
  // The gradients come from before the wrap, which would else draw a line at every tile's edge.
  map_fragment: /* glsl */ `
    vec2 tile = worldPair() * tileScale;
    vec3 surface = textureGrad(urbanAtlas, quadrant + 0.003 + fract(tile) * 0.494, dFdx(tile) * 0.494, dFdy(tile) * 0.494).rgb;
    float relief = luminance(surface);
    float oxidation = smoothstep(0.012, 0.10, surface.r - surface.b);
    diffuseColor.rgb *= (0.36 + 1.55 * surface) * mix(0.78, 1.0, smoothstep(0.0, 1.2, vTownPosition.y));
  `,
};

const metalFinish: StagePatch = {
  roughnessmap_fragment: "roughnessFactor = mix(0.48, 0.93, saturate(oxidation + 0.5 * relief));",
  metalnessmap_fragment: "metalnessFactor = mix(0.48, 0.04, oxidation);",
  normal_fragment_maps: "normal = bendNormal(normal, vViewPosition, relief * 0.001, 1e-8);",
};

const stoneFinish: StagePatch = {
  roughnessmap_fragment: "roughnessFactor = clamp(0.88 + 0.1 * relief, 0.88, 0.98);",
  ...hardlyMetal,
  normal_fragment_maps: "normal = bendNormal(normal, vViewPosition, relief * 0.0015, 1e-8);",
};

/** A quarter of the atlas, projected in world space. Brick and plaster walls get the scanned masonry instead. */
export function ruinedSurfaceMaterial(
  color: ColorRepresentation,
  kind: SurfaceKind,
  scale = defaultScale,
  metallic = false,
): MeshStandardMaterial {
  if (!metallic && (kind === "brick" || kind === "plaster")) return scannedMasonryMaterial(color, kind, scale);
  const material = new MeshStandardMaterial({
    name: `ruined-${kind}`,
    color,
    roughness: metallic ? 0.69 : 0.94,
    metalness: metallic ? 0.48 : 0.015,
    userData: { tileScale: scale },
  });
  return patchShader(material, {
    key: `urban-atlas-v3-${metallic}`,
    uniforms: {
      urbanAtlas: { value: urbanAtlas() },
      quadrant: { value: new Vector2(...atlasQuadrants[kind]) },
      tileScale: { value: scale },
    },
    vertex: worldVertex,
    fragment: { ...atlasSampling, ...(metallic ? metalFinish : stoneFinish) },
  });
}
