import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { CameraObstacle } from "../core/street-view";

/** Absent until the run's first ambush. */
export interface AlleyEncounters {
  count: number;
  nextAt: number; // run time
}

export const alleyAmbushLimits = { limit: 2, firstAt: 35, gap: 95 } as const;
/** Where the lunging walker may stand, in metres. */
export const ambushSpot = { nearest: 1.2, farthest: 3.2, margin: 0.45, routeMargin: 0.35 } as const;

export function findAlleyAmbushPoint(
  run: RunState,
  obstacles: readonly CameraObstacle[],
  enabled: boolean,
  free: (point: Point) => boolean,
  routeClear: (from: Point, to: Point) => boolean,
): Point | undefined {
  return notBuilt("findAlleyAmbushPoint", undefined);
}

/** True when an ambush was staged; the step ends there. */
export function tryAlleyAmbush(this: WrackfenGame, dt: number): boolean {
  return notBuilt("tryAlleyAmbush", false);
}
