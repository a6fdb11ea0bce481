import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { CompanionFavour, CompanionPersonality } from "./companion-favours";
import type { Enemy } from "./enemy";
import type { Sight } from "./sight";

export type CompanionAttack = "laser" | "shock" | "ram" | "jam";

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
export interface CompanionFocus {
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
  range: 9, // m
  maxHits: 3, // targets of one shock
} as const;

/** Without a seed one is drawn. */
export function createCompanion(time: number, seed?: number, decoded = 0): CompanionRecord | undefined {
  return notBuilt("createCompanion", undefined);
}

export function findCompanionSpot(centre: Point, companion: CompanionRecord, view: CompanionView): Point | undefined {
  return notBuilt("findCompanionSpot", undefined);
}

/** Offers him the enemy that the hero has just hurt for a linked shot. */
export function focusCompanion(run: RunState, enemy: Enemy): void {
  notBuilt("focusCompanion");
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

export function isValidCompanion(value: unknown): value is CompanionRecord {
  return notBuilt("isValidCompanion", value === undefined);
}
