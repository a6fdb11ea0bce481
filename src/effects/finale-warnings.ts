/*
 * Holds one empty group for a scene to carry. Each method only passes its own name to `notBuilt`,
 * and `update` reads neither the arrival nor the enemies.
 */
import { Group } from "three";
import type { BossArrival } from "../combat/boss";
import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";

/** Where the boss will land and strike. */
export class FinaleWarnings {
  readonly root = new Group();

  update(arrival: BossArrival | undefined, enemies: readonly Enemy[], reduced = false): void {
    notBuilt("FinaleWarnings.update");
  }

  clear(): void {
    notBuilt("FinaleWarnings.clear");
  }

  diagnostics(): object {
    return notBuilt("FinaleWarnings.diagnostics", {});
  }
}
