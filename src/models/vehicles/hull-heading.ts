import { MathUtils } from "three";
import { angleDifference, clampNumber, type Point } from "../../core/run-state";
import { MotionSampler } from "../motion-sampler";

const hullConfig = {
  leastSpeed: 1, // m/s: a shove of the crowd is no course
  rate: 10, // 1/s
  fastest: { tank: 5, mech: 9 }, // rad/s
  reversesBeyond: { tank: 2.6, mech: 1.9 }, // rad between the course and the tank's hull, or the suit's torso
} as const;

/** Where the tank's hull or the suit's legs are drawn facing: along their travel, while the guns follow the aim. */
export class HullHeading {
  turnRate = 0; // rad/s
  forward = 0; // m/s along the hull, signed
  private readonly travel = new MotionSampler();

  constructor(
    private readonly kind: "tank" | "mech",
    public yaw: number,
  ) {}

  update({ x, z }: Point, aim: number, dt: number): void {
    // Sampled facing +z, so that its two speeds are the street's.
    this.travel.update(x, z, 0, dt);
    if (dt <= 0) return;
    const { sideways, forward } = this.travel;
    const most = hullConfig.fastest[this.kind] * dt;
    const eased = MathUtils.damp(0, angleDifference(this.wantedYaw(aim), this.yaw), hullConfig.rate, dt);
    const turn = clampNumber(eased, -most, most);
    this.yaw += turn;
    this.turnRate = turn / dt;
    this.forward = sideways * Math.sin(this.yaw) + forward * Math.cos(this.yaw);
  }

  private wantedYaw(aim: number): number {
    const { sideways, forward } = this.travel;
    const front = this.kind === "mech" ? aim : this.yaw;
    if (Math.hypot(sideways, forward) < hullConfig.leastSpeed) return front;
    const course = Math.atan2(sideways, forward);
    return Math.abs(angleDifference(course, front)) > hullConfig.reversesBeyond[this.kind] ? course + Math.PI : course;
  }
}
