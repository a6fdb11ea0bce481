import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { Enemy } from "./enemy";
import type { Sight } from "./sight";

export type AutoSupport = "bomb" | "plane" | "helicopter" | "grenade";

/** The crowd that is worth a grenade. */
export const groundSupportRule = { minimum: 6, reach: 11, clusterRadius: 5 } as const; // hostiles, m, m

export function pickGrenadeTarget(hero: Point, enemies: readonly Enemy[], sight?: Sight): Enemy | undefined {
  return notBuilt("pickGrenadeTarget", undefined);
}

/** Picks its own grenade target when none is named; null says that there is none. */
export function chooseAutoSupport(
  run: RunState,
  nearby: readonly Enemy[],
  heliTime: number,
  planeTime: number,
  all: readonly Enemy[] = nearby,
  groundReady = true,
  airReady = true,
  grenadeTarget?: Enemy | null,
): AutoSupport | undefined {
  return notBuilt("chooseAutoSupport", undefined);
}
