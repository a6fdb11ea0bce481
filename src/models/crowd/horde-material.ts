import type { MeshStandardMaterial } from "three";
import { cornerLight } from "../../drawing/shaders/corner-light";
import { fbmNoiseGlsl, noiseUniforms } from "../../drawing/shaders/noise";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { passSurfacePoint, surfacePoint } from "../vehicles/surface-patches";
import type { CrowdFamily } from "./families";

/** The cycler's one eye, modelled by `addCyclerEye` and painted here; metres. */
export const cyclerEyeShape = {
  center: [0, 1.94, 0.009],
  halfSize: [0.072, 0.052, 0.038],
} as const;

const hordeConfig = { roughness: 0.88, reflections: 0.46, anisotropy: 4 } as const;

/** `rises` is 0 up to `from` and 1 beyond `to`, `falls` the other way round; both are straight between, as that is cheap. */
export const finishMaths = `
float rises(float from, float to, float value) { return clamp((value - from) / (to - from), 0.0, 1.0); }
float falls(float from, float to, float value) { return rises(to, from, value); }`;

/** Dirt, and the height of the waist: both so broad that a triangle's corners are near enough for them. */
const wear = `
  vec3 body = vSurfacePoint;
  float dirt = noise(vec2(8.0 * body.x, 8.0 * body.z) + 3.0 * body.y + 13.0 * fract(crowdVariant));
  vCrowdWear = vec2(dirt, 1.09 + 0.025 * sin(38.0 * body.x + 47.0 * body.z));`;

/** Where each garment lies on the body at rest, which is 2.06 m high and faces +z. */
const masks = `
  vec3 body = vSurfacePoint;
  float aside = abs(body.x);
  float variant = fract(vCrowdVariant);
  vec3 alongX = dFdx(body), alongY = dFdy(body);
  float footprint = sqrt(max(dot(alongX, alongX), dot(alongY, alongY)));
  float front = rises(0.02, 0.11, body.z);
  float grain = noise(vec2(24.0 * body.x + 11.0 * body.z, 24.0 * body.y + 11.0 * body.z));
  float dirt = vCrowdWear.x, waist = vCrowdWear.y;
  float threads = sin(490.0 * body.x) * sin(490.0 * (body.y + body.z)) * falls(0.002, 0.012, footprint);
  float foldWave = sin(51.0 * body.y + 2.2 * sin(23.0 * body.x) + 11.0 * body.z);
  float sinew = sin(84.0 * body.y + 2.0 * sin(35.0 * body.x) + 29.0 * body.z);

  float kneeRip = falls(0.045, 0.095, distance(vec2(aside, body.y), vec2(0.15, 0.56))) * front;
  float trousers = rises(0.12, 0.17, body.y) * falls(waist, waist + 0.02, body.y) * (1.0 - 0.92 * kneeRip);
  float seam = falls(0.005, 0.013, abs(aside - 0.245)) * trousers;
  float belt = falls(0.035, 0.05, abs(body.y - 1.055)) * falls(0.4, 0.48, aside);
  float hardware = falls(0.04, 0.055, aside) * belt * front;
  float mud = falls(0.1, 0.48, body.y) * (0.2 + 0.2 * dirt);
  float scar = rises(0.94, 0.99, sin(19.0 * body.x + 31.0 * body.y + 6.0 * variant));
  scar *= rises(1.3, 1.7, body.y);`;

const shirtMasks = `
  float neckline = 1.73 - 0.13 * falls(0.035, 0.14, aside) * front;
  float shirtTorso = falls(0.26, 0.34, aside) * rises(waist - 0.04, waist + 0.015, body.y);
  shirtTorso *= falls(neckline, neckline + 0.025, body.y);
  float sleeve = rises(0.24, 0.28, aside) * falls(0.41, 0.47, aside);
  sleeve *= rises(1.36, 1.39, body.y) * falls(1.7, 1.75, body.y);
  float hole = falls(0.065, 0.13, distance(body.xy, vec2(-0.12, 1.34)) + 0.04 * grain);
  float shirt = max(shirtTorso, sleeve) * (1.0 - hole * front);
  float placket = falls(0.006, 0.018, aside) * shirt * front;`;
const noShirt = "float shirt = 0.0, placket = 0.0;";

const clothes = (folds: string) => `
  float fabric = max(trousers, shirt);
  vec3 trouserColor = variant < 0.5 ? vec3(0.052, 0.064, 0.076) : vec3(0.095, 0.08, 0.06);
  vec3 shirtColor = variant < 0.25 ? vec3(0.075, 0.16, 0.18)
    : variant < 0.5 ? vec3(0.22, 0.07, 0.055)
    : variant < 0.75 ? vec3(0.21, 0.22, 0.14) : vec3(0.1, 0.105, 0.12);
  vec3 cloth = mix(trouserColor, shirtColor, shirt) * (${folds});
  cloth *= (0.65 + 0.46 * dirt + 0.17 * grain) * (1.0 - 0.34 * seam - 0.38 * placket);
  vec3 paint = diffuseColor.rgb;
  paint = mix(paint * mix(vec3(0.88, 1.0, 0.9), vec3(1.02, 0.93, 0.85), variant), cloth, fabric);
  paint = mix(paint, vec3(0.028, 0.025, 0.022), 0.94 * belt);
  paint = mix(paint, vec3(0.28, 0.3, 0.29), hardware);`;
const plainFolds = "0.82 + 0.14 * foldWave";
const fadingFolds = "0.88 + 0.1 * foldWave * falls(0.018, 0.07, footprint)";

const shoulderStrap = `
  float strap = falls(0.045, 0.07, abs(body.x - 0.72 * (body.y - 1.34)));
  strap *= rises(1.13, 1.16, body.y) * falls(1.68, 1.74, body.y) * front;
  paint = mix(paint, vec3(0.065, 0.073, 0.062) * (0.7 + 0.4 * grain), strap);
  fabric = max(fabric, strap);`;
const chestWraps = `
  float wraps = falls(0.045, 0.08, abs(body.x + 0.85 * (body.y - 1.42)));
  wraps *= rises(1.2, 1.25, body.y) * falls(1.65, 1.7, body.y) * front;
  paint = mix(paint, vec3(0.32, 0.31, 0.235) * (0.7 + 0.3 * grain), wraps);
  fabric = max(fabric, wraps);`;
const bindings: Readonly<Partial<Record<CrowdFamily, string>>> = {
  charger: shoulderStrap,
  colossus: shoulderStrap,
  howler: chestWraps,
};

const tailoring = `
  float lapel = falls(0.018, 0.04, abs(aside - (0.06 + 0.3 * (1.66 - body.y))));
  lapel *= rises(1.38, 1.45, body.y) * falls(1.68, 1.73, body.y) * shirt * front;
  float cuff = falls(0.022, 0.045, abs(body.y - 1.39)) * rises(0.28, 0.32, aside) * shirt;
  float pocketEdge = abs(max(abs(body.x - 0.14) / 0.063, abs(body.y - 1.49) / 0.07) - 1.0);
  float pocket = falls(0.008, 0.02, pocketEdge) * shirt * front;
  float buttons = falls(0.007, 0.014, length(vec2(body.x, mod(body.y - 1.17, 0.115) - 0.0575)));
  buttons *= shirt * front * falls(0.012, 0.03, footprint);
  paint *= 1.0 - 0.22 * lapel - 0.18 * cuff - 0.12 * pocket;
  paint = mix(paint, vec3(0.3, 0.31, 0.28), 0.72 * buttons);
  float shoe = falls(0.13, 0.19, body.y);
  vec3 leather = mix(vec3(0.05, 0.046, 0.041), vec3(0.021, 0.024, 0.025), falls(0.025, 0.055, body.y));
  paint = mix(paint, leather * (0.8 + 0.35 * dirt), shoe);
  fabric *= 1.0 - shoe;`;
const bruises = `
  float bruise = rises(0.56, 0.8, 0.7 * grain + 0.3 * dirt) * rises(1.32, 1.8, body.y) * flesh;
  paint = mix(paint, paint * vec3(0.65, 0.76, 0.72), 0.38 * bruise);`;

const relief = `
  paint = mix(paint, paint * vec3(0.78, 0.84, 0.8), 0.32 * scar * flesh);
  float relief = fabric * (0.004 * foldWave + 0.0003 * threads + 0.001 * grain);
  relief += flesh * (0.0008 * grain + 0.00022 * sinew);`;
const tailoredRelief = "relief += 0.003 * lapel + 0.002 * cuff + 0.004 * buttons;";

const eyePaint = `
  float onEye = step(0.5, vCyclerEye);
  vec2 eyePlace = (body.xy - vec2(${cyclerEyeShape.center[0].toFixed(3)}, ${cyclerEyeShape.center[1]}))
    / vec2(${cyclerEyeShape.halfSize[0]}, ${cyclerEyeShape.halfSize[1]});
  float eyeRadius = length(eyePlace);
  float iris = falls(0.43, 0.49, eyeRadius) * step(${cyclerEyeShape.center[2]}, body.z);
  vec3 amber = vec3(0.38, 0.19, 0.028) * (0.85 + 0.15 * sin(37.0 * atan(eyePlace.y, eyePlace.x)));
  amber = mix(amber, vec3(0.007, 0.008, 0.006), falls(0.17, 0.23, eyeRadius));
  vec3 eyeColor = mix(vec3(0.62, 0.57, 0.36), amber, iris);
  eyeColor = mix(eyeColor, vec3(0.13, 0.047, 0.031) * (0.8 + 0.35 * grain), rises(0.66, 0.98, eyeRadius));
  paint = mix(paint, eyeColor, onEye);
  fabric *= 1.0 - onEye;
  hardware *= 1.0 - onEye;
  relief *= 1.0 - onEye;`;

/** A sculpt brings its own colours, which the library multiplies in after this; only its flesh is worked over. */
const sculptPaint = `
  paint = mix(paint, vec3(0.88 + 0.18 * grain), vSculpt.x);
  float skin = vSculpt.x * falls(0.075, 0.18, abs(vSculpt.y - 0.32));
  float decay = noise(vec2(36.0 * body.x + 15.0 * body.z, 36.0 * body.y + 15.0 * body.z));
  float vein = falls(0.025, 0.085, abs(sin(87.0 * body.y + 2.8 * sin(64.0 * body.x + 41.0 * body.z))));
  paint = mix(paint, paint * vec3(0.6, 0.72, 0.68), skin * (0.32 * decay + 0.22 * vein));
  fabric *= 1.0 - vSculpt.x;
  hardware *= 1.0 - vSculpt.x;
  relief = relief * (1.0 - vSculpt.x) + (0.0007 * decay - 0.00025 * vein) * skin;`;

function fragmentCode(family: CrowdFamily, sculpt: boolean) {
  const ordinary = family === "zombie";
  const shirted = ordinary || family === "bulwark";
  const eyed = family === "cycler";
  return {
    head: [
      surfacePoint,
      finishMaths,
      fbmNoiseGlsl,
      "varying float vCrowdVariant;\nvarying vec2 vCrowdWear;",
      eyed ? "varying float vCyclerEye;" : "",
      sculpt ? "varying vec2 vSculpt;" : "",
    ].join("\n"),
    map_fragment: [
      masks,
      shirted ? shirtMasks : noShirt,
      clothes(ordinary ? fadingFolds : plainFolds),
      bindings[family] ?? "",
      "paint = mix(paint, vec3(0.074, 0.065, 0.048), mud);",
      ordinary ? tailoring : "",
      "float flesh = 1.0 - max(fabric, hardware);",
      ordinary ? bruises : "",
      relief,
      ordinary ? tailoredRelief : "",
      eyed ? eyePaint : "",
      sculpt ? sculptPaint : "",
      "diffuseColor.rgb = paint;",
    ].join("\n"),
    roughnessmap_fragment: `
      ${sculpt ? "roughnessFactor = mix(roughnessFactor, 0.76, vSculpt.x);" : ""}
      ${sculpt ? "roughnessFactor = mix(roughnessFactor, 0.41, skin * rises(0.52, 0.82, decay) * (1.0 - 0.35 * vein));" : ""}
      roughnessFactor = mix(mix(roughnessFactor, 0.96, fabric), 0.38, hardware);
      ${ordinary ? "roughnessFactor = mix(roughnessFactor, 0.66, shoe);" : ""}
      ${eyed ? "roughnessFactor = mix(roughnessFactor, 0.2, onEye);" : ""}`,
    metalnessmap_fragment: "metalnessFactor = mix(metalnessFactor, 0.62, hardware);",
    normal_fragment_begin: "vec3 smoothNormal = normal;",
    normal_fragment_maps: `
      #ifdef USE_NORMALMAP
        normal = mix(normal, smoothNormal, 0.86 * fabric);
        ${sculpt ? "normal = mix(normal, smoothNormal, vSculpt.x);" : ""}
        ${eyed ? "normal = mix(normal, smoothNormal, onEye);" : ""}
        normal = normalize(normal);
      #endif
      normal = bumpedNormal(normal, -vViewPosition, relief);`,
  };
}

function vertexCode(family: CrowdFamily, sculpt: boolean) {
  const eyed = family === "cycler";
  return {
    head: [
      passSurfacePoint.head,
      fbmNoiseGlsl,
      "attribute float crowdVariant;\nvarying float vCrowdVariant;\nvarying vec2 vCrowdWear;",
      eyed ? "attribute float cyclerEye;\nvarying float vCyclerEye;" : "",
      sculpt ? "attribute float sculptMask;\nvarying vec2 vSculpt;" : "",
    ].join("\n"),
    begin_vertex: [
      passSurfacePoint.begin_vertex,
      "vCrowdVariant = crowdVariant;",
      eyed ? "vCyclerEye = cyclerEye;" : "",
      sculpt ? "vSculpt = vec2(sculptMask, color.r);" : "",
    ].join("\n"),
    project_vertex: wear, // when also a finisher's pieces know where they were on the body
  };
}

/** A copy of a body's material that paints torn clothes, dirt and wounds, each instance's after its `crowdVariant`. */
export function weatheredHordeMaterial(
  source: MeshStandardMaterial,
  family: CrowdFamily,
  sculpt: boolean,
): MeshStandardMaterial {
  const material = source.clone();
  material.name = `weathered-${family}`;
  material.roughness = hordeConfig.roughness;
  material.envMapIntensity = hordeConfig.reflections;
  if (material.map) material.map.anisotropy = hordeConfig.anisotropy;
  material.vertexColors ||= sculpt;
  material.userData.hordeFinish = family === "zombie" ? "ordinary-clothing-v2" : "clothing-v1";
  if (sculpt) material.userData.anatomicalVersion = 3;
  const detail = [
    `weathered-horde-${family}`,
    family === "cycler" ? "eye-v1" : "v1",
    ...(sculpt ? ["sculpt-v3"] : []),
    `surface-${family === "zombie" ? "v4" : "v3"}`,
  ];
  if (family === "zombie") patchShader(material, cornerLight);
  return patchShader(material, {
    key: detail.join("-"),
    uniforms: noiseUniforms,
    vertex: vertexCode(family, sculpt),
    fragment: fragmentCode(family, sculpt),
  });
}
