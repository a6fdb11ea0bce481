import { angleDifference, type Point } from "../core/run-state";

/** Whether nothing stands between two points; the game hands it to the rules. */
export type Sight = (from: Point, to: Point) => boolean;

/** How far a target lies to either side of the way that somebody faces, 0 to pi. */
export function offHeading(viewer: Point & { angle: number }, target: Point): number {
  return Math.abs(angleDifference(Math.atan2(target.x - viewer.x, target.z - viewer.z), viewer.angle));
}
