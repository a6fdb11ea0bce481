import type { Point } from "../../core/geometry";
import { type EnemyKind, enemyKindTable, isCommonKind, isHeavy } from "../../core/tables";
import type { Suppression } from "../weapons/kits";
import type { Aftershock } from "./boss";
import type { FlankOrder } from "./entourage";
import type { EnemyIntent } from "./intents";

/** One infected in the street; saved with the run. */
export interface Enemy {
  id: number; // from the counter shared with pickups
  kind: EnemyKind;
  x: number;
  z: number;
  angle: number; // radians from +z towards +x
  hp: number;
  maxHp: number;
  hit: number; // seconds of hit flash left
  attack: number; // seconds until a special attack may start; runs below 0
  seed: number; // in [0, 100), varies the pose
  stagger?: number; // seconds without movement or contact damage
  intent?: EnemyIntent;
  order?: FlankOrder;
  suppression?: Suppression;
  aftershock?: Aftershock;
}

/** The names shown over special enemies; walkers and runners have none. */
export const enemyTitles: Readonly<Partial<Record<EnemyKind, string>>> = {
  armored: "SIMCOE GRUMBALO",
  brute: "DORNO PRETZEL",
  spitter: "PLAGUE CARRIER",
  charger: "SKARN",
  howler: "ZUMBI",
  founder: "THE WARDEN",
  boss: "CYCLER",
  oskid: "OSKID / SHELF KICK",
  cycler: "MINI CYCLER",
};

/** The share of a ram's force that a kind takes. */
export const knockbackScale: Readonly<Record<EnemyKind, number>> = {
  walker: 1,
  runner: 1,
  spitter: 1,
  howler: 1,
  armored: 0.45,
  charger: 0.45,
  brute: 0.3,
  cycler: 0.3,
  founder: 0.3,
  oskid: 0.3,
  boss: 0.16,
};

const radiusPerSize = { body: 0.37, hit: 0.42, arms: 0.43 } as const; // m
const lureBreakDistance = 3; // m; any nearer, the hero is the better bait

/** For loops over the horde, whose records are of one shape (ARCHITECTURE.md); `planarDistance` serves all. */
export function distanceToHero(enemy: Enemy, hero: Point): number {
  return Math.sqrt((enemy.x - hero.x) ** 2 + (enemy.z - hero.z) ** 2);
}

/** They take the Warden's orders and can be pinned. */
export function isFlankKind({ kind }: Pick<Enemy, "kind">): boolean {
  return isCommonKind(kind) || kind === "armored";
}

/** Worth a plasma mark or the holy chain. */
export function isComboTarget(enemy: Enemy): boolean {
  return enemy.hp > 0 && isHeavy(enemy.kind);
}

/** Free to follow a decoy or an alarm. */
export function isLurable(enemy: Enemy, hero: Point): boolean {
  if (enemy.hp <= 0 || !isCommonKind(enemy.kind)) return false;
  if (enemy.intent || enemy.order || (enemy.stagger ?? 0) > 0) return false;
  return distanceToHero(enemy, hero) > lureBreakDistance;
}

/** Never shortens a stagger that is running. */
export function staggerEnemy(enemy: Enemy, seconds: number): void {
  enemy.stagger = Math.max(enemy.stagger ?? 0, seconds);
}

export function bodyRadius(kind: EnemyKind): number {
  return enemyKindTable[kind].size * radiusPerSize.body;
}

/** How far from its centre a kind touches and is touched. */
export function armsReach(kind: EnemyKind): number {
  return enemyKindTable[kind].size * radiusPerSize.arms;
}

/** How near to its centre a shot must pass. */
export function hitRadius(kind: EnemyKind): number {
  return enemyKindTable[kind].size * radiusPerSize.hit;
}
