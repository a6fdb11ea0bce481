import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { Enemy } from "./enemy";

/** The Warden's order to go round to a point beside the hero. */
export interface FlankOrder {
  commander: number; // the Warden's id
  x: number;
  z: number;
  time: number; // seconds left
}

/** The Warden with this id turns to the robot dog at this point. */
export interface WardenGesture {
  id: number;
  x: number;
  z: number;
  time: number; // seconds left
}

export const flankOrderConfig = {
  limit: 6,
  lead: 0.9,
  duration: 5,
  range: 20,
  flank: 5,
  leash: 18,
  color: 0x9ecaff,
} as const;

export function wardenDue(run: RunState): boolean {
  return run.wave >= 1 && !run.founderSpawned && !run.zombies.some((enemy) => enemy.kind === "founder");
}

export function wardenVisitDue(run: RunState, treatmentPrepared: boolean): boolean {
  return notBuilt("wardenVisitDue", false);
}

/** While this holds he stays past his time to leave. */
export function isWardenVisitOpen(run: RunState): boolean {
  return notBuilt("isWardenVisitOpen", false);
}

/** Brings a restored run under the one-visit rule. */
export function settleWardenVisit(run: RunState): void {
  notBuilt("settleWardenVisit");
}

export function clearFlankOrders(enemies: readonly Enemy[]): void {
  for (const enemy of enemies) enemy.order = undefined;
}

export function wardenGestureTarget(run: RunState): WardenGesture | undefined {
  return notBuilt("wardenGestureTarget", undefined);
}

/** The ring of guards round the Warden; not saved. */
export class WardenEntourage {
  get size(): number {
    return notBuilt("WardenEntourage.size", 0);
  }

  clear(): void {
    notBuilt("WardenEntourage.clear");
  }

  update(
    warden: Enemy | undefined,
    enemies: readonly Enemy[],
    hero: Point,
    dt: number,
    active: boolean,
    free: (point: Point) => boolean,
    routeClear: (from: Point, to: Point) => boolean,
  ): void {
    notBuilt("WardenEntourage.update");
  }

  target(enemy: Enemy, hero: Point): Point | undefined {
    return notBuilt("WardenEntourage.target", undefined);
  }
}

export function withdrawWarden(this: WrackfenGame, message = "THE WARDEN / SIGNAL LOST"): void {
  notBuilt("withdrawWarden");
}

/** Asked at every reinforcement tick: brings the Warden to the screen's edge when his one visit is due. */
export function tryWardenVisit(game: WrackfenGame): void {
  notBuilt("tryWardenVisit");
}
