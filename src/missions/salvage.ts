import type { AccessGrid } from "../combat/access-grid";
import type { Enemy } from "../combat/enemy";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { ObjectiveCard } from "./framework";

/** A cache of ammunition whose alarm draws the infected. */
export interface SalvageCache {
  x: number;
  z: number;
  phase: "dormant" | "available" | "opening" | "complete";
  tracked: boolean;
  progress: number; // seconds held
  alarm: number; // seconds left
  ids: number[]; // the enemies that the alarm drew
  reward?: { machinegun: number; rocket: number; score: number };
}

export const detourConfig = {
  seconds: 6,
  alarm: 10,
  hear: 20,
  limit: 6,
  radius: 1.8,
  threat: 3.5,
  machinegun: 90,
  rocket: 3,
  score: 750,
} as const;

export function planDetour(district: number, access: AccessGrid): SalvageCache | undefined {
  return notBuilt("planDetour", undefined);
}

export function detourAlarmTarget(run: RunState, enemy: Enemy): Point | undefined {
  return notBuilt("detourAlarmTarget", undefined);
}

export function salvageObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("salvageObjective", null);
}

export function isValidSalvage(value: unknown): value is SalvageCache {
  return notBuilt("isValidSalvage", value === undefined);
}

export function updateSalvage(this: WrackfenGame, dt: number): void {
  notBuilt("updateSalvage");
}
