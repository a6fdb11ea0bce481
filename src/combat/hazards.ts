import type { Obstacle } from "../core/district-layout";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { Enemy } from "./enemy";

export type HazardKind = "wreck" | "power" | "alarm";

/** Where a hazard stands; worked out from the district's obstacles, never saved. */
export interface HazardSite {
  id: number;
  kind: HazardKind;
  x: number;
  z: number;
  angle: number;
  hp: number; // at the start
  radius: number; // of its detonation
}

export interface SceneryProp {
  id: number; // its site's
  hp: number;
  fuse: number; // seconds
  spent: boolean;
}

/** What has happened to the hazards in this run. */
export interface Scenery {
  props: SceneryProp[];
  alarm?: { id: number; remaining: number; targets: number[] };
}

const fuseToasts: Record<HazardKind, string> = {
  wreck: "WRECK FUEL IGNITED / KEEP CLEAR",
  power: "ELECTRICAL CABINET / DISCHARGE IMMINENT",
  alarm: "SHOP ALARM / INFECTED DISTRACTED",
};

export function placeSceneryHazards(obstacles: readonly Obstacle[]): HazardSite[] {
  return notBuilt("placeSceneryHazards", []);
}

export function ensureScenery(run: RunState, sites: readonly HazardSite[]): Scenery | undefined {
  return notBuilt("ensureScenery", undefined);
}

/** True when the hazard's fuse starts. */
export function damageHazard(run: RunState, id: number, amount: number): boolean {
  return notBuilt("damageHazard", false);
}

/** The nearest unspent hazard on a shot line. */
export function hazardOnRay(
  run: RunState,
  sites: readonly HazardSite[],
  origin: Point,
  angle: number,
  length: number,
  width: number,
): { hazard: HazardSite; along: number } | undefined {
  return notBuilt("hazardOnRay", undefined);
}

/** The sounding alarm that this enemy walks to. */
export function alarmTarget(run: RunState, enemy: Enemy, sites: readonly HazardSite[]): HazardSite | undefined {
  return notBuilt("alarmTarget", undefined);
}

export function isValidScenery(value: unknown): value is Scenery {
  return notBuilt("isValidScenery", value === undefined);
}

export function damageStreetHazard(this: WrackfenGame, site: HazardSite, damage: number): void {
  if (!damageHazard(this.state, site.id, damage)) return;
  this.ui.toast(fuseToasts[site.kind]);
  this.audio.notify();
  this.saveTimer = 9; // checkpoint at the end of this step
}

export function blastStreetHazards(this: WrackfenGame, at: Point, radius: number, damage: number): void {
  if (this.practice) return;
  for (const site of this.hazardSites) {
    const inReach = Math.hypot(site.x - at.x, site.z - at.z) < radius;
    if (inReach && this.fuelSight(at, site)) this.damageStreetHazard(site, damage);
  }
}

export function updateStreetHazards(this: WrackfenGame, dt: number): void {
  notBuilt("updateStreetHazards");
}
