import { hasHostileNear } from "../../combat/enemies/crowds";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep, timerRounding } from "../../core/run-state";
import { isNumberIn, isOneOf } from "../../core/saves/fields";
import type { Sight } from "../../core/street/sight";
import type { BlockedReason, MissionMarker, ObjectiveCard } from "../framework";

/** A mission whose planner looks for a place from time to time. */
export type ScannedMission = MissionMarker | "campaign";

const workConfig = { margin: 0.3, wallSlack: 0.01 } as const; // m

export const blockedReasons: readonly BlockedReason[] = ["", "vehicle", "distance", "path", "threat"];

/** False while a mission's driver has nothing to do at all. */
export function areMissionsRunning({ practice, state }: WrackfenGame): boolean {
  return !practice && isFighting(state);
}

/** The campaign's missions are placed before the district's building is secured, but not worked on. */
export function awaitsBuilding(run: RunState): boolean {
  return run.breachCampaign === true && run.breach?.phase !== "complete";
}

/** Counts a missing mission's clock down; true when its planner is to try, at once and then every period. */
export function isScanDue({ scans }: WrackfenGame, mission: ScannedMission, period: number, dt: number): boolean {
  const left = (scans[mission] ?? 0) - dt;
  scans[mission] = left > 0 ? left : period;
  return left <= 0;
}

/** The line test for work points; what is wider or slimmer keeps another margin from the obstacles. */
export function workSight(game: WrackfenGame, margin: number = workConfig.margin): Sight {
  return (from, to) => game.supplyAccess.clearRoute(from, to, margin);
}

/** The line test for people on foot, who can't pass any wall either. */
export function escortSight(game: WrackfenGame): Sight {
  const onStreet = workSight(game);
  return (from, to) =>
    onStreet(from, to) &&
    game.wallDistance(from.x, from.z, to.x, to.z) >= planarDistance(from, to) - workConfig.wallSlack;
}

export function isThreatened(run: RunState, point: Point, reach: number, clear?: Sight): boolean {
  return hasHostileNear(point, run.zombies, reach, clear);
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

/** What a validator asks of a phase that lasts so many seconds. */
export function isValidWork(work: { progress?: unknown; blocked?: unknown }, seconds: number, done: boolean): boolean {
  const { progress, blocked } = work;
  if (!isNumberIn(progress, 0, seconds) || !isOneOf(blocked, blockedReasons)) return false;
  return done ? progress === seconds && blocked === "" : progress !== seconds;
}

/** Cards are only for a hero who can follow them; a divine rescue doesn't take them away. */
export function canFollowCards({ phase, player }: RunState): boolean {
  return phase === "playing" && player.hp > 0;
}

type CardTexts = Pick<ObjectiveCard, "marker" | "step" | "title" | "detail" | "seconds">;

/** A card that leads to a copy of the target; it is a hold only with `progress`, from 0 to 1. */
export function cardTo(run: RunState, target: Point, texts: CardTexts, progress: number | null = null): ObjectiveCard {
  const distance = Math.round(planarDistance(run.player, target));
  return { ...texts, target: { x: target.x, z: target.z }, distance, progress };
}

interface WorkPoint {
  marker: ObjectiveCard["marker"];
  target: Point;
  radius: number; // m
  seconds: number; // length of this phase
  progress: number; // seconds done
  blocked: string;
  needsSight?: true; // from behind a wall the way leads on, even inside the ring
}

/** The card of a point that is worked on foot, with the title and detail of its step. */
export function workCard(
  run: RunState,
  { marker, target, radius, seconds, progress, blocked, needsSight }: WorkPoint,
  textsOf: (step: "vehicle" | "cover" | "hold" | "fetch") => [title: string, detail: string],
): ObjectiveCard {
  const inside = planarDistance(run.player, target) <= radius;
  const isHidden = needsSight && blocked === "path";
  const onFoot = blocked === "threat" ? "cover" : inside && !isHidden ? "hold" : "fetch";
  const step = run.player.vehicle ? "vehicle" : onFoot;
  const [title, detail] = textsOf(step);
  return cardTo(run, target, { marker, step, title, detail, seconds }, inside ? progress / seconds : null);
}
