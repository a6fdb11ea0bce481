import type { Material, Mesh, Object3D } from "three";
import { clampNumber } from "../../core/geometry";
import type { VehicleKind } from "../../core/tables";
import type { Triple } from "../../drawing/measures";
import { patchShader, type ShaderPatch } from "../../drawing/shaders/shader-patch";
import { materialsOf } from "../../drawing/shapes/meshes";
import { isPlainSurface, visitBodywork } from "./finish";
import { passSurfacePoint, surfacePoint } from "./surface-patches";

const wearConfig = { critical: 0.15, damaged: 0.35, scuffed: 0.7 } as const; // share of armour left, at most
const neverWorn = /glass|lamp|light|rubber|tire|tyre|smoked/i;

const underTheHood: Triple = [0, 1.15, 1.35];
const enginePoints: Readonly<Partial<Record<VehicleKind, Triple>>> = {
  motorcycle: [0, 0.82, -0.12],
  mech: [0, 2.5, -0.72],
  tank: [0, 1.15, -1.5],
  r8: [0, 1.15, -1.45],
};

// At a later chunk than the finish's colour and roughness, so that it lies on top of both.
const armorWear: ShaderPatch = {
  key: "armor-wear-v1",
  vertex: passSurfacePoint,
  fragment: {
    head: `${surfacePoint}\nuniform float armorWear;`,
    metalnessmap_fragment: `
      vec3 worn = vSurfacePoint;
      float wearShown = smoothstep(0.16, 0.92, armorWear);
      float wearPatch = sin(7.2 * worn.x + 3.7 * worn.z) * sin(8.1 * worn.y - 5.8 * worn.z);
      float wearCell = fract(sin(dot(floor(worn * vec3(24.0, 11.0, 24.0)), vec3(12.8, 79.2, 41.6))) * 43758.5);
      float scrape = abs(sin(96.0 * (worn.y + 0.22 * worn.x + 0.1 * worn.z) + 3.0 * wearCell));
      float scrapeBlur = max(0.04, 1.2 * fwidth(scrape));
      float scrapeLine = 1.0 - smoothstep(0.12 - scrapeBlur, 0.12 + scrapeBlur, scrape);
      float scuff = smoothstep(0.5 - 0.5 * wearShown, 0.78 - 0.36 * wearShown, wearPatch) * wearShown;
      float bareMetal = scuff * scrapeLine * smoothstep(0.35, 0.7, wearCell);
      diffuseColor.rgb = mix(diffuseColor.rgb, 0.32 * diffuseColor.rgb + vec3(0.025, 0.025, 0.023), 0.85 * scuff);
      diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.2, 0.23, 0.22), 0.88 * bareMetal);
      roughnessFactor = mix(mix(roughnessFactor, 0.92, scuff), 0.48, bareMetal);
      metalnessFactor = mix(metalnessFactor, 0.76, bareMetal);`,
    // In the street the paint's chips are too small to tell from its coat, and lighting both overflows phones' registers.
    clearcoat_normal_fragment_begin: `
      #ifdef USE_CLEARCOAT
        clearcoatNormal = normal;
      #endif`,
  },
};

type WearStage = "fresh" | "scuffed" | "damaged" | "critical";

interface Wear {
  wear: number; // 0 to 1
  stage: WearStage;
  smoke: number; // 0 to 1
}

/** Where a worn vehicle smokes, in the model's space. */
export function engineSmokePoint(kind: VehicleKind): Triple {
  return enginePoints[kind] ?? underTheHood;
}

function stageAt(left: number): WearStage {
  if (left <= wearConfig.critical) return "critical";
  if (left <= wearConfig.damaged) return "damaged";
  return left <= wearConfig.scuffed ? "scuffed" : "fresh";
}

export function wearStage(armor: number): Wear {
  const left = Number.isFinite(armor) ? clampNumber(armor, 0, 1) : 1;
  return { wear: 1 - left, stage: stageAt(left), smoke: Math.max(0, 1 - left / wearConfig.damaged) };
}

function showsWear(material: Material): boolean {
  return isPlainSurface(material) && !material.transparent && !neverWorn.test(material.name);
}

/** Shows a ridden vehicle's damage on copies of its materials, so that parked ones of its kind stay clean. */
export class VehicleWear {
  stage: WearStage = "fresh";
  private readonly wear = { value: 0 };
  private readonly copies = new Map<Material, Material>();
  private readonly ownMaterials = new Map<Mesh, Mesh["material"]>();

  attach(model: Object3D): void {
    this.release();
    visitBodywork(model, (mesh) => {
      const { material } = mesh;
      if (!materialsOf(mesh).some(showsWear)) return;
      this.ownMaterials.set(mesh, material);
      mesh.material = Array.isArray(material) ? material.map((each) => this.worn(each)) : this.worn(material);
    });
  }

  update(armor: number): Wear {
    const record = wearStage(armor);
    this.wear.value = record.wear;
    this.stage = record.stage;
    return record;
  }

  release(): void {
    for (const [mesh, material] of this.ownMaterials) mesh.material = material;
    for (const copy of this.copies.values()) copy.dispose();
    this.ownMaterials.clear();
    this.copies.clear();
    this.update(1);
  }

  diagnostics(): { materials: number; wear: number; stage: WearStage } {
    return { materials: this.copies.size, wear: this.wear.value, stage: this.stage };
  }

  private worn(source: Material): Material {
    if (!showsWear(source)) return source;
    let copy = this.copies.get(source);
    if (!copy) {
      copy = source.clone();
      copy.name = `${source.name} / active armor wear`;
      copy.onBeforeCompile = source.onBeforeCompile;
      copy.customProgramCacheKey = () => source.customProgramCacheKey();
      this.copies.set(source, patchShader(copy, { ...armorWear, uniforms: { armorWear: this.wear } }));
    }
    return copy;
  }
}
