import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, freeAll, makeSlots } from "../../drawing/pools/slots";
import { longestStep, safeStep } from "../../drawing/pools/time-step";
import { flatQuad, markMaterial } from "../../drawing/shapes/ground-shapes";

const trailConfig = {
  capacity: 96,
  life: 3, // s
  fade: 0.6, // s
  gap: 0.08, // s between two pairs
  behind: 1.1, // m
  aside: 0.7, // m
  height: 0.027, // m
  jump: 3, // m in one frame; more is no driving
  slowest: 3, // m/s
  braking: 8, // m/s²
  cornering: 15, // m/s²
} as const;

/** Rubber left by hard braking and fast turns. */
export class TireTrails {
  private readonly tracks = makeSlots(trailConfig.capacity, () => ({ life: 0, x: 0, z: 0, angle: 0 }));
  private readonly pool = new InstancePool({
    name: "pooled-tire-trails",
    geometry: flatQuad(0.16, 0.65),
    material: markMaterial(0.3, 0x242829),
    capacity: trailConfig.capacity,
    order: drawOrder.traces,
  });
  readonly mesh = this.pool.mesh;
  private readonly last = { inRoadCar: false, x: 0, z: 0, speed: 0 };
  private cursor = 0;
  private timer = 0;

  update(
    dt: number,
    x: number,
    z: number,
    angle: number,
    speed: number,
    turnRate: number,
    isRoadCar: boolean,
    reduced: boolean,
  ): void {
    const step = safeStep(dt, longestStep);
    if (step === 0 && !reduced) return;
    if (reduced || !Number.isFinite(x + z + angle + speed + turnRate)) {
      this.clear();
      return;
    }
    const { last } = this;
    const { jump, slowest, braking, cornering } = trailConfig;
    const driving = isRoadCar && last.inRoadCar && Math.hypot(x - last.x, z - last.z) <= jump;
    const skidding = (last.speed - speed) / step > braking || Math.abs(turnRate) * speed > cornering;
    last.inRoadCar = isRoadCar;
    last.x = x;
    last.z = z;
    last.speed = speed;
    this.timer -= step;
    if (driving && skidding && speed > slowest && this.timer <= 0) {
      this.timer = trailConfig.gap;
      this.lay(x, z, angle, trailConfig.aside);
      this.lay(x, z, angle, -trailConfig.aside);
    }
    this.draw(step);
  }

  clear(): void {
    freeAll(this.tracks);
    this.pool.clear();
    this.timer = this.last.speed = 0;
    this.last.inRoadCar = false;
  }

  private lay(x: number, z: number, angle: number, aside: number): void {
    const { capacity, life, behind } = trailConfig;
    const track = this.tracks[this.cursor];
    this.cursor = (this.cursor + 1) % capacity;
    track.life = life;
    track.angle = angle;
    track.x = x - behind * Math.sin(angle) + aside * Math.cos(angle);
    track.z = z - behind * Math.cos(angle) - aside * Math.sin(angle);
  }

  private draw(step: number): void {
    this.pool.begin();
    for (const track of this.tracks) {
      if (!ageSlot(track, step)) continue;
      const size = Math.min(1, track.life / trailConfig.fade);
      this.pool.add(poseAt(track.x, trailConfig.height, track.z, size).rotateY(track.angle));
    }
    this.pool.end();
  }
}
