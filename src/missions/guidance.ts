import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { ObjectiveCard } from "./framework";

/** Keeps the tracker on one mission for a while, so that it doesn't flicker between near ones. */
export class MissionFocus {
  choose(time: number, cards: readonly (ObjectiveCard | null)[]): ObjectiveCard | null {
    return notBuilt("MissionFocus.choose", null);
  }

  clear(): void {
    notBuilt("MissionFocus.clear");
  }
}

/** Whether the mission behind a marker can be tracked now; any other text is not active. */
export function isMarkerActive(run: RunState, marker: string): boolean {
  return notBuilt("isMarkerActive", false);
}

export function updateRescueGuidance(this: WrackfenGame): void {
  notBuilt("updateRescueGuidance");
}
