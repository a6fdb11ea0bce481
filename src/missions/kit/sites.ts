import { type Point, planarDistance, pointAlong } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { isPointWithin } from "../../core/saves/fields";
import { type AccessGrid, isWalkableCell } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import { centralStreet, isMissionOpen } from "../framework";

const siteConfig = {
  radii: [14, 18, 10, 22], // m from the centre, in the order tried
  bearings: 16,
  limit: 39, // m from the middle of the district
  spacing: 8, // m
  ring: 3.8, // m
  margin: 4.4, // m from every obstacle
  rimPoints: 8,
} as const;

const outerSpots: readonly Point[] = [
  { x: 0, z: -20 },
  { x: 0, z: 20 },
  { x: -20, z: 0 },
  { x: 20, z: 0 },
];

export function isSpacedFrom(points: readonly Point[], point: Point, gap: number = siteConfig.spacing): boolean {
  return points.every((other) => planarDistance(other, point) >= gap);
}

/** For the stored points that a mission has in the streets. */
export function isSite(value: unknown): value is Point {
  return isPointWithin(value, siteConfig.limit);
}

function holdsRing(site: Point, access: AccessGrid, obstacles: readonly Obstacle[]): boolean {
  const { ring, margin, rimPoints } = siteConfig;
  if (!access.contains(site.x, site.z) || !isWalkableCell(obstacles, site.x, site.z, margin)) return false;
  for (let step = 0; step < rimPoints; step++) {
    const rim = pointAlong(site, (2 * Math.PI * step) / rimPoints, ring);
    if (!access.contains(rim.x, rim.z)) return false;
  }
  return true;
}

/** A place near the centre, in whole metres, where a mission's ring lies wholly on open street. */
export function findRingSite(
  centre: Point,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
  avoid: readonly Point[] = [],
): Point | null {
  const { radii, bearings, limit } = siteConfig;
  for (const radius of radii) {
    for (let step = 0; step < bearings; step++) {
      const { x, z } = pointAlong(centre, Math.PI + (2 * Math.PI * step) / bearings, radius);
      const site = { x: Math.round(x) + 0, z: Math.round(z) + 0 }; // + 0: a save can't hold -0
      if (isPointWithin(site, limit) && isSpacedFrom(avoid, site) && holdsRing(site, access, obstacles)) return site;
    }
  }
  return null;
}

/** Searches round the centre and, where that is too crowded, round the district's open streets. */
export function firstOpenSpot<Found>(centre: Point, find: (spot: Point) => Found | null): Found | null {
  for (const spot of [centre, centralStreet, ...outerSpots]) {
    const found = find(spot);
    if (found !== null) return found;
  }
  return null;
}

/** Plans a mission as if the hero stood at each of those places in turn. */
export function planNearHero<Mission>(run: RunState, plan: (run: RunState) => Mission | null): Mission | null {
  return firstOpenSpot(run.player, ({ x, z }) => plan({ ...run, player: { ...run.player, x, z } }));
}

/** The points of the research that other missions keep away from. */
export function researchPoints({ research }: RunState): Point[] {
  return isMissionOpen(research) ? [research.cache, research.terminal] : [];
}

/** The points of the readings after the cure, which are placed before anybody who is to be rescued. */
export function readingPoints({ afterlight }: RunState): Point[] {
  return isMissionOpen(afterlight) ? afterlight.sites : [];
}
