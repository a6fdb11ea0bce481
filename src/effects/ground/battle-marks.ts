import type { ShaderMaterial } from "three";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, LiveList } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { effectMaterial } from "../../drawing/shaders/effect-shader";
import { fbmNoiseGlsl } from "../../drawing/shaders/noise";
import { flatQuad } from "../../drawing/shapes/ground-shapes";

const markConfig = { capacity: 48, height: 0.022 } as const; // m
const scorch = { color: 0x101b1c, opacity: 0.72, life: 18, fade: 4 }; // s
const cleansing = { color: 0x79ffd7, opacity: 0.55, life: 1.2, fade: 1.2 };

/** Scorches and stains on the ground. */
export class BattleMarks {
  private readonly marks = new LiveList(markConfig.capacity, () => ({
    x: 0,
    z: 0,
    size: 0,
    angle: 0,
    life: 0,
    look: scorch,
  }));
  private readonly pool = new InstancePool({
    geometry: flatQuad(),
    material: stainMaterial(),
    capacity: markConfig.capacity,
    tinted: true,
    order: drawOrder.traces,
    buffers: { markOpacity: 1 },
  });
  readonly mesh = this.pool.mesh;

  get count(): number {
    return this.marks.count;
  }

  emit(x: number, z: number, size: number, purged = false): void {
    const mark = this.marks.takeOrOldest();
    mark.x = x;
    mark.z = z;
    mark.size = size;
    mark.angle = 2 * Math.PI * Math.random();
    mark.look = purged ? cleansing : scorch;
    mark.life = mark.look.life;
  }

  update(dt: number): void {
    const { marks, pool } = this;
    marks.advance(safeStep(dt), ageSlot);
    pool.begin();
    for (let index = 0; index < marks.count; index++) {
      const { x, z, size, angle, life, look } = marks.records[index];
      pool.add(poseAt(x, markConfig.height, z, size).rotateY(angle), look.color);
      pool.write("markOpacity", look.opacity * Math.min(1, life / look.fade));
    }
    pool.end();
  }

  clear(): void {
    this.marks.clear();
    this.pool.clear();
  }

  dispose(): void {
    this.clear();
    this.pool.dispose();
  }
}

/** A round stain with a broken edge. */
function stainMaterial(): ShaderMaterial {
  return effectMaterial({
    varyings: "varying float vOpacity;",
    vertex: /* glsl */ `
      attribute float markOpacity;
      vec4 place() {
        vOpacity = markOpacity;
        return placed();
      }`,
    fragment: /* glsl */ `
      ${fbmNoiseGlsl}
      vec4 shade() {
        float grain = fbm(7.0 * vUv);
        float edge = fall(0.3, 0.98, length(centred()) + 0.2 * grain);
        return vec4(vTint, vOpacity * edge * mix(0.3, 1.0, smoothstep(0.15, 0.7, grain)));
      }`,
  });
}
