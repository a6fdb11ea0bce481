import { Group, IcosahedronGeometry, MeshStandardMaterial, PlaneGeometry, type ShaderMaterial } from "three";
import type { WeaponKind } from "../../core/tables";
import { atRest, fly, launch } from "../../drawing/pools/flight";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, freeAll, freeSlot, makeSlots } from "../../drawing/pools/slots";
import { longestStep, safeStep } from "../../drawing/pools/time-step";
import { effectMaterial } from "../../drawing/shaders/effect-shader";
import { flatQuad } from "../../drawing/shapes/ground-shapes";

const shotHeight = 1.4; // m
const flashConfig = { capacity: 12, life: 0.065, ahead: 0.92 } as const; // s, m
const reducedFlash = { width: 0.65, length: 0.6, alpha: 0.32 } as const; // shares
const markConfig = {
  capacity: 32,
  low: 12,
  life: 8,
  fade: 2,
  fresh: 0.15,
  apart: 0.45,
  lift: 0.025,
  size: 0.32,
} as const; // s, m
const chipConfig = {
  capacity: 64,
  perHit: 4,
  low: 2,
  life: 0.65,
  fade: 0.15,
  gravity: 9,
  spin: 7,
  floor: 0.05,
} as const;

/** The weapons that flash, and how large (m). */
const muzzleFlashWeapons: Readonly<Partial<Record<WeaponKind, { width: number; length: number }>>> = {
  rifle: { width: 0.34, length: 0.9 },
  machinegun: { width: 0.55, length: 0.72 },
  shotgun: { width: 0.8, length: 1 },
  rocket: { width: 0.46, length: 1.15 },
};

const blankFlash = () => ({ life: 0, x: 0, y: 0, z: 0, angle: 0, width: 0, length: 0, color: 0 });
const blankMark = () => ({ life: 0, x: 0, z: 0, nx: 0, nz: 1 });
const blankChip = () => ({ ...atRest(), life: 0, spin: 0 });
type WallMark = ReturnType<typeof blankMark>;

/** Muzzle flashes, and the marks and chips of shots that meet a wall. */
export class BallisticPresentation {
  readonly root = new Group();
  private readonly flashes = makeSlots(flashConfig.capacity, blankFlash);
  private readonly marks = makeSlots(markConfig.capacity, blankMark);
  private readonly chips = makeSlots(chipConfig.capacity, blankChip);
  private cursor = 0;

  readonly flashPool = new InstancePool({
    name: "muzzle-flashes",
    geometry: flatQuad().translate(0, 0, 0.5),
    material: flashMaterial(),
    capacity: flashConfig.capacity,
    tinted: true,
    order: drawOrder.light,
    buffers: { flashAlpha: 1 },
  });
  readonly markPool = new InstancePool({
    name: "wall-impact-marks",
    geometry: new PlaneGeometry(),
    material: Object.assign(pitMaterial(), { polygonOffset: true, polygonOffsetFactor: -1, polygonOffsetUnits: -1 }),
    capacity: markConfig.capacity,
    order: drawOrder.stains,
    buffers: { markAlpha: 1 },
  });
  readonly chipPool = new InstancePool({
    name: "wall-impact-chips",
    geometry: new IcosahedronGeometry(0.055),
    material: new MeshStandardMaterial({ color: 0xaba79b, roughness: 1 }),
    capacity: chipConfig.capacity,
  });
  private readonly pools = [this.flashPool, this.markPool, this.chipPool];

  constructor() {
    this.root.name = "pooled-ballistic-presentation";
    this.root.add(...this.pools.map((pool) => pool.mesh));
  }

  /** A flash ahead of someone who fires from this point; false when there is none. */
  muzzle(weapon: WeaponKind, x: number, z: number, angle: number, color: number, reduced: boolean): boolean {
    const size = muzzleFlashWeapons[weapon];
    const flash = freeSlot(this.flashes);
    if (!size || !flash || !Number.isFinite(x + z + angle)) return false;
    flash.life = flashConfig.life;
    flash.x = x + flashConfig.ahead * Math.sin(angle);
    flash.y = shotHeight;
    flash.z = z + flashConfig.ahead * Math.cos(angle);
    flash.angle = angle;
    flash.color = color;
    flash.width = size.width * (reduced ? reducedFlash.width : 1);
    flash.length = size.length * (reduced ? reducedFlash.length : 1);
    return true;
  }

  /** A pit in the wall, in place of the oldest; false beside a fresh one. */
  wall(x: number, z: number, normalX: number, normalZ: number, lowQuality: boolean, reduced: boolean): boolean {
    const length = Math.hypot(normalX, normalZ);
    if (!Number.isFinite(x + z + length) || length < 0.1 || this.hasFreshMark(x, z)) return false;
    const mark = this.marks[this.cursor++ % (lowQuality ? markConfig.low : markConfig.capacity)];
    mark.life = markConfig.life;
    mark.nx = normalX / length;
    mark.nz = normalZ / length;
    mark.x = x + markConfig.lift * mark.nx;
    mark.z = z + markConfig.lift * mark.nz;
    if (!reduced) this.throwChips(mark, lowQuality ? chipConfig.low : chipConfig.perHit);
    return true;
  }

  update(dt: number, reduced: boolean): void {
    const step = safeStep(dt, longestStep);
    if (reduced) freeAll(this.chips);
    for (const pool of this.pools) pool.begin();
    this.drawFlashes(step, reduced);
    this.drawMarks(step);
    this.drawChips(step);
    for (const pool of this.pools) pool.end();
  }

  clear(): void {
    for (const slots of [this.flashes, this.marks, this.chips]) freeAll(slots);
    for (const pool of this.pools) pool.clear();
    this.cursor = 0;
  }

  dispose(): void {
    this.clear();
    for (const pool of this.pools) pool.dispose();
  }

  diagnostics() {
    return {
      flashes: this.flashPool.count,
      marks: this.markPool.count,
      chips: this.chipPool.count,
      flashCapacity: flashConfig.capacity,
      markCapacity: markConfig.capacity,
      chipCapacity: chipConfig.capacity,
      drawBatches: this.pools.length,
    };
  }

  private hasFreshMark(x: number, z: number): boolean {
    const { life, fresh, apart } = markConfig;
    for (const mark of this.marks) {
      if (mark.life > life - fresh && Math.hypot(mark.x - x, mark.z - z) < apart) return true;
    }
    return false;
  }

  private throwChips({ x, z, nx, nz }: WallMark, count: number): void {
    for (let index = 0; index < count; index++) {
      const chip = freeSlot(this.chips);
      if (!chip) return;
      const aside = 0.48 * (index - 1.5);
      const outward = 1.4 + 0.3 * index;
      launch(chip, x, shotHeight, z, nx * outward - nz * aside, 0.75 + 0.3 * index, nz * outward + nx * aside);
      chip.life = chipConfig.life;
      chip.spin = 1.3 * index;
    }
  }

  private drawFlashes(step: number, reduced: boolean): void {
    for (const flash of this.flashes) {
      if (!ageSlot(flash, step)) continue;
      const pose = poseAt(flash.x, flash.y, flash.z, flash.width, 1, flash.length);
      this.flashPool.add(pose.rotateY(flash.angle), flash.color);
      this.flashPool.write("flashAlpha", (flash.life / flashConfig.life) * (reduced ? reducedFlash.alpha : 1));
    }
  }

  private drawMarks(step: number): void {
    for (const mark of this.marks) {
      if (!ageSlot(mark, step)) continue;
      this.markPool.add(poseAt(mark.x, shotHeight, mark.z, markConfig.size).rotateY(Math.atan2(mark.nx, mark.nz)));
      this.markPool.write("markAlpha", Math.min(1, mark.life / markConfig.fade));
    }
  }

  private drawChips(step: number): void {
    const { gravity, spin, floor, fade } = chipConfig;
    for (const chip of this.chips) {
      if (!ageSlot(chip, step)) continue;
      chip.vy -= gravity * step;
      chip.spin += spin * step;
      fly(chip, step);
      const pose = poseAt(chip.x, Math.max(floor, chip.y), chip.z, Math.min(1, chip.life / fade));
      pose.rotation.set(chip.spin, 0.6 * chip.spin, 0.4);
      this.chipPool.add(pose);
    }
  }
}

/** A flat flame with a white-hot line down its middle and a small jet to either side. */
function flashMaterial(): ShaderMaterial {
  return effectMaterial({
    glowing: true,
    varyings: "varying float vAlpha;",
    vertex: /* glsl */ `
      attribute float flashAlpha;
      vec4 place() {
        vAlpha = flashAlpha;
        return placed();
      }`,
    fragment: /* glsl */ `
      vec4 shade() {
        float across = abs(centred().x);
        float along = 1.0 - vUv.y;
        float width = 0.12 + 0.72 * sin(3.1416 * along) * (0.9 + 0.1 * sin(26.0 * along));
        float body = fall(0.7, 1.0, across / width) * fall(0.65, 1.0, along);
        float jets = fall(0.03, 0.09, abs(along - 0.06 - 0.2 * across)) * fall(0.7, 1.0, across);
        float core = fall(0.15, 0.75, across / width) * fall(0.3, 1.0, along);
        return vec4(mix(vTint, vec3(1.0, 0.98, 0.84), core), vAlpha * max(body, jets));
      }`,
  });
}

/** A dark pit in a ragged rim of dust. */
function pitMaterial(): ShaderMaterial {
  return effectMaterial({
    varyings: "varying float vAlpha;",
    vertex: /* glsl */ `
      attribute float markAlpha;
      vec4 place() {
        vAlpha = markAlpha;
        return placed();
      }`,
    fragment: /* glsl */ `
      vec4 shade() {
        vec2 p = centred();
        float turn = atan(p.y, p.x + 1e-5);
        float radius = length(p) / (0.7 + 0.09 * sin(7.0 * turn) + 0.05 * sin(13.0 * turn));
        vec4 pit = mix(vec4(0.42, 0.39, 0.32, 0.5), vec4(0.055, 0.05, 0.04, 0.9), fall(0.45, 0.7, radius));
        return vec4(pit.rgb, pit.a * fall(0.9, 1.15, radius) * vAlpha);
      }`,
  });
}
