import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";

/** The run's fields that hold a field mission. */
export type MissionKey =
  | "relay"
  | "rescue"
  | "family"
  | "shopRescue"
  | "convoy"
  | "detour"
  | "research"
  | "treatment"
  | "wardenRecovery"
  | "wardenCure"
  | "afterlight"
  | "coastal"
  | "operation"
  | "wardenPursuit"
  | "wardenFinale"
  | "breach";

/** What cards and tracking call a mission; often not its key. */
export type MissionMarker =
  | "relay"
  | "survivor"
  | "family"
  | "shop"
  | "convoy"
  | "detour"
  | "research"
  | "treatment"
  | "recovery"
  | "cure"
  | "afterlight"
  | "coast"
  | "operation"
  | "pursuit"
  | "warden-finale"
  | "breach";

/** Everything that the guidance can lead to. */
export type MarkerId = MissionMarker | "evac" | "kit" | "mission" | "ammo" | "memory" | "shortcut";

export type ObjectiveStep = "vehicle" | "cover" | "meet" | "wait" | "regroup" | "fetch" | "hold" | "escort";

/** Why work is paused; empty while it runs. */
export type BlockedReason = "" | "vehicle" | "distance" | "path" | "threat";

/** What the tracker shows and where it leads. */
export interface ObjectiveCard {
  marker: MarkerId;
  step: ObjectiveStep;
  title: string;
  detail: string;
  target: Point;
  distance: number; // whole metres, in a straight line
  progress: number | null; // 0..1 of a hold
  seconds?: number; // length of the hold, 4 when absent
}

export interface MissionEntry {
  key: MissionKey;
  title: string;
  marker: MissionMarker;
}

export interface ChecklistEntry {
  id: MissionKey;
  title: string;
  done: boolean;
}

export interface MissionStatus {
  short: string;
  next: string;
  remaining: number; // kills still needed in this wave
  done: number;
  total: number;
}

/** In checklist order. A key without a row is never assigned. */
export const missionList: readonly MissionEntry[] = [];

export function isMissionAssigned(run: RunState, key: MissionKey): boolean {
  return notBuilt("isMissionAssigned", false);
}

export function missionChecklist(run: RunState): ChecklistEntry[] {
  return notBuilt("missionChecklist", []);
}

/** Gates the district's victory. */
export function allMissionsComplete(run: RunState): boolean {
  return notBuilt("allMissionsComplete", true);
}

/** Gates the boss's arrival. */
export function readyForFinale(run: RunState): boolean {
  return notBuilt("readyForFinale", true);
}

export function missionStatus(run: RunState): MissionStatus {
  return notBuilt("missionStatus", { short: "", next: "", remaining: 0, done: 0, total: 0 });
}

export function missionObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("missionObjective", null);
}

export function isBeforeBoss(run: RunState): boolean {
  return !run.bossSpawned && !run.bossArrival;
}
