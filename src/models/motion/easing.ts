import { MathUtils } from "three";
import { angleDifference, clampNumber } from "../../core/geometry";
import { longestStep, safeStep } from "../../drawing/pools/time-step";

const strideConfig = { fullSpeed: 4.5, startRate: 14, stopRate: 10 } as const; // m/s, 1/s
const lookConfig = { most: 0.36, rate: 9 } as const; // rad, 1/s
const headingRates = { light: 12, heavy: 7 } as const; // 1/s

/** The share of a full stride, 0 to 1, that a gait has grown or sunk to. */
export function smoothStride(stride: number, moving: boolean, speed: number, dt: number): number {
  const wanted = moving && Number.isFinite(speed) ? clampNumber(speed / strideConfig.fullSpeed, 0, 1) : 0;
  const rate = moving ? strideConfig.startRate : strideConfig.stopRate;
  return MathUtils.damp(stride, wanted, rate, safeStep(dt, longestStep));
}

/** Turns a head towards its aim, as far as a neck goes. */
export function smoothLookYaw(yaw: number, target: number, dt: number, reducedMotion = false): number {
  if (reducedMotion) return 0;
  const wanted = Number.isFinite(target)
    ? clampNumber(angleDifference(target, 0), -lookConfig.most, lookConfig.most)
    : 0;
  return MathUtils.damp(yaw, wanted, lookConfig.rate, safeStep(dt, longestStep));
}

/** Turns a body the shorter way; `snap` turns it at once. The answer is not wrapped. */
export function smoothHeading(heading: number, target: number, dt: number, heavy = false, snap = false): number {
  if (!Number.isFinite(target)) return heading;
  if (snap) return target;
  const rate = heavy ? headingRates.heavy : headingRates.light;
  return MathUtils.damp(heading, heading + angleDifference(target, heading), rate, safeStep(dt, longestStep));
}
