import type { WrackfenGame } from "../../core/game";
import { bearingTo, clampNumber, type Point, planarDistance } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import type { CameraObstacle } from "../../core/street/street-view";
import { isFinisherStage } from "../hero/finishers";
import { wardenGestureTarget } from "./entourage";

/** Absent until the run's first ambush. */
export interface AlleyEncounters {
  count: number;
  nextAt: number; // run time
}

export const alleyAmbushLimits = { limit: 2, firstAt: 35, gap: 95 } as const;
/** Where the lunging walker may stand, in metres. */
export const ambushSpot = { nearest: 1.2, farthest: 3.2, margin: 0.45, routeMargin: 0.35 } as const;
const doorway = { wallHeight: 3, offWall: 0.65, offHero: 1.5, offCorner: 0.7 } as const; // m
const ambushTiming = { checkEvery: 0.25, holdFire: 0.15 } as const; // s

/** A coordinate along a wall, a little to one side of the hero's and clear of the corners. */
function alongWall(hero: number, side: number, centre: number, length: number): number {
  const half = length / 2 - doorway.offCorner;
  return clampNumber(hero + side * doorway.offHero, centre - half, centre + half);
}

/** One place before each of a building's four walls. */
function doorways({ x, z, w, d }: CameraObstacle, hero: Point): Point[] {
  return [-1, 1].flatMap((side) => [
    { x: x + side * (w / 2 + doorway.offWall), z: alongWall(hero.z, side, z, d) },
    { x: alongWall(hero.x, side, x, w), z: z + side * (d / 2 + doorway.offWall) },
  ]);
}

export function isAmbushDistance(distance: number): boolean {
  return distance >= ambushSpot.nearest && distance <= ambushSpot.farthest;
}

function isAmbushDue({ alleyEncounters, time }: RunState): boolean {
  if (!alleyEncounters) return time >= alleyAmbushLimits.firstAt;
  return alleyEncounters.count < alleyAmbushLimits.limit && time >= alleyEncounters.nextAt;
}

/** The doorway nearest the hero from which a walker can lunge at him now. */
export function findAlleyAmbushPoint(
  run: RunState,
  obstacles: readonly CameraObstacle[],
  enabled: boolean,
  free: (point: Point) => boolean,
  routeClear: Sight,
): Point | undefined {
  if (!enabled || !isAmbushDue(run) || !isFinisherStage(run, obstacles)) return;
  const hero = run.player;
  return obstacles
    .filter((box) => box.height >= doorway.wallHeight)
    .flatMap((box) => doorways(box, hero))
    .filter((point) => isAmbushDistance(planarDistance(point, hero)) && free(point) && routeClear(hero, point))
    .sort((a, b) => planarDistance(a, hero) - planarDistance(b, hero))
    .at(0);
}

function countAlleyEncounter(run: RunState): void {
  run.alleyEncounters = { count: (run.alleyEncounters?.count ?? 0) + 1, nextAt: run.time + alleyAmbushLimits.gap };
}

/** True when an ambush was staged; the step ends there. */
export function tryAlleyAmbush(this: WrackfenGame, dt: number): boolean {
  this.alleyCheckIn = Math.max(0, this.alleyCheckIn - dt);
  if (this.alleyCheckIn > 0) return false;
  this.alleyCheckIn = ambushTiming.checkEvery;
  const { state: run, graphics } = this;
  const routeClear: Sight = (from, to) => this.supplyAccess.clearRoute(from, to, ambushSpot.routeMargin);
  const point = graphics.alleyAmbushPoint(run, ({ x, z }) => this.isFree(x, z, ambushSpot.margin), routeClear);
  const walker = point && this.spawnEnemy("walker", undefined, point);
  if (!walker) return false;

  walker.angle = bearingTo(walker, run.player);
  graphics.renderZombies(run.zombies, run.wardenRecovery, wardenGestureTarget(run), 0); // the finisher takes a drawn body
  const weapon = run.player.weapon === "saber" ? "saber" : "chainsaw";
  this.damageEnemy(walker, walker.hp, { knockback: true });
  countAlleyEncounter(run);
  if (!graphics.combatBeat(run, walker, routeClear, weapon)) return false;
  this.audio.alleyFinish(weapon, false);
  this.shotTimer = Math.max(this.shotTimer, ambushTiming.holdFire);
  this.dialogue.scene("doorway-quip", run);
  this.saveCheckpoint();
  return true;
}
