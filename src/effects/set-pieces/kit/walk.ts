import { MathUtils } from "three";
import { bearingTo, type Point } from "../../../core/geometry";

const walkConfig = { least: 0.0001, patience: 0.05 } as const; // m, s
export const wayHomeSeconds = 1.7;

/** Tells from its places whether something moves. The rules step slower than a fast screen draws, so it is patient. */
export class Walk {
  moving = false;
  speed = 0; // m/s
  private x = Number.NaN;
  private z = Number.NaN;
  private still = Infinity; // s
  private travelled = 0; // m
  private span = 0; // s

  /** In a frame in which no time passes the last verdict stands. */
  update({ x, z }: Point, step: number): boolean {
    if (step <= 0) return this.moving;
    const distance = Math.hypot(x - this.x, z - this.z) || 0;
    this.still = distance > walkConfig.least ? 0 : this.still + step;
    this.moving = this.still < walkConfig.patience;
    this.measure(distance, step);
    this.x = x;
    this.z = z;
    return this.moving;
  }

  /** The mean over each span of patience; a single frame holds one step of the rules, two or none. */
  private measure(distance: number, step: number): void {
    this.travelled += distance;
    this.span += step;
    if (this.span < walkConfig.patience) return;
    this.speed = this.travelled / this.span;
    this.travelled = this.span = 0;
  }

  forget(): void {
    this.travelled = this.span = this.speed = 0;
    this.x = this.z = Number.NaN;
    this.still = Infinity;
    this.moving = false;
  }
}

/** Counts the seconds since somebody was saved. They are endless if nobody saw it happen, and under reduced motion. */
export class SavedClock {
  seconds = Infinity;

  update(isSaved: boolean, step: number, reduced: boolean): void {
    if (!isSaved) this.seconds = 0;
    else this.seconds += reduced ? Infinity : step;
  }

  forget(): void {
    this.seconds = Infinity;
  }
}

export interface WayHome extends Point {
  angle: number; // rad
  moving: boolean;
}

/** Where somebody is so many seconds after he was saved, on the way to his place. */
export function wayHome(from: Point, place: Point, seconds: number): WayHome {
  const share = Math.min(1, seconds / wayHomeSeconds);
  return {
    x: MathUtils.lerp(from.x, place.x, share),
    z: MathUtils.lerp(from.z, place.z, share),
    angle: bearingTo(from, place),
    moving: share < 1,
  };
}
