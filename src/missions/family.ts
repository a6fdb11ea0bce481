import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { EscortPhase, EscortRecord } from "./escort";
import type { ObjectiveCard } from "./framework";
import { isMissionOpen } from "./framework";

/** Corrick and Dakko, who only leave together. */
export interface FamilyMission {
  phase: EscortPhase;
  members: [EscortRecord, EscortRecord];
  progress: number; // 0..4 of the hold at the exit
  roles?: true; // as Rovan's brothers they wait for each other and work at the exit
}

export const familyConfig = {
  names: ["Corrick", "Dakko"],
  seconds: 4,
  score: 1200,
  speeds: [4.2, 3.4],
  follow: [1, 2],
} as const;

export function isFamilyOpen(family: FamilyMission | undefined): boolean {
  return isMissionOpen(family);
}

export function membersAtExit(family: FamilyMission): number {
  return notBuilt("membersAtExit", 0);
}

export function familyObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("familyObjective", null);
}

export function isValidFamily(value: unknown): value is FamilyMission {
  return notBuilt("isValidFamily", value === undefined);
}

export function updateFamily(this: WrackfenGame, dt: number): void {
  notBuilt("updateFamily");
}
