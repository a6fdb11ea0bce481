import type { CompanionView } from "../combat/companion";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { BlockedReason, ObjectiveCard } from "./framework";

/** The medical relay through which Wobbin sends his maker's calibration. */
export interface WardenCureMission {
  phase: "power" | "uplink" | "confirm" | "complete";
  power: Point;
  terminal: Point;
  progress: number; // seconds of work in this phase
  blocked: BlockedReason | "signal";
}

export const cureConfig = {
  radius: 2.6,
  threat: 5,
  powerSeconds: 6,
  uplinkSeconds: 8,
  confirmSeconds: 3,
  score: 3000,
} as const;

export function cureTarget(cure: WardenCureMission): Point {
  return cure.phase === "power" ? cure.power : cure.terminal;
}

export function cureSeconds(cure: WardenCureMission): number {
  if (cure.phase === "power") return cureConfig.powerSeconds;
  return cure.phase === "uplink" ? cureConfig.uplinkSeconds : cureConfig.confirmSeconds;
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToCure(run: RunState, dt: number, access: CompanionView): boolean {
  return notBuilt("moveCompanionToCure", false);
}

export function wardenCureObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("wardenCureObjective", null);
}

export function wardenCureMessage(cured: boolean): string {
  return notBuilt("wardenCureMessage", "");
}

/** Closes a restored run's relay once the Warden is cured. */
export function completeCure(run: RunState, cured: boolean): void {
  notBuilt("completeCure");
}

export function isValidWardenCure(value: unknown): value is WardenCureMission {
  return notBuilt("isValidWardenCure", value === undefined);
}

export function updateCure(this: WrackfenGame, dt: number): void {
  notBuilt("updateCure");
}
