import { aboveZero, isBoolean, isNumberIn, isPointWithin, isRecord } from "../core/fields";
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
  if (!isRecord(value) || !isPointWithin(value, 39) || !isBoolean(value.jammed)) return false;
  const { seconds, deadline } = relayConfig;
  const { phase, progress, remaining, jammed } = value;
  if (!isNumberIn(progress, 0, seconds) || !isNumberIn(remaining, 0, deadline)) return false;
  if (phase === "complete") return progress === seconds && !jammed;
  if (progress === seconds) return false;
  if (phase === "linking") return isNumberIn(remaining, aboveZero);
  return !jammed && ((phase === "available" && remaining === deadline) || (phase === "expired" && remaining === 0));
}

export function updateRelay(this: WrackfenGame, dt: number): void {
  notBuilt("updateRelay");
}
