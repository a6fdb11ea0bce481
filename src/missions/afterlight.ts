import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { PlayerProfile } from "../core/profile";
import type { Point, RunState } from "../core/run-state";
import type { BlockedReason, ObjectiveCard } from "./framework";
import type { ResearchMission } from "./research";

/** After the cure: three readings of the surviving signal, sent home from an antenna. */
export interface AfterlightMission {
  phase: "pending" | "survey" | "uplink" | "complete";
  sites: Point[]; // none while pending, then three cases and the antenna
  index: number; // readings done
  progress: number; // seconds of work at this site
  blocked: BlockedReason;
}

export const afterlightConfig = {
  scanSeconds: 4,
  uplinkSeconds: 8,
  radius: 2.4,
  threat: 4,
  score: 1500,
  planeCap: 2,
  overflow: 600,
} as const;

export function afterlightUnlocked(profile: PlayerProfile): boolean {
  return profile.wardenCure === "cured" && profile.afterlight === undefined;
}

export function createAfterlight(): AfterlightMission | undefined {
  return notBuilt("createAfterlight", undefined);
}

/** Where the work is now; nowhere while the sites are still to be placed. */
export function afterlightSite(afterlight: AfterlightMission): Point | undefined {
  return afterlight.sites[afterlight.index];
}

/** Fills the view so that open readings are drawn as a research site. */
export function afterlightGuidance(
  afterlight: AfterlightMission | undefined,
  view: ResearchMission,
): ResearchMission | undefined {
  return notBuilt("afterlightGuidance", undefined);
}

export function afterlightObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("afterlightObjective", null);
}

export function afterlightMessage(mapped: boolean): string {
  return notBuilt("afterlightMessage", "");
}

/** Closes a restored run's readings once the signal is mapped. */
export function completeAfterlight(run: RunState, mapped: boolean): void {
  notBuilt("completeAfterlight");
}

export function isValidAfterlight(value: unknown): value is AfterlightMission {
  return notBuilt("isValidAfterlight", value === undefined);
}

export function updateAfterlight(this: WrackfenGame, dt: number): void {
  notBuilt("updateAfterlight");
}
