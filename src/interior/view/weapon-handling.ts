import { MathUtils } from "three";
import { clampNumber } from "../../core/geometry";
import type { WeaponKind } from "../../core/tables";
import { safeStep } from "../../drawing/pools/time-step";

const swayConfig = { share: 0.08, yaw: 0.025, pitch: 0.018, settling: 13 } as const; // rad, 1/s
const walkConfig = { pace: 9, easing: 14, aside: 0.008, down: 0.009 } as const; // rad/s, 1/s, m
const raiseConfig = { seconds: 0.24, down: 0.14, back: 0.08, pitch: 0.22 } as const; // m, rad
const kickConfig = { most: 0.13, settling: 17, ringing: 18, pitch: 0.55, roll: 0.18 } as const; // m, 1/s, rad/s
const kicks: Readonly<Partial<Record<WeaponKind, number>>> = {
  rocket: 0.11,
  shotgun: 0.085,
  rifle: 0.055,
  machinegun: 0.045,
  plasma: 0.04,
}; // m
const longestStep = 0.05; // s

/** How a held weapon moves against the view: metres and radians. */
export interface HandlingPose {
  x: number;
  y: number;
  z: number;
  pitch: number;
  yaw: number;
  roll: number;
}

function sway(from: number, turn: number, most: number): number {
  return Number.isFinite(turn) ? clampNumber(from + swayConfig.share * turn, -most, most) : from;
}

/** Lets the weapon lag behind the view, bob with the steps, rise when it is drawn and kick when it fires. */
export class WeaponHandling {
  private readonly pose: HandlingPose = { x: 0, y: 0, z: 0, pitch: 0, yaw: 0, roll: 0 };
  private yaw = 0;
  private pitch = 0;
  private phase = 0;
  private stride = 0; // 0..1
  private age = 1; // s since it was drawn
  private weapon: WeaponKind | undefined;
  private kick = 0; // m
  private kickAge = 1; // s

  fire(kind: WeaponKind): void {
    this.kick = Math.min(kickConfig.most, this.kick + (kicks[kind] ?? 0));
    this.kickAge = 0;
  }

  look(yaw: number, pitch: number): void {
    this.yaw = sway(this.yaw, yaw, swayConfig.yaw);
    this.pitch = sway(this.pitch, pitch, swayConfig.pitch);
  }

  /** Answers the one pose, which the next call overwrites. The first weapon is already raised. */
  update(dt: number, walking: number, weapon: WeaponKind, reduced: boolean): Readonly<HandlingPose> {
    const step = safeStep(dt, longestStep);
    if (weapon !== this.weapon) {
      this.age = this.weapon ? 0 : 1;
      this.weapon = weapon;
    }
    this.age += step;
    const swayLeft = Math.exp(-swayConfig.settling * step);
    this.yaw *= swayLeft;
    this.pitch *= swayLeft;
    this.kickAge += step;
    this.kick *= Math.exp(-kickConfig.settling * step);
    this.stride += (clampNumber(walking, 0, 1) - this.stride) * (1 - Math.exp(-walkConfig.easing * step));
    this.phase += walkConfig.pace * step * this.stride;
    return reduced ? this.holdStill() : this.move();
  }

  private holdStill(): HandlingPose {
    return Object.assign(this.pose, { x: 0, y: 0, z: 0, pitch: 0, yaw: 0, roll: 0 });
  }

  private move(): HandlingPose {
    const { pose, yaw, pitch, kick } = this;
    const lowered = 1 - MathUtils.smoothstep(this.age, 0, raiseConfig.seconds);
    const ringing = kick * Math.cos(kickConfig.ringing * this.kickAge);
    const step = Math.sin(this.phase);
    pose.x = -yaw + walkConfig.aside * step * this.stride;
    pose.y = pitch - walkConfig.down * Math.abs(step) * this.stride - raiseConfig.down * lowered;
    pose.z = raiseConfig.back * lowered + kick;
    pose.pitch = -1.4 * pitch + raiseConfig.pitch * lowered + kickConfig.pitch * ringing;
    pose.yaw = -0.8 * yaw;
    pose.roll = -0.6 * yaw + walkConfig.down * step * this.stride + kickConfig.roll * ringing;
    return pose;
  }
}
