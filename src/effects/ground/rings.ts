import { Group } from "three";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, LiveList } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { flatRing, markMaterial } from "../../drawing/shapes/ground-shapes";

const ringConfig = { capacity: 96, segments: 48, height: 0.07, smallest: 0.1 } as const; // m
const ringLooks = { normal: { inner: 0.9, opacity: 0.9 }, subtle: { inner: 0.978, opacity: 0.42 } } as const;

const blankRing = () => ({ x: 0, z: 0, radius: 0, life: 0, duration: 1, subtle: false, color: 0 });

/** Rings that spread on the ground. */
export class TacticalRings {
  readonly root = new Group();
  readonly normal = ringBatch(ringLooks.normal.inner);
  readonly subtle = ringBatch(ringLooks.subtle.inner);
  private readonly rings = new LiveList(ringConfig.capacity, blankRing);

  constructor() {
    this.root.name = "batched-tactical-rings";
    this.root.add(this.normal.mesh, this.subtle.mesh);
  }

  get count(): number {
    return this.rings.count;
  }

  emit(x: number, z: number, radius: number, color: number, life: number, subtle = false): boolean {
    if (!Number.isFinite(x + z + radius + life) || radius <= 0 || life <= 0) return false;
    const ring = this.rings.take();
    if (!ring) return false;
    ring.x = x;
    ring.z = z;
    ring.radius = radius;
    ring.color = color;
    ring.life = ring.duration = life;
    ring.subtle = subtle;
    return true;
  }

  update(dt: number): void {
    const { rings } = this;
    if (rings.count === 0) return;
    rings.advance(safeStep(dt), ageSlot);
    this.normal.begin();
    this.subtle.begin();
    for (let index = 0; index < rings.count; index++) {
      const { x, z, radius, life, duration, subtle, color } = rings.records[index];
      const batch = subtle ? "subtle" : "normal";
      const left = life / duration;
      this[batch].add(poseAt(x, ringConfig.height, z, Math.max(ringConfig.smallest, radius * (1 - left ** 3))), color);
      this[batch].write("ringOpacity", left * ringLooks[batch].opacity);
    }
    this.normal.end();
    this.subtle.end();
  }

  clear(): void {
    this.rings.clear();
    this.normal.clear();
    this.subtle.clear();
  }

  dispose(): void {
    this.clear();
    this.normal.dispose();
    this.subtle.dispose();
  }
}

function ringBatch(inner: number): InstancePool {
  const material = patchShader(markMaterial(1), {
    key: "batched-tactical-ring-v1",
    vertex: {
      head: "attribute float ringOpacity; varying float vRingOpacity;",
      begin_vertex: "vRingOpacity = ringOpacity;",
    },
    fragment: { head: "varying float vRingOpacity;", color_fragment: "diffuseColor.a *= vRingOpacity;" },
  });
  return new InstancePool({
    geometry: flatRing(inner, ringConfig.segments),
    material,
    capacity: ringConfig.capacity,
    tinted: true,
    buffers: { ringOpacity: 1 },
  });
}
