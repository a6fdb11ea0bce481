import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";
import type { EnemyKind } from "../core/tables";
import type { Enemy } from "./enemy";

/** Puts an enemy on the street; null when the run is full or no place is found. */
export function spawnEnemy(this: WrackfenGame, kind: EnemyKind, distance = 25, point?: Point): Enemy | null {
  return notBuilt("spawnEnemy", null);
}
