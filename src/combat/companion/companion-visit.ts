import { bearingTo, offHeading, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { fixedStep, isFighting, type RunState, ruleStep } from "../../core/run-state";
import { vehicleTable } from "../../core/tables";
import { threatsWithin } from "../weapons/loadout";
import {
  type CompanionEvent,
  type CompanionRecord,
  type CompanionView,
  companionConfig,
  companionRange,
  createCompanion,
  departCompanion,
  dropCompanionTasks,
  findCompanionSpot,
  isGreeting,
  isInPlainView,
} from "./companion";
import { advanceAttack, chooseAttack, jamOpening } from "./companion-attacks";
import { pickFavour, protectedPerson, tickFavour } from "./companion-favours";
import { signalStages } from "./companion-reactions";

export const visitConfig = {
  retry: 3, // s until he looks for a spot again
  attacksMin: 8,
  attacksMax: 12,
  firstRest: 1, // s before the first attack
  firstChatMin: 8, // s
  firstChatMax: 14,
  chatMin: 13, // s
  chatMax: 20,
  greeting: 2.4, // s
  greetingRoom: 4, // m round the hero that must be free of infected
  think: 0.4, // s
  drift: 0.35, // rad a decision
  leashSlack: 0.3, // m
  decodeSeconds: 10,
  decodeReach: 6, // m
  topSpeed: 22, // m/s
  lag: 0.2, // s behind a goal that moves; with less, its drift would turn him round as he runs
  rideWay: 1, // rad to either side of a ride's heading where he would be run over
  lost: 18, // m from the hero, who may gain nearly as much while he lands
  atGoal: 0.1, // m
  settled: 1.5, // m from his spot
} as const;

function landAt(companion: CompanionRecord, spot: Point): void {
  companion.x = spot.x;
  companion.z = spot.z;
  companion.goal = spot;
  companion.phase = "arriving";
  companion.phaseTime = companionConfig.arrival;
  dropCompanionTasks(companion);
}

export function isFirstMeeting({ visits, decoded }: CompanionRecord): boolean {
  return visits === 1 && decoded === 0;
}

function beginVisit(run: RunState, companion: CompanionRecord, view: CompanionView, events: CompanionEvent[]): void {
  companion.orbit = companionRange(companion, -Math.PI, Math.PI);
  const spot = findCompanionSpot(run.player, companion, view);
  if (!spot) {
    companion.nextAt = run.time + visitConfig.retry;
    return;
  }
  landAt(companion, spot);
  companion.remaining = companionRange(companion, companionConfig.visitMin, companionConfig.visitMax);
  companion.attacks = Math.floor(companionRange(companion, visitConfig.attacksMin, visitConfig.attacksMax + 1));
  companion.chatter = companionRange(companion, visitConfig.firstChatMin, visitConfig.firstChatMax);
  companion.cooldown = visitConfig.firstRest;
  companion.think = companion.signal = 0;
  companion.jamUsed = companion.linkedUsed = companion.favourUsed = companion.focus = undefined;
  companion.visits++;
  if (isFirstMeeting(companion)) companion.greeting = visitConfig.greeting;
  events.push({ kind: "arrival" });
}

function endVisit(run: RunState, companion: CompanionRecord): void {
  companion.phase = "away";
  companion.remaining = 0;
  companion.nextAt = run.time + companionRange(companion, companionConfig.returnMin, companionConfig.returnMax);
}

/** True while the first meeting has all his attention. */
function greet(run: RunState, companion: CompanionRecord, dt: number, view: CompanionView): boolean {
  if (!isGreeting(companion)) return false;
  const { player, zombies } = run;
  const disturbed = threatsWithin(run, zombies, visitConfig.greetingRoom).some((enemy) => view.clear(player, enemy));
  companion.greeting = disturbed ? 0 : Math.max(0, (companion.greeting ?? 0) - dt);
  if (!disturbed) companion.angle = bearingTo(companion, player);
  return !disturbed;
}

/** True in the step that completes a stage: one a visit, and in the Warden's campaign one a district. */
function decode(run: RunState, companion: CompanionRecord, dt: number, view: CompanionView): boolean {
  const { decoded, signal, visits } = companion;
  const cap = run.wardenCampaign ? Math.min(signalStages.rescue, run.district + 1) : signalStages.rescue;
  if (decoded >= cap || signal < 0 || visits <= decoded) return false;
  if (planarDistance(companion, run.player) > visitConfig.decodeReach || !view.clear(companion, run.player))
    return false;
  companion.signal += dt;
  if (companion.signal < visitConfig.decodeSeconds) return false;
  companion.decoded++;
  companion.signal = -1;
  return true;
}

function runClocks(companion: CompanionRecord, dt: number, events: CompanionEvent[]): void {
  if (companion.focus) {
    companion.focus.remaining -= dt;
    if (companion.focus.remaining <= 0) companion.focus = undefined;
  }
  companion.cooldown = Math.max(0, companion.cooldown - dt);
  companion.think = Math.max(0, companion.think - dt);
  companion.chatter -= dt;
  if (companion.chatter > 0) return;
  companion.chatter = companionRange(companion, visitConfig.chatMin, visitConfig.chatMax);
  events.push({ kind: "chat" });
}

/** Out of the picture, or behind a corner, he may be for as long as he runs back. */
function isWithHero({ player }: RunState, companion: CompanionRecord, view: CompanionView): boolean {
  if (planarDistance(player, companion) > visitConfig.lost) return false;
  const isInSight = view.free(companion) && isInPlainView(view, player, companion);
  return isInSight || nextStride(companion, fixedStep, view) !== undefined;
}

/** He stays where he stands until his spot has moved off, or its drift would keep him trotting. */
function isSettled({ player }: RunState, companion: CompanionRecord, spot: Point, view: CompanionView): boolean {
  if (planarDistance(companion, companion.goal) > visitConfig.atGoal) return false;
  const isAtHand = planarDistance(companion, spot) < visitConfig.settled;
  return isAtHand && view.free(companion) && isInPlainView(view, player, companion);
}

/** A spot that he sees; where there is none, he runs on to the last one, and looks round the corner from there. */
function chooseGoal(run: RunState, companion: CompanionRecord, view: CompanionView): void {
  const { player } = run;
  const onLeash = (point: Point) => planarDistance(player, point) < companionConfig.leash - visitConfig.leashSlack;
  const isDriving = player.vehicle !== null && vehicleTable[player.vehicle.kind].road;
  const isInWay = (point: Point) => isDriving && offHeading(player, point) < visitConfig.rideWay;
  const free = (point: Point) => onLeash(point) && !isInWay(point) && view.free(point) && view.clear(companion, point);
  const centre = protectedPerson(run) ?? player;
  const spot = findCompanionSpot(centre, companion, { ...view, free }, companionConfig.roam);
  if (!spot) return;
  companion.orbit = bearingTo(centre, spot); // or he would run to and fro where his side is free by turns
  if (isInWay(companion) || !isSettled(run, companion, spot, view)) companion.goal = spot;
}

function decide(run: RunState, companion: CompanionRecord, view: CompanionView, events: CompanionEvent[]): void {
  companion.think = visitConfig.think;
  if (!isWithHero(run, companion, view)) {
    const spot = findCompanionSpot(run.player, companion, view);
    if (spot) landAt(companion, spot);
    else departCompanion(companion, events);
    return;
  }
  companion.orbit += companionRange(companion, -visitConfig.drift, visitConfig.drift);
  const flanker = jamOpening(run, companion, view);
  const favour = flanker ? undefined : pickFavour(run, view);
  if (favour) events.push({ kind: "favour", favour });
  if (!companion.action && companion.cooldown === 0) chooseAttack(run, companion, view, flanker, events);
}

/** Where he gets towards his goal, if need be along a wall; nowhere when he is there, or when the way is blocked. */
function nextStride(companion: CompanionRecord, dt: number, view: CompanionView): Point | undefined {
  const { atGoal, lag, topSpeed } = visitConfig;
  const { x, z, goal } = companion;
  for (const end of [goal, { x: goal.x, z }, { x, z: goal.z }]) {
    const distance = planarDistance(companion, end);
    const stride = Math.min(distance, dt * Math.min(topSpeed, distance / lag));
    const next = pointAlong(companion, bearingTo(companion, end), stride);
    if (distance > atGoal && view.free(next) && view.clear(companion, next)) return next;
  }
}

function trot(companion: CompanionRecord, dt: number, view: CompanionView): void {
  const next = nextStride(companion, dt, view);
  if (!next) return;
  companion.angle = bearingTo(companion, next);
  companion.x = next.x;
  companion.z = next.z;
}

function accompany(
  run: RunState,
  companion: CompanionRecord,
  dt: number,
  view: CompanionView,
  events: CompanionEvent[],
): void {
  tickFavour(run, dt);
  if (greet(run, companion, dt, view)) return;
  if (decode(run, companion, dt, view)) events.push({ kind: "decode", stage: companion.decoded });
  runClocks(companion, dt, events);
  chooseGoal(run, companion, view); // by his next thought a running hero would be far ahead
  if (companion.think === 0) decide(run, companion, view, events);
  if (companion.phase !== "active") return;
  if (companion.action) advanceAttack(run, companion, companion.action, dt, view, events);
  else trot(companion, dt, view);
}

/** One step of Wobbin's coming, fighting and going. It hurts nobody: that is left to whoever gets the events. */
export function advanceCompanion(run: RunState, dt: number, view: CompanionView): CompanionEvent[] {
  const events: CompanionEvent[] = [];
  if (!isFighting(run) || ruleStep(dt) === 0) return events;
  run.companion ??= createCompanion(run.time);
  const { companion } = run;
  if (companion.phase === "away") {
    if (run.time >= companion.nextAt) beginVisit(run, companion, view, events);
    return events;
  }
  companion.phaseTime = Math.max(0, companion.phaseTime - dt);
  if (companion.phase === "leaving") {
    if (companion.phaseTime === 0) endVisit(run, companion);
    return events;
  }
  companion.remaining = Math.max(0, companion.remaining - dt);
  if (companion.remaining === 0 || companion.attacks === 0) departCompanion(companion, events);
  else if (companion.phase === "active") accompany(run, companion, dt, view, events);
  else if (companion.phaseTime === 0) companion.phase = "active";
  return events;
}
