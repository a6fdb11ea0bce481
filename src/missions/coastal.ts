import type { AccessGrid } from "../combat/access-grid";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { BlockedReason, ObjectiveCard } from "./framework";
import type { ResearchMission } from "./research";

/** The way to the boats: a beacon inland, then the landing on the shore. */
export interface CoastalMission {
  phase: "beacon" | "decode" | "shore" | "evacuate" | "complete";
  beacon: Point;
  shore: Point;
  progress: number; // seconds of work in this phase
  blocked: BlockedReason;
  memory?: "sealed" | "decoded" | "delivered"; // Wobbin's shore memory
  announced?: boolean;
  voyage?: "waiting" | "boarding" | "sailed";
}

export const coastalConfig = {
  beaconSeconds: 5,
  shoreSeconds: 7,
  boardingSeconds: 14,
  boardingRadius: 7,
  radius: 3.5,
  shoreRadius: 5,
  threat: 4,
  score: 900,
} as const;

export const coastalUnlockWave = 2; // planned with the run, but shown and offered only from here on

export function coastalTarget(coastal: CoastalMission): Point {
  return coastal.phase === "beacon" || coastal.phase === "decode" ? coastal.beacon : coastal.shore;
}

export function coastalRadius(coastal: CoastalMission): number {
  if (coastal.phase === "evacuate") return coastalConfig.boardingRadius;
  return coastal.phase === "shore" ? coastalConfig.shoreRadius : coastalConfig.radius;
}

export function planCoastal(
  district: number,
  access: AccessGrid,
  withMemory = false,
  withVoyage = false,
): CoastalMission | null {
  return notBuilt("planCoastal", null);
}

/** Gives a restored lakeshore run the mission that it lacks; true when it did. */
export function ensureCoastal(run: RunState, access: AccessGrid): boolean {
  return notBuilt("ensureCoastal", false);
}

/** Fills the view so that the open mission is drawn as a research site. */
export function coastalGuidance(
  coastal: CoastalMission | undefined,
  view: ResearchMission,
): ResearchMission | undefined {
  return notBuilt("coastalGuidance", undefined);
}

export function coastalObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("coastalObjective", null);
}

export function isValidCoastal(value: unknown): value is CoastalMission {
  return notBuilt("isValidCoastal", value === undefined);
}

export function updateCoastal(this: WrackfenGame, dt: number): void {
  notBuilt("updateCoastal");
}
