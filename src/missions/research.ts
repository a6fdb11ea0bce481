import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { BlockedReason, ObjectiveCard } from "./framework";

/** A case to recover, then a terminal to hold. The pursuit is one too, and other missions are drawn as one. */
export interface ResearchMission {
  phase: "cache" | "uplink" | "complete";
  cache: Point;
  terminal: Point;
  progress: number; // seconds of work in this phase
  blocked: BlockedReason;
}

export const researchConfig = { radius: 2.4, threat: 4, cacheSeconds: 2, uplinkSeconds: 8, score: 750 } as const;

export function researchTarget(research: ResearchMission): Point {
  return research.phase === "cache" ? research.cache : research.terminal;
}

export function researchObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("researchObjective", null);
}

export function pursuitObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("pursuitObjective", null);
}

export function isValidResearch(value: unknown): value is ResearchMission {
  return notBuilt("isValidResearch", value === undefined);
}

export function updateResearch(this: WrackfenGame, dt: number): void {
  notBuilt("updateResearch");
}
