import { type Point, planarDistance, pointAlong } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { type AccessGrid, isFiniteAtMost } from "../../core/street/access-grid";
import { type EnemyKind, isHostile } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";

/** Where supplies may come down: on the connected street, and in view. */
export interface DropZone {
  grid: AccessGrid;
  visible: (point: Point) => boolean;
}

/** The rings round the hero to try, and the bearing to begin at: 0 is ahead of him, 8 behind. */
export interface SpotSearch {
  radii: readonly number[];
  offset: number;
}

const threatLimit = 2.5;
const heavyThreatKinds: ReadonlySet<EnemyKind> = new Set(["boss", "brute", "cycler", "armored", "oskid"]);
const proximity = { radius: 3.5, heavyRadius: 6, heavyScale: 4, attackingScale: 2 } as const;
const strikeZone = { threat: 8, acid: 2.5, bossSlam: 5.5, other: 3.2, margin: 0.5, aftershock: 6 } as const; // m
const wayConfig = { shares: [0.25, 0.5, 0.75], weight: 0.5 } as const;
const spotConfig = { bearings: 16, fallbackRadii: [12, 15, 18], reach: 18, atHand: 3 } as const; // m
/** Two crates in one place look like one, and hide each other's names. */
const crowding = {
  within: 1.2, // m
  beside: 1.3, // m
  bearings: 8,
  threat: 0.5, // so a spot of its own is worth a little danger
} as const;

function proximityThreat(enemy: Enemy, point: Point): number {
  const heavy = heavyThreatKinds.has(enemy.kind);
  const closeness = 1 - planarDistance(enemy, point) / (heavy ? proximity.heavyRadius : proximity.radius);
  if (closeness <= 0) return 0;
  const attacking = enemy.intent && enemy.intent.phase !== "recover";
  return closeness ** 2 * (heavy ? proximity.heavyScale : 1) * (attacking ? proximity.attackingScale : 1);
}

function isAboutToStrike({ intent, kind }: Enemy, point: Point): boolean {
  if (intent?.phase !== "windup" || intent.kind === "charge" || intent.kind === "summon") return false;
  const blowReach = kind === "boss" && intent.kind === "slam" ? strikeZone.bossSlam : strikeZone.other;
  return planarDistance(intent, point) < (intent.kind === "acid" ? strikeZone.acid : blowReach) + strikeZone.margin;
}

export function threatAt(run: RunState, point: Point): number {
  let threat = 0;
  for (const enemy of run.zombies) {
    if (!isHostile(enemy)) continue;
    threat += proximityThreat(enemy, point);
    if (isAboutToStrike(enemy, point)) threat += strikeZone.threat;
    if (enemy.aftershock && planarDistance(enemy.aftershock, point) < strikeZone.aftershock)
      threat += strikeZone.threat;
  }
  return threat;
}

function isTaken({ pickups }: RunState, spot: Point): boolean {
  return pickups.some((pickup) => planarDistance(pickup, spot) < crowding.within);
}

/** The spot itself, or one beside it where something lies there already. */
export function spotOfItsOwn(run: RunState, grid: AccessGrid, spot: Point): Point {
  if (!isTaken(run, spot)) return spot;
  const { beside, bearings } = crowding;
  for (let turn = 0; turn < bearings; turn++) {
    const next = pointAlong(spot, (2 * Math.PI * turn) / bearings, beside);
    if (grid.contains(next.x, next.z) && grid.clearRoute(spot, next) && !isTaken(run, next)) return next;
  }
  return spot;
}

/** The threat at a point and on the hero's straight way there. */
function routeThreat(run: RunState, point: Point): number {
  const { x, z } = run.player;
  let threat = threatAt(run, point);
  for (const share of wayConfig.shares) {
    threat += wayConfig.weight * threatAt(run, { x: x + (point.x - x) * share, z: z + (point.z - z) * share });
  }
  return threat;
}

/** The hero sees it and can walk straight to it without much danger. */
export function isSupplyReachable(run: RunState, supply: Point, { grid, visible }: DropZone): boolean {
  const distance = planarDistance(run.player, supply);
  if (!isFiniteAtMost(distance, spotConfig.reach) || !grid.clearRoute(run.player, supply) || !visible(supply)) {
    return false;
  }
  return isFiniteAtMost(distance, spotConfig.atHand) || routeThreat(run, supply) < threatLimit;
}

function safestSpot(run: RunState, { grid, visible }: DropZone, { radii, offset }: SpotSearch): Point | undefined {
  const hero = run.player;
  let safest: Point | undefined;
  let least = threatLimit;
  for (const radius of radii) {
    for (let step = 0; step < spotConfig.bearings; step++) {
      const spot = pointAlong(hero, hero.angle + ((step + offset) * 2 * Math.PI) / spotConfig.bearings, radius);
      if (!grid.contains(spot.x, spot.z) || !grid.clearRoute(hero, spot) || !visible(spot)) continue;
      const threat = routeThreat(run, spot) + (isTaken(run, spot) ? crowding.threat : 0);
      if (threat === 0) return spot;
      if (threat >= least) continue;
      least = threat;
      safest = spot;
    }
  }
  return safest;
}

/** The safest reachable spot on the search's rings, or failing that farther out. */
export function findSupplySpot(run: RunState, zone: DropZone, search: SpotSearch): Point | undefined {
  return safestSpot(run, zone, search) ?? safestSpot(run, zone, { ...search, radii: spotConfig.fallbackRadii });
}
