import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { PlayerProfile } from "../core/profile";
import type { RunState } from "../core/run-state";
import type { BlockedReason, ObjectiveCard } from "./framework";

/** The field lab in Blackwater, where the prototype is prepared in three stages. */
export interface TreatmentMission {
  phase: "active" | "complete";
  x: number;
  z: number;
  stage: number; // stages finished
  progress: number; // seconds of work in this stage
  blocked: BlockedReason;
}

export const treatmentConfig = { radius: 2.6, threat: 4.5, seconds: 4, stages: 3, score: 1250 } as const;

export function treatmentObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("treatmentObjective", null);
}

export function treatmentMessage(stage: PlayerProfile["wardenTreatment"]): string {
  return notBuilt("treatmentMessage", "");
}

/** Closes a restored run's lab when the profile has the prototype. */
export function completeTreatment(run: RunState, stage: PlayerProfile["wardenTreatment"]): void {
  notBuilt("completeTreatment");
}

export function isValidTreatment(value: unknown): value is TreatmentMission {
  return notBuilt("isValidTreatment", value === undefined);
}

export function updateTreatment(this: WrackfenGame, dt: number): void {
  notBuilt("updateTreatment");
}
