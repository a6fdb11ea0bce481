import { clampNumber } from "../core/geometry";
import { ruleStep } from "../core/run-state";
import type { BreachView } from "./breach-view";
import type { InteriorPoint } from "./plan";
import type { Ray } from "./rays";

export const standingEye = 1.62; // m above the floor
export const steepestPitch = 1.35;
export const scopeZooms: readonly number[] = [2, 4, 6];

const stanceConfig = { crouchedEye: 1.02, crouchedSpeed: 0.62, rate: 18 } as const; // m, share, 1/s
const lookConfig = {
  mouse: 0.0024, // rad a pixel
  swipe: { yaw: 3.8, pitch: 2.6 }, // rad across the whole window
  leastWindow: { width: 320, height: 240 },
  sensitivity: { min: 0.4, max: 2 },
  zoom: { min: 2, max: 6, usual: 4 },
} as const;

/** The height of the hero's eyes. */
export class Stance {
  height: number = standingEye;
  crouched = false;

  /** The share of his speed that he keeps. */
  get speed(): number {
    return this.crouched ? stanceConfig.crouchedSpeed : 1;
  }

  toggle(): void {
    this.crouched = !this.crouched;
  }

  update(dt: number, reduced: boolean): number {
    const target = this.crouched ? stanceConfig.crouchedEye : standingEye;
    if (reduced) this.height = target;
    else this.height += (target - this.height) * (1 - Math.exp(-stanceConfig.rate * ruleStep(dt)));
    return this.height;
  }
}

function finite(value: number): number {
  return Number.isFinite(value) ? value : 0;
}

/** How far a drag of so many pixels turns the view. */
export function lookDelta(
  dx: number,
  dy: number,
  sensitivity: number,
  scope: boolean,
  zoom: number,
  touch = false,
  width = 1280,
  height = 720,
): { yaw: number; pitch: number } {
  const { mouse, swipe, leastWindow } = lookConfig;
  const pace = clampNumber(finite(sensitivity) || 1, lookConfig.sensitivity.min, lookConfig.sensitivity.max);
  const narrowing = clampNumber(finite(zoom) || lookConfig.zoom.usual, lookConfig.zoom.min, lookConfig.zoom.max);
  const factor = pace / (scope ? narrowing : 1);
  const across = touch ? swipe.yaw / Math.max(leastWindow.width, finite(width)) : mouse;
  const down = touch ? swipe.pitch / Math.max(leastWindow.height, finite(height)) : mouse;
  return { yaw: -finite(dx) * across * factor, pitch: -finite(dy) * down * factor };
}

/** Turns the hero's view by a drag in pixels. */
export function look(this: BreachView, dx: number, dy: number, touch = false): void {
  const { interior, scopeZoom, screen } = this;
  if (!interior) return;
  const { settings, page } = this.host;
  const turn = lookDelta(dx, dy, settings.fpsSensitivity, interior.scope, scopeZoom, touch, page.width, page.height);
  interior.yaw += turn.yaw;
  interior.pitch = clampNumber(interior.pitch + turn.pitch, -steepestPitch, steepestPitch);
  screen.scene.lookMotion(turn.yaw, turn.pitch);
}

/** From the hero's eye along his view. The view's own record, which the next call overwrites. */
export function ray(this: BreachView): Readonly<Ray> {
  const { interior, aim } = this;
  if (!interior) return aim;
  const { x, y, z, yaw, pitch } = interior;
  const { origin, direction } = aim;
  origin.x = x;
  origin.y = y + this.stance.height;
  origin.z = z;
  direction.x = -Math.sin(yaw) * Math.cos(pitch);
  direction.y = Math.sin(pitch);
  direction.z = -Math.cos(yaw) * Math.cos(pitch);
  return aim;
}

/** Metres to the first thing that stops a shot, or `far`. */
export function wallHit(
  this: BreachView,
  origin: Readonly<InteriorPoint>,
  direction: Readonly<InteriorPoint>,
  far: number,
): number {
  return this.walls.hit(origin, direction, far);
}

/** The field of view, in degrees, that a scope of so much zoom leaves. */
export function scopedFov(fov: number, zoom: number): number {
  const degree = Math.PI / 180;
  return (2 * Math.atan(Math.tan((fov / 2) * degree) / zoom)) / degree;
}
