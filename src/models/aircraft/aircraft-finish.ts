import {
  Color,
  Group,
  type Material,
  MeshStandardMaterial,
  type MeshStandardMaterialParameters,
  type Object3D,
} from "three";
import { sides, tipForward, upTo } from "../../drawing/measures";
import { patchShader, type StagePatch } from "../../drawing/shaders/shader-patch";
import { mergeMeshesByMaterial } from "../../drawing/shapes/merging";
import { materialsOf, meshesOf } from "../../drawing/shapes/meshes";
import { addBox, addCylinder, addLump, addRing } from "../../drawing/shapes/placing";
import { isPlainSurface } from "../vehicles/finish";
import { passSurfacePoint, surfacePoint } from "../vehicles/surface-patches";

type SurfaceClass = "glass" | "paint" | "alloy" | "rubber";

const hardwareName = "aircraft-service-hardware";
const alloyName = "brushed alloy";
const surfaceClasses = new Map<string, SurfaceClass>([
  ["smoked cockpit", "glass"],
  ["olive ceramic", "paint"],
  ["panel edge", "paint"],
  [alloyName, "alloy"],
]);

const panelSeams = /* glsl */ `
  vec2 panel = vSurfacePoint.xz * vec2(3.0, 2.0);
  vec2 panelBlur = fwidth(panel);
  vec2 toSeam = 0.5 - abs(fract(panel) - 0.5);
  vec2 onSeam = (1.0 - smoothstep(vec2(0.008), 0.016 + panelBlur, toSeam)) * (1.0 - smoothstep(0.15, 0.5, panelBlur));
  float seam = max(onSeam.x, onSeam.y);
  float toRivet = length(vec2((toSeam.x - 0.08) / 3.0, (fract(5.0 * panel.y) - 0.5) / 10.0));
  float rivet = (1.0 - smoothstep(0.005, 0.011, toRivet)) * grainShown;
  diffuseColor.rgb *= (1.0 - 0.13 * seam) * (1.0 + 0.09 * rivet);
  relief -= 0.0003 * seam;`;

/** Grime on belly and tail, and a grain that tints by a share and stands out by metres. */
function wornSkin(tint: number, relief: number, panels = ""): StagePatch {
  return {
    color_fragment: /* glsl */ `
      diffuseColor.rgb *= 1.0 - 0.055 * (1.0 - smoothstep(-0.48, 0.1, vSurfacePoint.y));
      diffuseColor.rgb *= 1.0 - 0.018 * (1.0 - smoothstep(-1.7, -0.85, vSurfacePoint.z));
      float grainShown = 1.0 - smoothstep(0.003, 0.026, length(fwidth(vSurfacePoint)));
      float grain = grainShown * sin(dot(vSurfacePoint.xz, vec2(137.0, 53.0))) * sin(dot(vSurfacePoint.yz, vec2(97.0, -71.0)));
      diffuseColor.rgb *= 1.0 + ${tint} * grain;
      float relief = ${relief} * grain;
      ${panels}`,
    normal_fragment_maps: "normal = bumpedNormal(normal, -vViewPosition, relief);",
  };
}

const finishes: Record<SurfaceClass, { settings: MeshStandardMaterialParameters; skin: StagePatch }> = {
  glass: {
    settings: { color: new Color(0.052, 0.12, 0.15), metalness: 0.12, roughness: 0.095, envMapIntensity: 1.25 },
    skin: { color_fragment: "diffuseColor.rgb *= mix(0.74, 1.06, smoothstep(-0.2, 0.65, vSurfacePoint.y));" },
  },
  paint: {
    settings: { roughness: 0.43, metalness: 0.42, envMapIntensity: 0.8 },
    skin: wornSkin(0.014, 0.00014, panelSeams),
  },
  alloy: { settings: { roughness: 0.32, envMapIntensity: 0.9 }, skin: wornSkin(0.022, 0.00005) },
  rubber: { settings: {}, skin: wornSkin(0.014, 0.00005) },
};

export function materialsUnder(model: Object3D): Material[] {
  return [...new Set(meshesOf(model).flatMap(materialsOf))];
}

/** Glass, panelled paint and brushed metal for a detailed airframe, each known by its material's name. */
export function applyAircraftFinish(model: Object3D): void {
  model.userData.aircraftGraphicsVersion = 3;
  for (const material of materialsUnder(model)) {
    if (!(material instanceof MeshStandardMaterial) || material.userData.aircraftFinish) continue;
    const surface = surfaceClasses.get(material.name) ?? "rubber";
    const { settings, skin } = finishes[surface];
    Object.assign(material.userData, { aircraftFinish: 3, fieldFinish: true });
    material.setValues(settings);
    if (!isPlainSurface(material)) continue;
    const fragment = { head: surfacePoint, ...skin };
    patchShader(material, { key: `aircraft-finish-v3-${surface}`, vertex: passSurfacePoint, fragment });
  }
}

function addRivets(parts: Group, alloy: Material, count: number, x: number, y: number, z: number, pitch: number): void {
  for (const step of upTo(count)) addLump(parts, alloy, [0.012, 0.012, 0.012], [x, y, z + pitch * step]);
}

function addPlaneHardware(parts: Group, alloy: Material): void {
  for (const side of sides) {
    for (const vane of upTo(8)) addBox(parts, alloy, [0.012, 0.012, 0.19], [side * (1.85 + 0.23 * vane), -0.05, -0.74]);
    addRivets(parts, alloy, 5, 0.57 * side, 0.08, -0.45, 0.27);
  }
}

function addGunshipHardware(parts: Group, alloy: Material): void {
  for (const y of [1.08, 1.2, 1.31]) addRing(parts, alloy, [0.17, 0.028], [0, y, -0.3], tipForward);
  addRing(parts, alloy, [0.105, 0.016], [0, -0.64, 1.705]);
  for (const side of sides) {
    addCylinder(parts, alloy, 0.018, 0.4, [0.16 * side, 1.25, -0.3], [0, 0, 0.25 * side]);
    for (const louvre of upTo(5)) addBox(parts, alloy, [0.018, 0.035, 0.3], [0.65 * side, 0.9, -0.75 + 0.12 * louvre]);
    addRing(parts, alloy, [0.125, 0.022], [0.42 * side, 0.84, -1.7]);
    addRivets(parts, alloy, 7, 0.933 * side, 0.53, -0.8, 0.19);
  }
}

/** Small metal parts for a plain airframe, as one mesh of its own alloy. */
export function addAircraftHardware(model: Object3D, isPlane: boolean): void {
  const alloy = materialsUnder(model).find(({ name }) => name === alloyName);
  if (!alloy || model.getObjectByName(hardwareName)) return;
  const parts = new Group();
  (isPlane ? addPlaneHardware : addGunshipHardware)(parts, alloy);
  mergeMeshesByMaterial(parts);
  const [hardware] = parts.children;
  hardware.name = hardwareName;
  hardware.userData.hardwareVersion = 1;
  model.add(hardware);
}
