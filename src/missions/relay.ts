import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { ObjectiveCard } from "./framework";

/** A drone relay that links up while the hero holds its ring clear. */
export interface RelayMission {
  x: number;
  z: number;
  phase: "available" | "linking" | "complete" | "expired";
  progress: number; // seconds of clear link
  remaining: number; // seconds to the deadline
  jammed: boolean;
}

export const relayConfig = { radius: 3.8, seconds: 12, deadline: 45, shield: 35, health: 25 } as const;

export function isRelayActive(relay: RelayMission | undefined): boolean {
  return relay?.phase === "available" || relay?.phase === "linking";
}

export function relayObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("relayObjective", null);
}

export function relayStatus(run: RunState): string {
  return notBuilt("relayStatus", "");
}

export function isValidRelay(value: unknown): value is RelayMission {
  return notBuilt("isValidRelay", value === undefined);
}

export function updateRelay(this: WrackfenGame, dt: number): void {
  notBuilt("updateRelay");
}
