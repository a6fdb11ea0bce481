import {
  type CompanionRecord,
  type CompanionView,
  companionConfig,
  createCompanion,
  dropCompanionTasks,
  findCompanionSpot,
} from "../../combat/companion/companion";
import { signalStages } from "../../combat/companion/companion-reactions";
import { visitConfig } from "../../combat/companion/companion-visit";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { amend, type RunState } from "../../core/run-state";
import { workSight } from "../kit/work";

const callConfig = {
  battery: 18, // s
  atGoal: 0.05, // m
} as const;
const standingRoom = 0.6; // m from every obstacle

/** The street as Wobbin sees it, with routes that keep `margin` metres from every obstacle. */
export function companionView(game: WrackfenGame, margin: number): CompanionView {
  return {
    free: ({ x, z }) => game.isFree(x, z, standingRoom),
    clear: workSight(game, margin),
    visible: (point) => game.graphics.companionVisible(point),
  };
}

/** The Warden's story may need Wobbin before his first visit. */
export function companionOf(run: RunState): CompanionRecord {
  run.companion ??= createCompanion(run.time, undefined, signalStages.rescue);
  return run.companion;
}

export function isCompanionWithin(companion: CompanionRecord, place: Point, reach: number): boolean {
  const { phase } = companion;
  return phase !== "away" && phase !== "leaving" && planarDistance(companion, place) <= reach;
}

/** Drops him beside a place, even behind the outer houses, where he never lands by himself; false when there is no room. */
export function callCompanion(companion: CompanionRecord, place: Point, view: CompanionView): boolean {
  const spot =
    findCompanionSpot(place, companion, view) ?? findCompanionSpot(place, companion, view, companionConfig.roam);
  if (!spot) return false;
  dropCompanionTasks(companion);
  amend(companion, { ...spot, goal: spot, phase: "arriving", phaseTime: companionConfig.arrival });
  return true;
}

/** One step at his post: his battery is spared, and he does nothing else. */
export function holdCompanion(companion: CompanionRecord, step: number): void {
  dropCompanionTasks(companion);
  const phaseTime = Math.max(0, companion.phaseTime - step);
  amend(companion, { remaining: callConfig.battery, attacks: 0, greeting: 0, phaseTime });
  if (phaseTime === 0) companion.phase = "active";
}

/** Keeps him beside a place that may move. */
export function keepCompanionBeside(
  companion: CompanionRecord,
  place: Point,
  speed: number,
  step: number,
  view: CompanionView,
): void {
  companion.think = Math.max(0, companion.think - step);
  if (companion.think === 0) {
    companion.think = visitConfig.think;
    companion.goal = findCompanionSpot(place, companion, view) ?? companion.goal;
  }
  const left = planarDistance(companion, companion.goal);
  if (left <= callConfig.atGoal) return;
  const next = pointAlong(companion, bearingTo(companion, companion.goal), Math.min(left, speed * step));
  if (view.free(next) && view.clear(companion, next)) amend(companion, next);
}

/** Wobbin's job is done, and he goes at once. */
export function dismissCompanion(companion: CompanionRecord): void {
  dropCompanionTasks(companion);
  const idle = { remaining: 0, attacks: 0, repairing: undefined, curing: undefined };
  amend(companion, { ...idle, phase: "leaving", phaseTime: companionConfig.departure });
}
