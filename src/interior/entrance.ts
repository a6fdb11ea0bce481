import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { ObjectiveCard } from "../missions/framework";
import type { BreachRecord } from "./record";

const doorReach = 3; // m

export function canEnterBuilding(run: RunState): boolean {
  const { breach, player } = run;
  if (breach?.phase !== "available" || run.phase !== "playing" || run.divinePending) return false;
  return player.hp > 0 && !player.vehicle && Math.hypot(player.x - breach.door.x, player.z - breach.door.z) < doorReach;
}

export function buildingName(breach: BreachRecord): string {
  return notBuilt("buildingName", "");
}

export function breachObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("breachObjective", null);
}

export function updateBreach(this: WrackfenGame, dt: number): void {
  notBuilt("updateBreach");
}

/** With `resume`, reopens the building in which the run was saved. */
export async function openBreach(this: WrackfenGame, resume = false): Promise<void> {
  notBuilt("openBreach");
}

export function leaveBreach(this: WrackfenGame, secured: boolean): void {
  notBuilt("leaveBreach");
}
