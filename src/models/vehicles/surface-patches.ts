import type { Material, MeshStandardMaterial } from "three";
import { patchShader, type ShaderPatch } from "../../drawing/shaders/shader-patch";

// Guarded, since a tyre carries two of these patches.
export const surfacePoint = `
#ifndef VEHICLE_SURFACE
#define VEHICLE_SURFACE
varying vec3 vSurfacePoint;
vec3 bumpedNormal(vec3 facing, vec3 viewPoint, float height) {
  vec3 stepX = dFdx(viewPoint), stepY = dFdy(viewPoint);
  vec3 acrossX = cross(stepY, facing), acrossY = cross(facing, stepX);
  float area = dot(stepX, acrossX);
  return normalize(max(abs(area), 1e-12) * facing - sign(area) * (dFdx(height) * acrossX + dFdy(height) * acrossY));
}
#endif`;
export const passSurfacePoint = {
  head: "#ifndef VEHICLE_SURFACE\n#define VEHICLE_SURFACE\nvarying vec3 vSurfacePoint;\n#endif",
  begin_vertex: "vSurfacePoint = position;",
};

/** Defines `solidNoise` of a 3D point, from 0 to 1. Other weights give another pattern. */
export function solidNoiseGlsl(weights: string): string {
  return `
float solidHash(vec3 cell) { return fract(sin(dot(cell, vec3(${weights}))) * 43758.5453); }
float solidNoise(vec3 point) {
  vec3 cell = floor(point), share = fract(point);
  share *= share * (3.0 - 2.0 * share);
  vec2 next = vec2(0.0, 1.0);
  vec4 near = vec4(solidHash(cell), solidHash(cell + next.yxx), solidHash(cell + next.xyx), solidHash(cell + next.yyx));
  vec4 far = vec4(solidHash(cell + next.xxy), solidHash(cell + next.yxy), solidHash(cell + next.xyy), solidHash(cell + next.yyy));
  vec4 level = mix(near, far, share.z);
  vec2 line = mix(level.xz, level.yw, share.x);
  return mix(line.x, line.y, share.y);
}`;
}

const bodyFinish: ShaderPatch = {
  key: "field-finish-v4",
  vertex: passSurfacePoint,
  fragment: {
    head: surfacePoint,
    color_fragment: `
      float roadDust = (1.0 - smoothstep(0.2, 0.95, vSurfacePoint.y)) * 0.3;
      vec3 paintCell = 95.0 * vSurfacePoint;
      float paintChip = fract(sin(dot(floor(paintCell), vec3(12.8, 79.2, 41.6))) * 43758.5) - 0.5;
      paintChip *= 1.0 - smoothstep(0.15, 1.4, length(fwidth(paintCell)));
      diffuseColor.rgb = mix(diffuseColor.rgb, 0.65 * diffuseColor.rgb + vec3(0.018, 0.017, 0.012), roadDust);
      diffuseColor.rgb *= 1.0 + 0.045 * paintChip;`,
    roughnessmap_fragment: "roughnessFactor = mix(roughnessFactor, 0.92, roadDust);",
    normal_fragment_maps: "normal = bumpedNormal(normal, -vViewPosition, 0.00018 * paintChip);",
    lights_physical_fragment: `
      #ifdef USE_CLEARCOAT
        material.clearcoat *= 1.0 - 0.75 * roadDust;
        material.clearcoatRoughness = clamp(material.clearcoatRoughness + 0.5 * roadDust, 0.04, 1.0);
      #endif`,
  },
};

const glassSurface = { metalness: 0.06, roughness: 0.1, envMapIntensity: 1.15 } as const;
const glassFinish: ShaderPatch = {
  key: "road-glass-v3",
  vertex: passSurfacePoint,
  fragment: {
    head: surfacePoint,
    color_fragment: `
      float glassStreak = abs(sin(37.0 * vSurfacePoint.x + 17.0 * vSurfacePoint.z));
      float glassFilm = (1.0 - smoothstep(0.01, 0.055, glassStreak)) * 0.018;
      glassFilm *= 1.0 - smoothstep(0.1, 1.0, 37.0 * length(fwidth(vSurfacePoint)));
      diffuseColor.rgb *= mix(0.42, 0.79, smoothstep(1.1, 1.7, vSurfacePoint.y)) * (1.0 - glassFilm);`,
  },
};

const tyreTread: ShaderPatch = {
  key: "road-tire-v4",
  vertex: {
    head: `${passSurfacePoint.head}\nvarying float vTyreSide;`,
    begin_vertex: `${passSurfacePoint.begin_vertex} vTyreSide = normal.x;`,
  },
  fragment: {
    head: `${surfacePoint}\nvarying float vTyreSide;\nuniform float tyreRadius;`,
    color_fragment: `
      vec3 tyrePoint = vSurfacePoint / tyreRadius;
      float sidewall = smoothstep(0.55, 0.9, abs(vTyreSide));
      float tyreAngle = atan(tyrePoint.z, tyrePoint.y);
      float tyreGroove = 1.0 - smoothstep(0.1, 0.26, abs(sin(32.0 * tyreAngle + 7.0 * tyrePoint.x)));
      tyreGroove *= (1.0 - sidewall) * (1.0 - smoothstep(0.2, 1.2, 32.0 * fwidth(tyreAngle)));
      float tyreBead = (1.0 - smoothstep(0.008, 0.022, abs(length(tyrePoint.yz) - 0.87))) * sidewall;
      diffuseColor.rgb *= 1.0 - 0.26 * tyreGroove + 0.1 * tyreBead;`,
    normal_fragment_maps: "normal = bumpedNormal(normal, -vViewPosition, 0.0005 * tyreBead - 0.0016 * tyreGroove);",
  },
};

function finishWith(material: Material, patch: ShaderPatch): void {
  patchShader(material, patch).needsUpdate = true;
  material.userData.fieldFinish = true;
}

/** Road dust towards the sills, and fine chips. */
export function applyBodyFinish(material: MeshStandardMaterial): void {
  finishWith(material, bodyFinish);
}

export function applyRoadGlass(material: MeshStandardMaterial): void {
  material.setValues(glassSurface);
  material.userData.glassDetail = 3;
  finishWith(material, glassFinish);
}

/** Grooves and a bead for a tyre whose axle is x. */
export function applyTyreTread<Tyre extends Material>(material: Tyre, radius: number): Tyre {
  material.userData.tireDetail = 4;
  return patchShader(material, { ...tyreTread, uniforms: { tyreRadius: { value: radius } } });
}
