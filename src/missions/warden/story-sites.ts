import { type Point, planarDistance } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import { operationPoints } from "../field/operation";
import { isMissionOpen } from "../framework";
import { findRingSite, isSpacedFrom } from "../kit/sites";

const storySites = { apart: 12, gap: 6 } as const; // m

/** Metres east of the hero, and of the first site, in the order tried. */
export interface PairOffsets {
  first: readonly number[];
  second: readonly number[];
}

/** The places that are known so far. */
export function knownPoints(...places: (Point | undefined)[]): Point[] {
  return places.filter((place) => place !== undefined);
}

/** Far enough from other missions for one of the Warden's. */
export function isOutOfTheWay(site: Point, others: readonly Point[]): boolean {
  return isSpacedFrom(others, site, storySites.gap);
}

/** Two rings at some distance from each other, with a way from the hero to the first and on to the second. */
export function planSitePair(
  run: RunState,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
  others: readonly Point[],
  offsets: PairOffsets,
): [Point, Point] | null {
  const jobs = operationPoints(run);
  const ringBeside = (from: Point, aside: number) => {
    const site = findRingSite({ x: from.x + aside, z: from.z }, access, obstacles, jobs);
    return site && isOutOfTheWay(site, others) && access.route(from, site) ? site : null;
  };
  for (const aside of offsets.first) {
    const first = ringBeside(run.player, aside);
    if (!first) continue;
    for (const further of offsets.second) {
      const second = ringBeside(first, further);
      if (second && planarDistance(first, second) >= storySites.apart) return [first, second];
    }
  }
  return null;
}

const placedMissions = ["relay", "rescue", "shopRescue", "convoy", "coastal", "treatment", "research"] as const;

/** Gives up the places of finished missions when a plan finds no room beside them. */
export function planWithRoom<Plan>(run: RunState, plan: (run: RunState) => Plan | null): Plan | null {
  const found = plan(run);
  if (found !== null) return found;
  const cleared = { ...run };
  for (const key of placedMissions) if (!isMissionOpen(run[key])) cleared[key] = undefined;
  return plan(cleared);
}
