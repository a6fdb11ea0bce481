import type { Obstacle } from "../core/district-layout";
import { isRecord } from "../core/fields";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { Enemy } from "./enemy";
import type { Sight } from "./sight";

/** The shelf rack that blocks a passage until the Oskid kicks it down. */
export interface KickRack {
  broken: boolean;
}

export type KickRackLayout = Obstacle;

export const kickRackConfig = { depth: 0.8, settle: 1.1, parts: 21 } as const; // m, s, pieces of its collapse

export function createKickRack(): KickRack {
  return { broken: false };
}

export function isValidKickRack(value: unknown): value is KickRack {
  return isRecord(value) && typeof value.broken === "boolean";
}

export function findKickRack(obstacles: readonly Obstacle[]): KickRackLayout | undefined {
  return notBuilt("findKickRack", undefined);
}

/** Where a kick along the heading meets the rack. */
export function castKickRack(
  box: KickRackLayout,
  from: Point,
  heading: number,
  range = 3.8,
): { x: number; z: number; distance: number } | undefined {
  return notBuilt("castKickRack", undefined);
}

/** Answers the point struck when the enemy's kick has just broken the rack. */
export function breakKickRack(
  run: RunState,
  box: KickRackLayout | undefined,
  enemy: Enemy,
  sight: Sight,
): Point | undefined {
  return notBuilt("breakKickRack", undefined);
}
