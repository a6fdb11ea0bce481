import { MathUtils, type Vector3 } from "three";
import { clampNumber, type Point } from "../../core/geometry";
import type { Blast } from "../../core/run-state";

/** A record that goes from a thrower to its own point. */
export interface Thrown extends Point {
  fromX: number;
  fromZ: number;
}

type ThrownBlast = Blast & Thrown & { duration: number };

/** Air strikes and shells have no thrower. */
export function isThrown(blast: Blast): blast is ThrownBlast {
  return blast.fromX !== undefined && blast.fromZ !== undefined && Boolean(blast.duration);
}

/** The share of its fuse that has burnt. */
export function fuseBurnt({ time, duration }: ThrownBlast): number {
  return clampNumber(1 - time / duration, 0, 1);
}

/** Metres: the heights at the start and at the end, and how far the path bulges above the line between them. */
export interface Arc {
  start: number;
  end: number;
  bulge: number;
}

/** Writes the place that is a share of the way along the arc into `out`. */
export function pointOnArc(thrown: Thrown, { start, end, bulge }: Arc, flown: number, out: Vector3): Vector3 {
  return out.set(
    MathUtils.lerp(thrown.fromX, thrown.x, flown),
    MathUtils.lerp(start, end, flown) + bulge * Math.sin(Math.PI * flown),
    MathUtils.lerp(thrown.fromZ, thrown.z, flown),
  );
}
