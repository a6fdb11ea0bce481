import type { Enemy } from "../combat/enemy";
import type { Sight } from "../combat/sight";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { BlockedReason } from "./framework";
import type { RescueTask } from "./survivor";

export type EscortPhase = "waiting" | "escort" | "complete";

/** A person who follows the hero's trail to an exit. */
export interface EscortRecord {
  x: number;
  z: number;
  angle: number; // from +z towards +x
  exit: Point;
  phase: EscortPhase;
  path: Point[]; // breadcrumbs
  progress: number; // 0..4 of the hold at the exit, however long that takes
  blocked: BlockedReason;
  task?: RescueTask; // the specialist only
  wobbinWork?: number; // the specialist only: seconds of help spent
}

export interface EscortPoint {
  point: Point;
  kind: "person" | "transport";
}

export const rescueConfig = {
  contact: 2.6, // m
  follow: 1.8, // m
  tether: 12, // m
  speed: 4.2, // m/s
  threat: 3.2, // m
  exitRadius: 2.6, // m
  seconds: 4,
  pathLimit: 96,
  health: 15,
  score: 500, // times the district's number
} as const;

/** Everybody and everything under escort now. */
export function escortPoints(run: RunState): EscortPoint[] {
  return notBuilt("escortPoints", []);
}

export function threatensEscort(enemy: Enemy, escorts: readonly EscortPoint[], clear?: Sight): boolean {
  return notBuilt("threatensEscort", false);
}
