import { Group, MathUtils, PlaneGeometry, Vector3 } from "three";
import type { DamageClass } from "../../combat/enemies/damage";
import { exposedBonus } from "../../combat/enemies/exposure";
import type { SpacePoint } from "../../core/services/graphics";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, freeAll, freeSlot, makeSlots } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { hitFlashMaterial, tracerMaterial } from "./combat-feedback-shaders";

const traceConfig = { capacity: 96, shortest: 0.01, longestLife: 2, streak: 3.8, reducedAlpha: 0.55 } as const; // m, s
const hitConfig = { capacity: 64, gap: 0.075, smallest: 0.55, largest: 2.4 } as const; // s, m

const traceStyleIndex = { beam: 0, bullet: 1, plasma: 2 } as const;
const hitStyleIndex: Record<DamageClass, number> = { round: 0, heavy: 2, energy: 3, flame: 4, melee: 5 };
const hitLooks: Record<DamageClass, { duration: number; scale: number; color: number }> = {
  round: { duration: 0.16, scale: 1, color: 0xf1d7aa },
  heavy: { duration: 0.22, scale: 1.25, color: 0xf1d7aa },
  energy: { duration: 0.3, scale: 1, color: 0x78ffe1 },
  flame: { duration: 0.18, scale: 0.65, color: 0xffa34d },
  melee: { duration: 0.16, scale: 1, color: 0xc9ddd7 },
};
const bluntedLook = { style: 1, color: 0xffd080 } as const;

const blankTrace = () => ({
  life: 0,
  duration: 1,
  from: new Vector3(),
  to: new Vector3(),
  width: 0,
  color: 0,
  travel: false,
  style: 0,
});
const blankHit = () => ({ id: -1, life: 0, duration: 1, x: 0, y: 0, z: 0, size: 0, style: 0, color: 0 });

const forward = new Vector3(0, 0, 1);
const direction = new Vector3();

/** Tracers and hit flashes. */
export class CombatFeedback {
  readonly root = new Group();
  private readonly traces = makeSlots(traceConfig.capacity, blankTrace);
  private readonly hits = makeSlots(hitConfig.capacity, blankHit);
  private readonly viewportHeight = { value: 720 };
  private readonly calm = { value: 0 };
  private clock = 0;

  readonly tracers = new InstancePool({
    geometry: new PlaneGeometry(),
    material: tracerMaterial(this.viewportHeight),
    capacity: traceConfig.capacity,
    tinted: true,
    order: drawOrder.light,
    buffers: { traceAlpha: 1, traceData: 2 },
  });
  readonly flashes = new InstancePool({
    geometry: new PlaneGeometry(),
    material: hitFlashMaterial(this.calm),
    capacity: hitConfig.capacity,
    tinted: true,
    order: drawOrder.light,
    buffers: { hitData: 2 },
  });

  constructor() {
    this.root.name = "pooled-combat-feedback";
    this.root.add(this.tracers.mesh, this.flashes.mesh);
  }

  /** A steady beam, or with `travel` a streak that flies; false when it is refused. */
  trace(
    from: SpacePoint,
    to: SpacePoint,
    color: number,
    width: number,
    duration: number,
    travel = false,
    style: keyof typeof traceStyleIndex = travel ? "bullet" : "beam",
  ): boolean {
    const length = direction.copy(to).sub(from).length();
    if (!Number.isFinite(length + width + duration)) return false;
    if (width <= 0 || duration <= 0 || length < traceConfig.shortest) return false;
    const slot = freeSlot(this.traces);
    if (!slot) return false;
    slot.from.copy(from);
    slot.to.copy(to);
    slot.color = color;
    slot.width = width;
    slot.travel = travel;
    slot.style = traceStyleIndex[style];
    slot.life = slot.duration = Math.min(duration, traceConfig.longestLife);
    return true;
  }

  /** A flash on an enemy; false when it is refused, as it is while his last one is still fresh. */
  hit(id: number, at: SpacePoint, size: number, kind: DamageClass, blunted = false, exposed = false): boolean {
    if (!Number.isFinite(at.x + at.y + at.z + size) || size <= 0 || this.hasFreshFlash(id)) return false;
    const slot = freeSlot(this.hits);
    if (!slot) return false;
    const look = hitLooks[kind];
    slot.id = id;
    slot.x = at.x;
    slot.y = at.y;
    slot.z = at.z;
    slot.size = MathUtils.clamp(0.8 * size, hitConfig.smallest, hitConfig.largest) * look.scale;
    slot.style = blunted ? bluntedLook.style : hitStyleIndex[kind];
    slot.color = exposed ? exposedBonus.color : (blunted ? bluntedLook : look).color;
    slot.life = slot.duration = look.duration;
    return true;
  }

  update(dt: number, reduced: boolean): void {
    const step = safeStep(dt);
    this.clock += step;
    this.calm.value = Number(reduced);
    this.drawTracers(step, reduced);
    this.drawFlashes(step, reduced);
  }

  resize(height: number): void {
    if (Number.isFinite(height) && height > 0) this.viewportHeight.value = height;
  }

  clear(): void {
    freeAll(this.traces);
    freeAll(this.hits);
    this.tracers.clear();
    this.flashes.clear();
    this.clock = 0;
  }

  dispose(): void {
    this.clear();
    this.tracers.dispose();
    this.flashes.dispose();
  }

  diagnostics() {
    return {
      tracers: this.tracers.count,
      impacts: this.flashes.count,
      traceCapacity: traceConfig.capacity,
      hitCapacity: hitConfig.capacity,
      drawBatches: this.root.children.length,
      clock: this.clock,
    };
  }

  private hasFreshFlash(id: number): boolean {
    for (const hit of this.hits) {
      if (hit.id === id && hit.life > 0 && hit.duration - hit.life < hitConfig.gap) return true;
    }
    return false;
  }

  private drawTracers(step: number, reduced: boolean): void {
    const { tracers } = this;
    tracers.begin();
    for (const trace of this.traces) {
      if (!ageSlot(trace, step)) continue;
      const { from, to, width, travel } = trace;
      const left = trace.life / trace.duration;
      const range = direction.subVectors(to, from).length();
      const head = travel && !reduced ? range * Math.min(1, 0.2 + 1.5 * (1 - left)) : range;
      const length = travel ? Math.min(head, traceConfig.streak, 0.65 * range) : range;
      const pose = poseAt(from.x, from.y, from.z, width, width, length);
      pose.position.addScaledVector(direction.normalize(), head - length / 2);
      pose.quaternion.setFromUnitVectors(forward, direction);
      tracers.add(pose, trace.color);
      tracers.write("traceAlpha", Math.min(1, left / 0.55) * (reduced ? traceConfig.reducedAlpha : 1));
      tracers.write("traceData", trace.style, reduced ? 0 : 1 - left);
    }
    tracers.end();
  }

  private drawFlashes(step: number, reduced: boolean): void {
    const { flashes } = this;
    flashes.begin();
    for (const hit of this.hits) {
      if (!ageSlot(hit, step)) continue;
      const age = 1 - hit.life / hit.duration;
      flashes.add(poseAt(hit.x, hit.y, hit.z, hit.size * (reduced ? 0.7 : 1 + 0.3 * age)), hit.color);
      flashes.write("hitData", hit.style, age);
    }
    flashes.end();
  }
}
