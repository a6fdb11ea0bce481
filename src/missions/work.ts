import { hostilesNear } from "../combat/crowds";
import type { Sight } from "../combat/sight";
import type { WrackfenGame } from "../core/game";
import { type Point, planarDistance, type RunState, ruleStep, timerRounding } from "../core/run-state";
import type { BlockedReason } from "./framework";

type ScanClock = Extract<keyof WrackfenGame, `${string}Scan`>;

const workConfig = { margin: 0.3, wallSlack: 0.01 } as const; // m

/** Counts a missing mission's clock down; true when its planner is to try, at once and then every period. */
export function isScanDue(game: WrackfenGame, clock: ScanClock, period: number, dt: number): boolean {
  game[clock] -= dt;
  if (game[clock] > 0) return false;
  game[clock] = period;
  return true;
}

/** The line test for work points. */
export function workSight(game: WrackfenGame): Sight {
  return (from, to) => game.supplyAccess.clearRoute(from, to, workConfig.margin);
}

/** The line test for people on foot, who can't pass any wall either. */
export function escortSight(game: WrackfenGame): Sight {
  const onStreet = workSight(game);
  return (from, to) =>
    onStreet(from, to) &&
    game.wallDistance(from.x, from.z, to.x, to.z) >= planarDistance(from, to) - workConfig.wallSlack;
}

export function isThreatened(run: RunState, point: Point, reach: number, clear: Sight): boolean {
  return hostilesNear(point, run.zombies, reach, clear).length > 0;
}

/** The first thing that keeps the hero from working at a point. */
export function workBlocker(
  run: RunState,
  point: Point,
  { radius, threat }: { radius: number; threat: number },
  clear: Sight,
): BlockedReason {
  if (run.player.vehicle) return "vehicle";
  if (planarDistance(run.player, point) > radius) return "distance";
  if (!clear(run.player, point)) return "path";
  return isThreatened(run, point, threat, clear) ? "threat" : "";
}

/** True once the work is done; its progress is then exactly the length. */
export function addProgress(work: { progress: number }, amount: number, length: number): boolean {
  work.progress += amount;
  if (work.progress < length - timerRounding) return false;
  work.progress = length;
  return true;
}

/** One step of a phase that lasts so many seconds, unless it is blocked; true when the phase ends. */
export function advanceWork(work: { progress: number; blocked: string }, dt: number, seconds: number): boolean {
  return !work.blocked && addProgress(work, ruleStep(dt), seconds);
}
