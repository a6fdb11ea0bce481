import type { WrackfenGame } from "../core/game";
import type { HomeRole } from "../core/home-contacts";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { AccessGrid } from "./access-grid";
import type { AllyCard } from "./allies";

/** The engineer's grid: a circle in the street that discharges into those lured into it. */
export interface Defense {
  x: number;
  z: number;
  charges: number;
  phase: "ready" | "warning" | "discharge" | "spent";
  time: number; // seconds left of the phase; when ready, of the recharge
  scan: number; // seconds
}

export const defenseConfig = {
  charges: 2,
  radius: 4.5, // m
  warning: 1.4, // s
  discharge: 0.8, // s
  cooldown: 12, // s
  scan: 0.5, // s
  targets: 16,
  damage: 420,
} as const;

export function createDefense(contacts: readonly HomeRole[] | undefined, grid: AccessGrid): Defense | undefined {
  return notBuilt("createDefense", undefined);
}

/** True when the engineer's rescue has just earned the grid. */
export function enableDefense(run: RunState, grid: AccessGrid): boolean {
  return notBuilt("enableDefense", false);
}

export function isValidDefense(value: unknown): value is Defense {
  return notBuilt("isValidDefense", value === undefined);
}

export function defenseCards(defense: Defense | undefined): AllyCard[] {
  return notBuilt("defenseCards", []);
}

export function updateDefense(this: WrackfenGame, dt: number): void {
  notBuilt("updateDefense");
}
