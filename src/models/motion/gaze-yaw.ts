import { MathUtils } from "three";
import { angleDifference, bearingTo, clampNumber, type Point, planarDistance } from "../../core/geometry";
import { longestStep, safeStep } from "../../drawing/pools/time-step";

const gazeConfig = { nearest: 0.2, farthest: 18, field: 0.75 * Math.PI, turn: 0.6, rate: 7 } as const; // m, rad, 1/s

function wantedYaw(subject: Point, heading: number, target: Point): number {
  const { nearest, farthest, field, turn } = gazeConfig;
  const distance = planarDistance(subject, target);
  const bearing = angleDifference(bearingTo(subject, target), heading);
  return distance > nearest && distance < farthest && Math.abs(bearing) < field ? clampNumber(bearing, -turn, turn) : 0;
}

/** A head's eased turn on its body, towards what it can see without looking over its shoulder. */
export class GazeYaw {
  yaw = 0; // rad

  update(subject: Point, heading: number, target: Point | undefined, dt: number, enabled = true): number {
    const wanted = target ? wantedYaw(subject, heading, target) : 0;
    this.yaw = enabled ? MathUtils.damp(this.yaw, wanted, gazeConfig.rate, safeStep(dt, longestStep)) : 0;
    return this.yaw;
  }

  reset(): void {
    this.yaw = 0;
  }
}
