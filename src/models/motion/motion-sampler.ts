import { MathUtils } from "three";
import { angleDifference, clampNumber } from "../../core/geometry";

const motionConfig = {
  rate: 16, // 1/s
  jump: 3, // m between two samples that no gait explains
  topSpeed: 45, // m/s
  topTurnRate: 6, // rad/s
  stride: 2.6, // rad of gait a metre
} as const;

/** The hero's speeds, taken from where he is drawn and smoothed. */
export class MotionSampler {
  speed = 0;
  forward = 0; // along the heading, signed
  sideways = 0;
  turnRate = 0;
  phase = 0; // of the gait; never wrapped
  private readonly previous = { x: Number.NaN, z: Number.NaN, angle: 0 };

  update(x: number, z: number, heading: number, dt: number, active = true): void {
    const { rate, jump, topSpeed, topTurnRate, stride } = motionConfig;
    const { previous } = this;
    const dx = x - previous.x;
    const dz = z - previous.z;
    const turned = angleDifference(heading, previous.angle);
    const distance = Math.hypot(dx, dz);
    previous.x = x;
    previous.z = z;
    previous.angle = heading;
    if (!active || dt <= 0 || Number.isNaN(distance) || distance > jump) {
      this.rest();
      return;
    }
    const sin = Math.sin(heading);
    const cos = Math.cos(heading);
    this.speed = MathUtils.damp(this.speed, Math.min(topSpeed, distance / dt), rate, dt);
    this.forward = MathUtils.damp(this.forward, (dx * sin + dz * cos) / dt, rate, dt);
    this.sideways = MathUtils.damp(this.sideways, (dx * cos - dz * sin) / dt, rate, dt);
    this.turnRate = MathUtils.damp(this.turnRate, clampNumber(turned / dt, -topTurnRate, topTurnRate), rate, dt);
    this.phase += stride * distance;
  }

  /** For a leap that is no way of his own. */
  private rest(): void {
    this.speed = this.forward = this.sideways = this.turnRate = 0;
  }
}
