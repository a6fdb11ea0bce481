import { DodecahedronGeometry, Group, Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { acidLobPoint, acidLobProgress } from "../../combat/enemies/intents";
import { enemyKindTable } from "../../core/tables";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, freeAll, freeSlot, makeSlots, type Slot } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { effectMaterial } from "../../drawing/shaders/effect-shader";
import { flatQuad } from "../../drawing/shapes/ground-shapes";
import { bitShader, strikeKindIndex, waveShader } from "./special-attack-shaders";

type StrikeKind = keyof typeof strikeKindIndex;

interface Wave extends Slot {
  kind: StrikeKind;
  x: number;
  z: number;
  radius: number;
}

const waveConfig = { capacity: 24, widest: 8, bits: 6 } as const; // m
const globConfig = { capacity: 16, mouth: 1.7, width: 0.24, height: 0.29, color: 0xccea62 } as const; // m

const strikeLooks: Readonly<Record<StrikeKind, { color: number; duration: number; height: number }>> = {
  slam: { color: 0xb8a08b, duration: 0.85, height: 0.085 },
  acid: { color: 0xbadc61, duration: 0.85, height: 0.085 },
  summon: { color: 0xdc9ec1, duration: 1.05, height: 2.6 },
  charge: { color: 0xcab89c, duration: 0.85, height: 0.085 },
};

const nobody: readonly Enemy[] = [];
const globPlace = new Vector3();

/** The wave and debris of each special attack that lands, and the acid that is still in the air. */
export class SpecialAttackResponse {
  readonly root = new Group();
  private readonly calm = { value: 0 };
  readonly waves = new InstancePool({
    geometry: flatQuad(2, 2),
    material: effectMaterial({ ...waveShader, uniforms: { calm: this.calm } }),
    capacity: waveConfig.capacity,
    tinted: true,
    order: drawOrder.signs,
    buffers: { strikeData: 2 },
  });
  readonly bits = new InstancePool({
    geometry: new DodecahedronGeometry(),
    material: effectMaterial(bitShader),
    capacity: waveConfig.capacity * waveConfig.bits + globConfig.capacity,
    tinted: true,
    order: drawOrder.light,
    buffers: { bitAlpha: 1 },
  });
  private readonly slots = makeSlots<Wave>(waveConfig.capacity, () => ({
    life: 0,
    kind: "slam",
    x: 0,
    z: 0,
    radius: 0,
  }));
  private sources = nobody;
  private globs = 0;
  private clock = 0;

  constructor() {
    this.root.name = "special-attack-response";
    this.root.add(this.waves.mesh, this.bits.mesh);
  }

  strike(kind: StrikeKind, x: number, z: number, radius: number): boolean {
    if (!Number.isFinite(x + z + radius) || radius <= 0) return false;
    const wave = freeSlot(this.slots);
    if (!wave) return false;
    wave.kind = kind;
    wave.x = x;
    wave.z = z;
    wave.radius = Math.min(radius, waveConfig.widest);
    wave.life = strikeLooks[kind].duration;
    return true;
  }

  /** Names the enemies whose acid the next updates draw. */
  telegraph(enemies: readonly Enemy[]): void {
    this.sources = enemies;
  }

  update(dt: number, reduced: boolean): void {
    const step = safeStep(dt);
    this.clock += step;
    this.calm.value = reduced ? 1 : 0;
    this.waves.begin();
    this.bits.begin();
    this.globs = 0;
    for (const wave of this.slots) if (ageSlot(wave, step)) this.addWave(wave, reduced);
    for (const enemy of this.sources) if (enemy.kind === "spitter") this.addGlob(enemy);
    this.waves.end();
    this.bits.end();
  }

  clear(): void {
    freeAll(this.slots);
    this.sources = nobody;
    this.globs = this.clock = 0;
    this.waves.clear();
    this.bits.clear();
  }

  dispose(): void {
    this.clear();
    this.waves.dispose();
    this.bits.dispose();
  }

  diagnostics() {
    const { waves, bits, globs, clock } = this;
    return {
      waves: waves.count,
      debris: bits.count - globs,
      globs,
      capacity: waves.capacity,
      globCapacity: globConfig.capacity,
      drawBatches: 2,
      clock,
    };
  }

  private addWave(wave: Wave, reduced: boolean): void {
    const { color, duration, height } = strikeLooks[wave.kind];
    const age = 1 - wave.life / duration;
    this.waves.add(poseAt(wave.x, height, wave.z, wave.radius), color);
    this.waves.write("strikeData", strikeKindIndex[wave.kind], age);
    if (reduced || wave.kind === "summon") return;
    for (let bit = 0; bit < waveConfig.bits; bit++) this.addDebris(wave, age, bit);
  }

  /** Bits come in three weights; each flies outward, up and down again. */
  private addDebris({ kind, x, z, radius }: Wave, age: number, bit: number): void {
    const weight = bit % 3;
    const bearing = (2 * Math.PI * bit) / waveConfig.bits + 0.37;
    const out = radius * (0.12 + 0.8 * age);
    const height = Math.max(0.04, Math.sin(Math.PI * age) * (0.6 + 0.25 * weight));
    const size = (kind === "acid" ? 0.17 : 0.12 + 0.035 * weight) * (1 - 0.55 * age);
    const pose = poseAt(x + out * Math.sin(bearing), height, z + out * Math.cos(bearing), size);
    pose.rotation.set(age * (bit + 1), bearing, 3 * age);
    this.bits.add(pose, strikeLooks[kind].color);
    this.bits.write("bitAlpha", 1 - age);
  }

  private addGlob(spitter: Enemy): void {
    const { capacity, mouth, width, height, color } = globConfig;
    const progress = acidLobProgress(spitter.intent);
    if (progress < 0 || this.globs === capacity) return;
    const { x, y, z } = acidLobPoint(spitter, progress, globPlace, mouth * enemyKindTable.spitter.size);
    this.bits.add(poseAt(x, y, z, width, height).rotateY(spitter.angle), color);
    this.bits.write("bitAlpha", 1);
    this.globs++;
  }
}
