import type { CompanionView } from "../combat/companion";
import type { Obstacle } from "../core/district-layout";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { EscortPhase } from "./escort";
import type { BlockedReason, ObjectiveCard } from "./framework";
import { isMissionOpen } from "./framework";

/** A transport full of survivors, escorted through a road barrier to the exit. */
export interface ConvoyMission {
  phase: EscortPhase;
  x: number;
  z: number;
  angle: number;
  route: [Point, Point, ...Point[]]; // the gate stands on the second point
  next: number; // index of the point it drives to; the route's length at the exit
  progress: number; // seconds held at the exit
  blocked: BlockedReason;
  gate?: { progress: number; open: boolean };
}

export interface ConvoyGate {
  x: number;
  z: number;
  angle: number;
  console: Point;
}

export const convoyConfig = {
  radius: 2.7,
  speed: 2.8,
  contact: 4.2,
  tether: 10,
  threat: 5.5,
  seconds: 4,
  score: 1500,
  gateSeconds: 6,
} as const;

const gateSize = { width: 6.9, depth: 0.36, consoleOffset: 4.1 } as const; // m

export function isConvoyOpen(convoy: ConvoyMission | undefined): boolean {
  return isMissionOpen(convoy);
}

export function convoyGate(convoy: ConvoyMission): ConvoyGate {
  const [start, { x, z }] = convoy.route;
  const angle = Math.atan2(x - start.x, z - start.z);
  const { consoleOffset } = gateSize;
  return { x, z, angle, console: { x: x + consoleOffset * Math.cos(angle), z: z - consoleOffset * Math.sin(angle) } };
}

/** The box that blocks the road while the gate is closed. */
export function gateBarrier(convoy: ConvoyMission): Obstacle {
  const { x, z, angle } = convoyGate(convoy);
  const cos = Math.abs(Math.cos(angle));
  const sin = Math.abs(Math.sin(angle));
  return { x, z, w: gateSize.width * cos + gateSize.depth * sin, d: gateSize.width * sin + gateSize.depth * cos };
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToBarrier(run: RunState, dt: number, access: CompanionView): boolean {
  return notBuilt("moveCompanionToBarrier", false);
}

export function convoyObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("convoyObjective", null);
}

export function isValidConvoy(value: unknown): value is ConvoyMission {
  return notBuilt("isValidConvoy", value === undefined);
}

export function updateConvoy(this: WrackfenGame, dt: number): void {
  notBuilt("updateConvoy");
}
