import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { Enemy } from "./enemy";
import type { Sight } from "./sight";

export type FireSource = "barrel" | "flame";

export interface FirePatch {
  x: number;
  z: number;
  radius: number;
  remaining: number; // seconds
  dps: number;
  source: FireSource;
}

/** Burning ground; it never hurts the hero. */
export interface GroundFire {
  patches: FirePatch[];
  tick: number; // seconds gathered toward the next burn
}

export const groundFireConfig = {
  capacity: 24,
  tick: 0.2, // s
  barrelLife: 5.6, // s
  flameLife: 3.2, // s
  barrelDps: 48,
  flameDps: 36,
} as const;

/** Answers the patch that was lit or refreshed. */
export function igniteGround(run: RunState, point: Point, source: FireSource, sight: Sight): FirePatch | undefined {
  return notBuilt("igniteGround", undefined);
}

export function burnGround(
  run: RunState,
  dt: number,
  sight: Sight,
  hit: (enemy: Enemy, amount: number, patch: FirePatch) => void,
): void {
  notBuilt("burnGround");
}

export function isValidGroundFire(value: unknown): value is GroundFire {
  return notBuilt("isValidGroundFire", value === undefined);
}
