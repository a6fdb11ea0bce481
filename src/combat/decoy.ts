import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { Enemy } from "./enemy";
import type { Sight } from "./sight";

/** The noise decoy thrown last; it stays in the run when spent, to count those left. */
export interface Distraction {
  remaining: number; // decoys left after this throw
  age: number; // seconds since the throw
  x: number;
  z: number;
  fromX: number;
  fromZ: number;
  ids: number[]; // the lured enemies, chosen at landing
}

export const decoyConfig = {
  charges: 2,
  flight: 0.65, // s
  duration: 8, // s
  range: 16, // m
  maxTargets: 8,
  throwRange: 9, // m
} as const;

export function throwDecoy(run: RunState, point: Point): boolean {
  return notBuilt("throwDecoy", false);
}

/** True in the step in which the decoy lands. */
export function updateDecoy(run: RunState, dt: number, sight: Sight): boolean {
  return notBuilt("updateDecoy", false);
}

/** The decoy that this enemy walks to. */
export function decoyTarget(run: RunState, enemy: Enemy): Distraction | undefined {
  return notBuilt("decoyTarget", undefined);
}

export function isValidDecoy(value: unknown): value is Distraction {
  return notBuilt("isValidDecoy", value === undefined);
}
