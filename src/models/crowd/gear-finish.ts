import { type BufferGeometry, DoubleSide, Float32BufferAttribute, type MeshStandardMaterial } from "three";
import { patchShader, type StagePatch } from "../../drawing/shaders/shader-patch";
import { passSurfacePoint, surfacePoint } from "../vehicles/surface-patches";
import { finishMaths } from "./horde-material";

const gearReflections = 0.4;
const darkest = 0.12;

/** What a piece of gear is made of, by its vertex colour: 0 dark fabric, 1 fabric, 2 steel, 3 glass. */
export function gearSurfaceClass(r: number, g: number, b: number): 0 | 1 | 2 | 3 {
  if (g > 0.18 && b > 0.19 && g > 1.15 * r) return 3;
  if (Math.max(r, g, b) < darkest) return 0;
  return g >= 0.95 * r && b >= 0.9 * r ? 2 : 1;
}

/** The charger's: 0 dark, 1 bone, 2 steel. */
function chargerSurfaceClass(r: number, g: number, b: number): 0 | 1 | 2 {
  if (Math.max(r, g, b) < darkest) return 0;
  return r > 1.3 * b && g > 1.25 * b ? 1 : 2;
}

function finishGear(
  geometry: BufferGeometry,
  material: MeshStandardMaterial,
  finish: string,
  classOf: (r: number, g: number, b: number) => number,
  fragment: StagePatch,
): void {
  const { color } = geometry.attributes;
  const classes = Array.from({ length: color.count }, (_, vertex) =>
    classOf(color.getX(vertex), color.getY(vertex), color.getZ(vertex)),
  );
  geometry.setAttribute("equipmentSurface", new Float32BufferAttribute(classes, 1));
  material.vertexColors = true;
  material.side = DoubleSide; // a plate has a rim, but no inner face
  material.userData.finish = finish;
  const varying = "varying float vEquipmentSurface;";
  patchShader(material, {
    key: finish,
    vertex: {
      head: `${passSurfacePoint.head}\nattribute float equipmentSurface;\n${varying}`,
      begin_vertex: `${passSurfacePoint.begin_vertex}\nvEquipmentSurface = equipmentSurface;`,
    },
    fragment: {
      ...fragment,
      head: `${surfacePoint}\n${finishMaths}\n${varying}
        float isSurface(float kind) { return step(abs(vEquipmentSurface - kind), 0.5); }`,
    },
  });
}

/** Woven, scratched steel or glass, after each vertex's colour. */
export function fieldGearFinish(geometry: BufferGeometry, material: MeshStandardMaterial): void {
  material.envMapIntensity = gearReflections;
  finishGear(geometry, material, "field-gear-v3", gearSurfaceClass, {
    color_fragment: `
      vec3 gear = vSurfacePoint;
      float steel = isSurface(2.0), glass = isSurface(3.0), fabric = 1.0 - steel - glass;
      float wear = 0.5 + 0.5 * sin(79.0 * gear.y + 1.8 * sin(41.0 * gear.x)) * sin(97.0 * gear.z + 13.0 * gear.x);
      float scratchLine = 320.0 * (gear.x + 0.19 * gear.y);
      float scratch = falls(0.02, 0.1, abs(sin(scratchLine))) * falls(0.3, 1.2, fwidth(scratchLine));
      diffuseColor.rgb *= mix(0.58 + 0.22 * wear, 1.0, max(steel, glass));
      diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.23, 0.25, 0.24), 0.28 * steel * scratch);
      diffuseColor.rgb *= 1.0 - 0.12 * fabric * (1.0 - wear);`,
    roughnessmap_fragment: "roughnessFactor = mix(mix(0.93, 0.57 - 0.12 * scratch, steel), 0.24, glass);",
    metalnessmap_fragment: "metalnessFactor = 0.58 * steel;",
    normal_fragment_maps: `
      float gearRelief = (wear - 0.5) * mix(0.00055, 0.0002, steel) * (1.0 - glass);
      normal = bumpedNormal(normal, -vViewPosition, gearRelief);`,
  });
}

/** Grown bone and scratched steel. */
export function chargerGearFinish(geometry: BufferGeometry, material: MeshStandardMaterial): void {
  finishGear(geometry, material, "fitted-skarn-v2", chargerSurfaceClass, {
    color_fragment: `
      vec3 gear = vSurfacePoint;
      float bone = isSurface(1.0), steel = isSurface(2.0);
      float boneGrain = sin(94.0 * gear.x + 2.0 * sin(73.0 * gear.z)) * sin(81.0 * gear.y);
      boneGrain *= falls(0.3, 1.2, 94.0 * length(fwidth(gear)));
      float detail = falls(0.3, 1.2, 155.0 * fwidth(gear.y));
      diffuseColor.rgb *= 1.0 + bone * (0.09 * boneGrain + 0.045 * sin(155.0 * gear.y + 22.0 * gear.x) * detail);
      float scratch = falls(0.04, 0.14, abs(sin(370.0 * (gear.x + 0.2 * gear.y)))) * detail;
      diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.28, 0.3, 0.29), 0.28 * steel * scratch);`,
    roughnessmap_fragment: "roughnessFactor = mix(mix(0.96, 0.86, bone), 0.56 - 0.1 * scratch, steel);",
    metalnessmap_fragment: "metalnessFactor = 0.48 * steel;",
  });
}
