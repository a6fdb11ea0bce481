import { bearingTo, type Point } from "../../core/geometry";
import type { EnemyKind } from "../../core/tables";
import { distanceToHero, type Enemy } from "./enemy";
import { type EnemyIntent, type IntentKind, isWallStunned, recoverSeconds, wallStunSeconds } from "./intents";

export const exposedBonus = { multiplier: 1.25, color: 0x8bf1df } as const;
export const blindSideCone = { halfAngle: Math.PI / 3, minRange: 0.1, range: 10 } as const;

/** The attack that leaves a kind open when it misses. */
export const exposingAttacks: Readonly<Partial<Record<EnemyKind, IntentKind>>> = {
  charger: "charge",
  oskid: "kick",
  brute: "slam",
  cycler: "slam",
  boss: "slam",
};

const kickFollowThrough = 0.25; // seconds of a kick's recovery before the opening

/** How much of the opening after a missed heavy attack is left, 0 to 1. */
export function exposedFraction(enemy: Enemy): number {
  const { intent } = enemy;
  if (enemy.hp <= 0 || intent?.phase !== "recover" || !intent.missed || intent.hit) return 0;
  if (intent.kind !== exposingAttacks[enemy.kind] || !Number.isFinite(intent.time) || intent.time <= 0) return 0;
  if (intent.kind === "kick" && intent.time > recoverSeconds.kick - kickFollowThrough) return 0;
  return Math.min(1, intent.time / (isWallStunned(enemy) ? wallStunSeconds : recoverSeconds[intent.kind]));
}

/** A Mini Cycler that is winding up its slam. */
export function hasBlindSide(enemy: Enemy): enemy is Enemy & { intent: EnemyIntent } {
  const { intent } = enemy;
  if (enemy.kind !== "cycler" || enemy.hp <= 0 || intent?.kind !== "slam" || intent.phase !== "windup") return false;
  return Number.isFinite(intent.time) && intent.time > 0 && Number.isFinite(intent.heading);
}

/** The hero stands behind an enemy that has a blind side. */
export function inBlindSide(enemy: Enemy, hero: Point): boolean {
  if (!hasBlindSide(enemy)) return false;
  const distance = distanceToHero(enemy, hero);
  if (distance < blindSideCone.minRange || distance > blindSideCone.range) return false;
  const bearing = bearingTo(enemy, hero);
  return Math.cos(bearing - enemy.intent.heading - Math.PI) >= Math.cos(blindSideCone.halfAngle);
}
