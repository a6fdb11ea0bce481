import { type Point, pointAlong } from "../../core/geometry";
import { random } from "../../core/random";
import type { RunState } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { isHostile } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";
import type { CompanionFavour, FavourKind } from "./companion-favours";
import type { CompanionPersonality } from "./companion-reactions";

export type CompanionStrike = "laser" | "shock" | "ram";
export type CompanionAttack = CompanionStrike | "jam";

/** The attack being wound up. */
export interface CompanionAction {
  kind: CompanionAttack;
  time: number; // seconds of wind-up left
  duration: number;
  target: number; // enemy id
  x: number; // the aim point
  z: number;
  fromX: number;
  fromZ: number;
  linked?: boolean;
  favourFree?: boolean; // paid by a favour, not from `attacks`
}

/** The enemy that the hero has just hurt, for the linked shot. */
interface CompanionFocus {
  target: number;
  remaining: number; // seconds
}

/** Wobbin, the robot dog, who visits in short spells. All clocks are in seconds. */
export interface CompanionRecord {
  phase: "away" | "arriving" | "active" | "leaving";
  seed: number; // state of his own generator
  nextAt: number; // run time of the next visit
  x: number;
  z: number;
  angle: number;
  remaining: number; // battery
  phaseTime: number; // left of arriving or leaving
  think: number;
  cooldown: number;
  chatter: number;
  attacks: number; // left in this visit
  orbit: number; // preferred bearing around the hero
  visits: number;
  decoded: number; // signal stages, 0 to 3
  signal: number; // decoding in this visit; -1 once a stage is done
  goal: Point;
  greeting?: number;
  action?: CompanionAction;
  favour?: CompanionFavour;
  favourUsed?: boolean;
  focus?: CompanionFocus;
  jamUsed?: boolean;
  linkedUsed?: boolean;
  repairing?: boolean;
  curing?: boolean;
  personality?: CompanionPersonality;
}

/** What his rules may ask of the street. */
export interface CompanionView {
  free: (point: Point) => boolean;
  clear: Sight;
  visible: (point: Point) => boolean;
}

export interface CompanionHit {
  kind: "hit";
  attack: CompanionStrike;
  from: Point;
  to: Point;
  targets: number[]; // enemy ids; none when it missed
  damage: number;
}

export type CompanionEvent =
  | { kind: "arrival" | "departure" | "chat" | "linked" }
  | { kind: "decode"; stage: number }
  | { kind: "favour"; favour: FavourKind }
  | { kind: "jam"; from: Point; targets: number[] }
  | CompanionHit;

export const companionConfig = {
  firstMin: 28, // s to the first visit
  firstMax: 48,
  returnMin: 55, // s between visits
  returnMax: 95,
  visitMin: 18, // s of battery
  visitMax: 30,
  arrival: 0.8, // s
  departure: 0.7, // s
  leash: 9, // m
  roam: 46, // m from the town's centre; his targets may stand further out
  range: 9, // m
  maxHits: 3, // targets of one shock
} as const;

export const linkedShotConfig = {
  decoded: 1, // signal stage needed
  windup: 0.65, // s
  focus: 2, // s
  bonus: 1.6,
  cost: 2, // attacks
} as const;

const spotConfig = { radii: [3.2, 2.5, 4.4], bearings: 16, limit: 44 } as const; // m, a count, m from the town's centre

export const largestSeed = 2 ** 32 - 1;

/** Without a seed one is drawn. */
export function createCompanion(
  time: number,
  seed = 1 + Math.floor(random() * largestSeed),
  decoded = 0,
): CompanionRecord {
  const companion: CompanionRecord = {
    phase: "away",
    seed: seed >>> 0 || 1,
    nextAt: time,
    x: 0,
    z: 0,
    angle: 0,
    remaining: 0,
    phaseTime: 0,
    think: 0,
    cooldown: 0,
    chatter: 0,
    attacks: 0,
    orbit: 0,
    visits: decoded,
    decoded,
    signal: 0,
    goal: { x: 0, z: 0 },
  };
  companion.nextAt += companionRange(companion, companionConfig.firstMin, companionConfig.firstMax);
  return companion;
}

/** Wobbin's own chance, in (0, 1). Its state is stored, so a continued run draws what it would have drawn. */
export function companionRandom(companion: CompanionRecord): number {
  let state = companion.seed;
  state ^= state << 13;
  state ^= state >>> 17;
  state ^= state << 5;
  companion.seed = state >>> 0 || 1;
  return companion.seed / 2 ** 32;
}

export function companionRange(companion: CompanionRecord, least: number, most: number): number {
  return least + companionRandom(companion) * (most - least);
}

export function companionPick<Choice>(companion: CompanionRecord, choices: readonly Choice[]): Choice {
  return choices[Math.floor(companionRandom(companion) * choices.length)];
}

/** On screen, with a straight way to it from `from`. */
export function isInPlainView(view: Pick<CompanionView, "visible" | "clear">, from: Point, point: Point): boolean {
  return view.visible(point) && view.clear(from, point);
}

/** A place for him beside the centre, as near to his preferred bearing as the street allows. */
export function findCompanionSpot(
  centre: Point,
  companion: CompanionRecord,
  view: CompanionView,
  limit: number = spotConfig.limit,
): Point | undefined {
  const { radii, bearings } = spotConfig;
  for (const radius of radii) {
    for (let turn = 0; turn < bearings; turn++) {
      const spot = pointAlong(centre, companion.orbit + (2 * Math.PI * turn) / bearings, radius);
      const inTown = Math.abs(spot.x) < limit && Math.abs(spot.z) < limit;
      if (inTown && view.free(spot) && isInPlainView(view, centre, spot)) return spot;
    }
  }
}

export function isGreeting(companion: CompanionRecord): boolean {
  return (companion.greeting ?? 0) > 0;
}

/** Here, and neither attacking nor at work for a mission. */
export function isCompanionIdle({ phase, action, repairing, curing }: CompanionRecord): boolean {
  return phase === "active" && !action && !repairing && !curing;
}

export function hasLinkedShot(companion: CompanionRecord): boolean {
  return companion.decoded >= linkedShotConfig.decoded && !companion.linkedUsed;
}

/** Offers him the enemy that the hero has just hurt for a linked shot. */
export function focusCompanion({ companion }: RunState, enemy: Enemy): void {
  if (companion?.phase !== "active" || !hasLinkedShot(companion) || !isHostile(enemy)) return;
  companion.focus = { target: enemy.id, remaining: linkedShotConfig.focus };
}

export function clearCompanionReaction(companion: CompanionRecord): void {
  if (companion.personality) companion.personality.reaction = undefined;
}

/** Every rule that moves him out of "active" calls this, or the run can't be saved. */
export function dropCompanionTasks(companion: CompanionRecord): void {
  companion.action = undefined;
  companion.favour = undefined;
  clearCompanionReaction(companion);
}

export function departCompanion(companion: CompanionRecord, events: CompanionEvent[]): void {
  companion.phase = "leaving";
  companion.phaseTime = companionConfig.departure;
  dropCompanionTasks(companion);
  events.push({ kind: "departure" });
}

/** Grants a signal stage that was decoded elsewhere. Never lowers his own. */
export function raiseCompanionStage(companion: CompanionRecord, stage: number): void {
  companion.decoded = Math.max(companion.decoded, stage);
  if (companion.visits >= stage) return;
  companion.visits = stage;
  clearCompanionReaction(companion); // a gesture is stored with the number of its visit
}
