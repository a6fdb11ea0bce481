import type { Point } from "../core/run-state";

/** Metres that a point lies ahead of the origin along a heading; below 0 it is behind. */
export function distanceAhead(origin: Point, heading: number, point: Point): number {
  return (point.x - origin.x) * Math.sin(heading) + (point.z - origin.z) * Math.cos(heading);
}

/** Metres that a point lies to either side of that line. */
export function distanceAside(origin: Point, heading: number, point: Point): number {
  return Math.abs((point.x - origin.x) * Math.cos(heading) - (point.z - origin.z) * Math.sin(heading));
}
