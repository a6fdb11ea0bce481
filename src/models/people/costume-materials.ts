import { MeshPhysicalMaterial, MeshStandardMaterial } from "three";
import { patchShader, type ShaderPatch } from "../../drawing/shaders/shader-patch";
import { passSurfacePoint, solidNoiseGlsl, surfacePoint } from "../vehicles/surface-patches";

export type CostumeKind = keyof typeof costumePalette;

export const costumePalette = {
  cloth: { color: 0x364d4b, roughness: 0.94, metalness: 0, sheen: 0.24 },
  webbing: { color: 0x595a4f, roughness: 0.96, metalness: 0, sheen: 0.13 },
  armor: { color: 0x303632, roughness: 0.7, metalness: 0.18, sheen: 0 },
  leather: { color: 0x222724, roughness: 0.84, metalness: 0, sheen: 0 },
  metal: { color: 0x868b80, roughness: 0.39, metalness: 0.78, sheen: 0 },
  skin: { color: 0xa87860, roughness: 0.93, metalness: 0, sheen: 0 },
} as const;
const fabricSheen = { sheenColor: 0xb9c4bd, sheenRoughness: 0.86 } as const;

/** How high each kind's surface stands, in metres; fabric has its fibres instead. */
const reliefHeights: Readonly<Partial<Record<CostumeKind, string>>> = {
  leather: "0.0008",
  armor: "0.0003",
  metal: "0.0003",
};

/** What a field-response material reads from each vertex: (roughness, metalness, fabric) and the light it gives. */
const responseVaryings = "varying vec3 vCostumeSurface;\nvarying vec3 vCostumeGlow;";
const passResponse = {
  head: `attribute vec3 costumeSurface;\nattribute vec3 costumeGlow;\n${responseVaryings}`,
  begin_vertex: "vCostumeSurface = costumeSurface; vCostumeGlow = costumeGlow;",
};

const costumeMaths = `${solidNoiseGlsl("12.9898, 78.233, 37.719")}
/** Small where few pixels cover much of the surface, so that relief can fade. */
float costumePixelArea(vec3 facing, vec3 viewPoint) {
  return abs(dot(facing, cross(dFdx(viewPoint), dFdy(viewPoint))));
}`;

const isFabric = (kind: CostumeKind) => kind === "cloth" || kind === "webbing";
const isHard = (kind: CostumeKind) => kind === "armor" || kind === "metal";

/** Kinds of one name have the same code. */
function codeName(kind: CostumeKind): string {
  if (isFabric(kind)) return "fabric";
  return isHard(kind) ? "hard" : kind;
}

function colorCode(kind: CostumeKind, fabric: string): string {
  const lines = [
    "float costumeWear = solidNoise(37.0 * vSurfacePoint), costumeDust = solidNoise(9.0 * vSurfacePoint);",
    `diffuseColor.rgb *= mix(${kind === "skin" ? "0.94" : "0.68"}, 1.08, costumeWear);`,
  ];
  if (isFabric(kind)) {
    lines.push(`
      float costumeFold = solidNoise(vSurfacePoint * vec3(13.0, 21.0, 11.0));
      diffuseColor.rgb *= mix(0.89, 1.04, smoothstep(0.24, 0.78, costumeFold));
      vec2 weave = 1900.0 * vSurfacePoint.xy, weaveRate = fwidth(weave);
      float weaveSeen = (1.0 - smoothstep(0.4, 2.4, max(weaveRate.x, weaveRate.y))) * ${fabric};
      diffuseColor.rgb *= 1.0 - 0.065 * (0.5 + 0.5 * sin(weave.x) * sin(weave.y)) * weaveSeen;`);
  }
  if (isHard(kind)) {
    lines.push(`
      float costumeScratch = smoothstep(0.87, 0.97, solidNoise(vSurfacePoint * vec3(15.0, 700.0, 60.0)));
      diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.23, 0.25, 0.23), 0.38 * costumeScratch);`);
  }
  if (kind !== "skin") {
    lines.push(
      "diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.20, 0.18, 0.14), 0.21 * smoothstep(0.57, 0.88, costumeDust));",
    );
  }
  return lines.join("\n");
}

function normalCode(kind: CostumeKind, fabric: string): string {
  if (isFabric(kind)) {
    return `
      vec2 fibre = 900.0 * vSurfacePoint.xy, fibreRate = fwidth(fibre);
      float fibreHeight = 0.000055 * sin(fibre.x) * sin(fibre.y) * ${fabric};
      fibreHeight *= 1.0 - smoothstep(0.3, 1.8, max(fibreRate.x, fibreRate.y));
      fibreHeight *= min(1.0, costumePixelArea(normal, vViewPosition) / 0.00001);
      normal = bumpedNormal(normal, vViewPosition, fibreHeight);`;
  }
  const height = reliefHeights[kind];
  if (!height) return "";
  return `
    if (costumePixelArea(normal, vViewPosition) > 0.0000001) {
      normal = bumpedNormal(normal, -vViewPosition, ${height} * (costumeWear - 0.5));
    }`;
}

function costumePatch(kind: CostumeKind, fieldResponse: boolean): ShaderPatch {
  const fabric = fieldResponse ? "vCostumeSurface.z" : "1.0";
  const roughness = fieldResponse ? "vCostumeSurface.x" : "roughnessFactor";
  const foldRoughness = isFabric(kind) ? " + 0.05 * (costumeFold - 0.5)" : "";
  const response = {
    // A plain zero lets a phone's compiler drop all that only metal needs: with it, cloth overflows the card's registers.
    metalnessmap_fragment: `metalnessFactor = ${isHard(kind) ? "vCostumeSurface.y" : "0.0"};`,
    emissivemap_fragment: "totalEmissiveRadiance = vCostumeGlow;",
    ...(isFabric(kind) && { lights_physical_fragment: "material.sheenColor *= vCostumeSurface.z;" }),
  };
  return {
    key: `rovan-costume-v5-${codeName(kind)}${fieldResponse ? "-field-response-v1" : ""}`,
    vertex: {
      head: `${passSurfacePoint.head}\n${fieldResponse ? passResponse.head : ""}`,
      begin_vertex: `${passSurfacePoint.begin_vertex}\n${fieldResponse ? passResponse.begin_vertex : ""}`,
    },
    fragment: {
      head: `${surfacePoint}\n${fieldResponse ? responseVaryings : ""}\n${costumeMaths}`,
      color_fragment: colorCode(kind, fabric),
      roughnessmap_fragment: `
        roughnessFactor = clamp(${roughness} + 0.12 * (costumeWear - 0.5)${foldRoughness}, 0.2, 1.0);`,
      normal_fragment_maps: normalCode(kind, fabric),
      ...(fieldResponse && response),
    },
  };
}

/**
 * A new material that wears and gathers dust; the caller owns it, may rename and recolour it, but can't clone it.
 * With a field response, colour, finish and glow lie in the geometry's `color`, `costumeSurface` and `costumeGlow`.
 */
export function heroCostumeMaterial(kind: CostumeKind, fieldResponse = false): MeshStandardMaterial {
  const { sheen, ...finish } = costumePalette[kind];
  const name = `Rovan-${kind}`;
  const material = sheen
    ? new MeshPhysicalMaterial({ name, ...finish, sheen, ...fabricSheen })
    : new MeshStandardMaterial({ name, ...finish });
  return patchShader(material, costumePatch(kind, fieldResponse));
}
