import { Group, type Object3D, PlaneGeometry } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { type FuelDrum, fuelDrumConfig } from "../../combat/hazards/fuel-drums";
import { type FirePatch, groundFireConfig } from "../../combat/hazards/ground-fire";
import type { Point } from "../../core/geometry";
import { enemyKindTable } from "../../core/tables";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, LiveList } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { flatQuad } from "../../drawing/shapes/ground-shapes";
import { burningPoolMaterial, fireSheetMaterial, sheetStyle } from "./fuel-fire-shaders";

/** `reserve` sheets are kept from the ground's flames while an explosion needs them. */
const sheetBudget = { high: 192, low: 128, reserve: 48 } as const;
const burningConfig = { capacity: 12, life: 0.7 } as const; // s
const burstConfig = { capacity: 8, life: 2.4, fireball: 0.85, smokeFrom: 0.12, flight: 0.65, landings: 13 } as const; // s
const patchFlameHeight = { barrel: 1.8, flame: 1.1 } as const; // m
const reducedFire = { speed: 0.35, spread: 0.65 } as const; // shares
/** Spreads any number of things evenly around a point. */
const goldenTurn = 2.4; // rad

interface Burst extends Point {
  age: number; // s
  landings: readonly Point[];
}

interface Burning {
  enemy?: Enemy;
  life: number; // s
}

const nothing: readonly never[] = [];

/** Burning drums, ground and enemies, and fireballs. */
export class FuelFire {
  readonly root = new Group();
  private readonly time = { value: 0 };
  private readonly bursts = new LiveList<Burst>(burstConfig.capacity, () => ({
    x: 0,
    z: 0,
    age: 0,
    landings: nothing,
  }));
  private readonly burning = new LiveList<Burning>(burningConfig.capacity, () => ({ life: 0 }));
  private drums: readonly FuelDrum[] = nothing;
  private patches: readonly FirePatch[] = nothing;
  private low = false;
  private reduced = false;
  private clock = 0;

  readonly sheets = new InstancePool({
    name: "fuel-flames-smoke-splash",
    geometry: new PlaneGeometry(),
    material: fireSheetMaterial(this.time),
    capacity: sheetBudget.high,
    order: drawOrder.fire,
    buffers: { fireStyle: 4 },
  });
  private readonly pools = new InstancePool({
    name: "burning-fuel-pools",
    geometry: flatQuad(),
    material: burningPoolMaterial(this.time),
    capacity: groundFireConfig.capacity,
    order: drawOrder.embers,
    buffers: { fireHeat: 1 },
  });

  constructor() {
    this.root.name = "pooled-fuel-fire";
    this.root.add(this.sheets.mesh, this.pools.mesh);
  }

  /** What the next `update` draws. */
  setState(drums: readonly FuelDrum[], patches: readonly FirePatch[], lowQuality: boolean, reduced: boolean): void {
    this.drums = drums;
    this.patches = patches;
    this.low = lowQuality;
    this.reduced = reduced;
  }

  burn(enemy: Enemy): void {
    if (enemy.hp <= 0 || enemy.kind === "founder") return;
    const entry = this.burningEntry(enemy.id) ?? this.burning.takeOrOldest();
    entry.enemy = enemy;
    entry.life = burningConfig.life;
  }

  /** `landings` are the points to which burning fuel flies. */
  explode(x: number, z: number, landings: readonly Point[]): void {
    const burst = this.bursts.takeOrOldest();
    burst.x = x;
    burst.z = z;
    burst.age = 0;
    burst.landings = landings.slice(0, burstConfig.landings);
  }

  /** Places the sheets in the order of their claim to the budget. */
  update(dt: number): void {
    const { burning, bursts, patches } = this;
    const step = safeStep(dt);
    burning.advance(step, burnsOn);
    bursts.advance(step, ageBurst);
    this.clock += step;
    this.time.value = this.clock * (this.reduced ? reducedFire.speed : 1);

    const patchCount = Math.min(patches.length, groundFireConfig.capacity);
    this.sheets.begin();
    this.pools.begin();
    for (let index = 0; index < burning.count; index++) this.drawBurning(burning.records[index]);
    for (const drum of this.drums) if (drum.phase === "burning") this.drawDrum(drum);
    for (let index = 0; index < patchCount; index++) this.drawPatch(patches[index]);
    for (let index = 0; index < bursts.count; index++) this.drawBurst(bursts.records[index]);
    for (let index = 0; index < patchCount && !this.low; index++) this.drawPatchSmoke(patches[index]);
    this.sheets.end();
    this.pools.end();
  }

  clear(): void {
    this.bursts.clear();
    this.burning.clear();
    this.sheets.clear();
    this.pools.clear();
    this.drums = this.patches = nothing;
    this.clock = this.time.value = 0;
  }

  dispose(): void {
    this.clear();
    this.sheets.dispose();
    this.pools.dispose();
  }

  diagnostics() {
    return {
      patches: this.pools.count,
      sheets: this.sheets.count,
      bursts: this.bursts.count,
      burning: this.burning.count,
      capacity: sheetBudget.high,
      batches: this.root.children.length,
      clock: this.clock,
    };
  }

  private get limit(): number {
    return this.low ? sheetBudget.low : sheetBudget.high;
  }

  private burningEntry(id: number): Burning | undefined {
    const { records, count } = this.burning;
    for (let index = 0; index < count; index++) if (records[index].enemy?.id === id) return records[index];
  }

  private sheet(style: keyof typeof sheetStyle, pose: Object3D, opacity: number, seed: number, heat = 0): void {
    if (opacity <= 0 || this.sheets.count >= this.limit) return;
    this.sheets.add(pose);
    this.sheets.write("fireStyle", sheetStyle[style], opacity, seed, heat);
  }

  private drawBurning({ enemy, life }: Burning): void {
    if (!enemy) return;
    const { id, x, z, kind } = enemy;
    const height = Math.min(2.3, 1.15 * enemyKindTable[kind].size);
    const opacity = 0.8 * Math.min(1, 3 * life);
    this.sheet("flame", poseAt(x - 0.2, 0.65 * height, z, 0.55 * height, height), opacity, id);
    this.sheet("flame", poseAt(x + 0.2, 0.65 * height, z, 0.55 * height, height), opacity, id + 9);
  }

  private drawDrum({ id, x, z, fuse }: FuelDrum): void {
    const burnt = 1 - fuse / fuelDrumConfig.fuse;
    for (let index = 0; index < 3; index++) {
      const pose = poseAt(x, 1.15 + 0.32 * burnt, z, 0.65 + 0.35 * burnt, 1.05 + 1.1 * burnt);
      this.sheet("flame", moveOut(pose, 2.1 * index + id, 0.22), 0.9, 7 * id + index);
    }
    this.sheet("smoke", poseAt(x + 0.1, 1.9 + 0.9 * burnt, z, 1 + 0.8 * burnt, 1.4 + burnt), 0.45, id);
  }

  private drawPatch(patch: FirePatch): void {
    const { x, z, radius, remaining, source } = patch;
    const heat = Math.min(1, remaining / 0.8);
    this.pools.add(poseAt(x, 0.052, z, 2 * radius));
    this.pools.write("fireHeat", heat);
    if (this.bursts.count > 0 && this.sheets.count >= this.limit - sheetBudget.reserve) return;
    const seed = seedAt(patch);
    for (let index = 0; index < (this.low ? 2 : 3); index++) {
      const height = patchFlameHeight[source] * (1 + 0.12 * Math.sin(3 * this.time.value + seed + index)) * heat;
      const pose = poseAt(x, 0.12 + 0.45 * height, z, 0.85 * radius, height);
      moveOut(pose, goldenTurn * index + seed, (index === 0 ? 0.12 : 0.5) * radius);
      this.sheet("groundFlame", pose, 0.85 * heat, seed + 5 * index);
    }
  }

  private drawPatchSmoke(patch: FirePatch): void {
    this.sheet(
      "smoke",
      poseAt(patch.x + 0.3, 1.5, patch.z, 2, 2.6),
      0.25 * Math.min(1, patch.remaining),
      seedAt(patch),
    );
  }

  /** The smoke goes first, so that the fire burns in front of it. */
  private drawBurst(burst: Burst): void {
    const directions = this.low ? 3 : 5;
    if (burst.age > burstConfig.smokeFrom) {
      for (let index = 0; index < directions; index++) this.drawBurstSmoke(burst, index);
    }
    for (let index = directions - 1; index >= 0; index--) this.drawFireball(burst, index);
    if (this.reduced || burst.age >= burstConfig.flight) return;
    for (const landing of burst.landings) this.drawEmber(burst, landing);
  }

  private drawBurstSmoke(burst: Burst, index: number): void {
    const { x, z, age } = burst;
    const pose = moveOut(poseAt(x, 1.3 + 2 * age, z, 2 + 2 * age, 2 + 2.6 * age), goldenTurn * index, 0.5 * age);
    const opacity = 0.65 * Math.min(1, 4 * age) * (1 - age / burstConfig.life);
    this.sheet("smoke", pose, opacity, seedAt(burst) + 11 * index);
  }

  private drawFireball(burst: Burst, index: number): void {
    const { x, z, age } = burst;
    const size = (1.5 + 4 * Math.min(age, 0.75)) * (index === 0 ? 1.2 : 0.85);
    const distance = (0.3 + 3.8 * Math.min(age, 0.55)) * (this.reduced ? reducedFire.spread : 1);
    const pose = moveOut(poseAt(x, 0.9 + 2.2 * age, z, size, 1.15 * size), goldenTurn * index, distance);
    const opacity = 0.9 * (1 - age / burstConfig.fireball);
    this.sheet("fireball", pose, opacity, seedAt(burst) + 7 * index, Math.max(0, 1 - 2 * age));
  }

  private drawEmber({ x, z, age }: Burst, landing: Point): void {
    const flown = age / burstConfig.flight;
    const height = 0.25 + 2.4 * Math.sin(Math.PI * flown);
    const pose = poseAt(x + flown * (landing.x - x), height, z + flown * (landing.z - z), 0.35, 0.9);
    this.sheet("flame", pose, 1 - 0.4 * flown, seedAt(landing));
  }
}

function burnsOn(entry: Burning, step: number): boolean {
  return ageSlot(entry, step) && entry.enemy !== undefined && entry.enemy.hp > 0;
}

function ageBurst(burst: Burst, step: number): boolean {
  burst.age += step;
  return burst.age <= burstConfig.life;
}

function seedAt({ x, z }: Point): number {
  return 3 * x + 7 * z;
}

function moveOut(pose: Object3D, angle: number, distance: number): Object3D {
  pose.position.x += distance * Math.sin(angle);
  pose.position.z += distance * Math.cos(angle);
  return pose;
}
