import type { CompanionView } from "../combat/companion";
import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { BlockedReason, ObjectiveCard } from "./framework";

/** The last rescue: break the Warden's network and his guard, reach him, beat the Cycler, bring him out. */
export interface WardenFinaleMission {
  phase: "relays" | "breach" | "connect" | "cycler" | "extract" | "complete";
  relays: [Point, Point];
  relay: number; // relays broken
  progress: number; // seconds of work on a relay or the connection
  guards: number[]; // enemy ids
  blocked: BlockedReason | "signal";
  commander?: number; // the Warden's enemy id
  guardsResolved?: true;
  fieldAid?: true;
  reunion?: number; // seconds left
}

export const finaleConfig = {
  relaySeconds: 4,
  connectSeconds: 6,
  guards: 6,
  radius: 3,
  threat: 3.5,
  score: 3000,
} as const;

export function finaleCommander(run: RunState): Enemy | undefined {
  const id = run.wardenFinale?.commander;
  return run.zombies.find((enemy) => enemy.id === id && enemy.kind === "founder" && enemy.hp > 0);
}

export function finaleTarget(run: RunState): Point {
  return notBuilt("finaleTarget", { x: 0, z: 5 });
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToMaker(run: RunState, dt: number, access: CompanionView): boolean {
  return notBuilt("moveCompanionToMaker", false);
}

export function finaleObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("finaleObjective", null);
}

export function isValidWardenFinale(value: unknown): value is WardenFinaleMission {
  return notBuilt("isValidWardenFinale", value === undefined);
}
