import { notBuilt } from "../core/not-built";
import type { PlayerProfile } from "../core/profile";
import type { RunState } from "../core/run-state";
import type { MissionMarker } from "./framework";

/** A mission as the pause menu lists it. */
export interface MissionCard {
  id: MissionMarker;
  title: string;
  state: "locked" | "available" | "active" | "complete";
  status: string;
  detail: string;
  reward: string;
  progress: number; // 0..1
}

export function requiredMissions(run: RunState, profile?: PlayerProfile): MissionCard[] {
  return notBuilt("requiredMissions", []);
}
