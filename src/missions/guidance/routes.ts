import { type Point, planarDistance } from "../../core/geometry";
import type { AccessGrid } from "../../core/street/access-grid";
import type { MarkerId, ObjectiveCard, ObjectiveStep } from "../framework";

export interface GuidanceRoute {
  points: Point[]; // the hero first, the target last
  marker: MarkerId;
  distance: number; // whole metres along the streets
}

/** Searching the streets is dear: an answer lasts this long, or until one of its ends has moved this far. */
const searchConfig = { seconds: 0.5, drift: 0.75 } as const; // s, m

const cornerReach = 0.9; // m

const routedSteps: readonly ObjectiveStep[] = ["cover", "meet", "regroup", "escort", "fetch"];

export function pathLength(points: readonly Point[]): number {
  let length = 0;
  for (let leg = 1; leg < points.length; leg++) length += planarDistance(points[leg - 1], points[leg]);
  return length;
}

function hasLeft(noted: Point | null, now: Point): boolean {
  return !noted || planarDistance(noted, now) > searchConfig.drift;
}

/** Leads the hero through the streets to the tracked objective. */
export class RescueNavigator {
  readonly streets: AccessGrid;
  private path: Point[] | null = null;
  private target: Point | null = null;
  private step: ObjectiveStep | "" = "";
  private from: Point | null = null;
  private checkedAt = -Infinity;

  constructor(streets: AccessGrid) {
    this.streets = streets;
  }

  update(time: number, hero: Point, card: ObjectiveCard | null): GuidanceRoute | null {
    if (!card || !routedSteps.includes(card.step)) {
      this.clear();
      return null;
    }
    if (this.isStale(time, hero, card)) this.search(time, hero, card);
    const { path } = this;
    if (!path) return null;
    let next = 1;
    while (next + 1 < path.length && this.leavesBehind(path[next], hero, path[next + 1])) next++;
    this.path = [{ x: hero.x, z: hero.z }, ...path.slice(next)];
    return { points: this.path, marker: card.marker, distance: Math.round(pathLength(this.path)) };
  }

  /** The next update searches at once. */
  clear(): void {
    this.path = null;
    this.target = null;
    this.from = null;
    this.step = "";
    this.checkedAt = -Infinity;
  }

  private isStale(time: number, hero: Point, { step, target }: ObjectiveCard): boolean {
    if (step !== this.step || hasLeft(this.target, target) || time < this.checkedAt) return true;
    if (time - this.checkedAt < searchConfig.seconds) return false;
    return !this.path || hasLeft(this.from, hero) || !this.seesCorner(this.path, hero);
  }

  private seesCorner(path: readonly Point[], hero: Point): boolean {
    return this.streets.clearRoute(hero, path[1], this.streets.leaning);
  }

  /** Whoever cuts a corner touches the wall there and sees nothing beyond it: he is led on all the same, not back. */
  private leavesBehind(corner: Point, hero: Point, next: Point): boolean {
    return planarDistance(hero, corner) < cornerReach || this.streets.leadsStraight(hero, next);
  }

  private search(time: number, hero: Point, { step, target }: ObjectiveCard): void {
    this.path = this.streets.route(hero, target);
    this.target = { x: target.x, z: target.z };
    this.from = { x: hero.x, z: hero.z };
    this.step = step;
    this.checkedAt = time;
  }
}

/** Remembers street distances to supplies until the hero has moved on. */
export class SupplyGuidanceRoutes {
  private access: AccessGrid | null = null;
  private from: Point | null = null;
  private checkedAt = -Infinity;
  private readonly distances = new Map<string, number>();

  /** Metres; infinite for a point that can't be reached. */
  distance(access: AccessGrid, hero: Point, target: Point, time: number): number {
    this.forgetIfStale(access, hero, time);
    if (!access.contains(target.x, target.z)) return Infinity;
    if (access.clearRoute(hero, target)) return planarDistance(hero, target);
    const key = `${target.x}:${target.z}`;
    const known = this.distances.get(key);
    if (known !== undefined) return known;
    const route = access.route(hero, target);
    const distance = route ? pathLength(route) : Infinity;
    this.distances.set(key, distance);
    return distance;
  }

  private forgetIfStale(access: AccessGrid, hero: Point, time: number): void {
    const age = time - this.checkedAt;
    if (access === this.access && age >= 0 && age < searchConfig.seconds && !hasLeft(this.from, hero)) return;
    this.distances.clear();
    this.access = access;
    this.from = { x: hero.x, z: hero.z };
    this.checkedAt = time;
  }
}
