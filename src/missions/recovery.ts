import type { CompanionView } from "../combat/companion";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { EscortRecord } from "./escort";
import type { ObjectiveCard } from "./framework";
import { isMissionOpen } from "./framework";

/** Wobbin treats the Warden, who then follows the hero to the medics. */
export interface WardenRecoveryMission {
  commander: number; // the Warden's enemy id
  phase: "contact" | "escort" | "complete";
  contact: number; // seconds of treatment
  patient: EscortRecord;
  fieldAid?: true;
}

export const recoveryConfig = { contact: 2.6, seconds: 2, signal: 5, score: 2000 } as const;

export function isRecoveryOpen(recovery: WardenRecoveryMission | undefined): boolean {
  return isMissionOpen(recovery);
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToWarden(run: RunState, dt: number, access: CompanionView): boolean {
  return notBuilt("moveCompanionToWarden", false);
}

export function wardenRecoveryObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("wardenRecoveryObjective", null);
}

export function recoveryHelpText(): string {
  return notBuilt("recoveryHelpText", "");
}

/** Takes the Warden out of a restored run once he has been evacuated. */
export function completeRecovery(run: RunState, evacuated: boolean): void {
  notBuilt("completeRecovery");
}

export function isValidWardenRecovery(value: unknown): value is WardenRecoveryMission {
  return notBuilt("isValidWardenRecovery", value === undefined);
}

export function updateWardenRecovery(this: WrackfenGame, dt: number): void {
  notBuilt("updateWardenRecovery");
}
