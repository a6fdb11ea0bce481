import { bearingTo, clampNumber, type Point, planarDistance } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import type { EnemyKind } from "../../core/tables";
import type { Enemy } from "./enemy";

export type IntentKind = "kick" | "charge" | "summon" | "acid" | "slam";

/** A special enemy's telegraphed attack; only a charge has an active phase. */
export interface EnemyIntent {
  kind: IntentKind;
  phase: "windup" | "active" | "recover";
  time: number; // seconds left in the phase
  heading: number;
  x: number; // where the target stood when the wind-up began
  z: number;
  hit: boolean;
  missed?: boolean;
  wallStun?: true;
  disruption?: number; // damage that a howler took while calling
  interrupted?: true;
}

export const shelfKickConfig = {
  range: 3.8,
  halfAngle: 0.48,
  windup: 2.3,
  recovery: 1.35,
  cooldown: 6,
  pushSpeed: 8,
  pushSeconds: 0.32,
} as const;

export const windupSeconds: Readonly<Record<IntentKind, number>> = {
  kick: shelfKickConfig.windup,
  charge: 1.15,
  summon: 1.6,
  acid: 1.2,
  slam: 1.25,
};

export const recoverSeconds: Readonly<Record<IntentKind, number>> = {
  kick: shelfKickConfig.recovery,
  charge: 0.95,
  summon: 0.8,
  acid: 0.8,
  slam: 0.8,
};

const cooldownSeconds: Readonly<Record<IntentKind, number>> = {
  kick: shelfKickConfig.cooldown,
  charge: 4,
  summon: 10,
  acid: 3.5,
  slam: 4,
};

/** A kick starts a step outside its range. */
export const kickStartRange = 4.2; // m

/** Each special kind's attack, and between which distances it starts, in metres. */
export const specialAttacks: Readonly<
  Partial<Record<EnemyKind, { kind: IntentKind; within: number; beyond?: number }>>
> = {
  oskid: { kind: "kick", within: kickStartRange },
  charger: { kind: "charge", within: 15, beyond: 3 },
  howler: { kind: "summon", within: 22 },
  founder: { kind: "summon", within: 22 },
  spitter: { kind: "acid", within: 14 },
  brute: { kind: "slam", within: 5.5 },
  cycler: { kind: "slam", within: 5.5 },
  boss: { kind: "slam", within: 9 },
};

export const chargeSpeed = 13; // m/s
export const chargeSeconds = 0.72;
export const chargeReach = chargeSpeed * chargeSeconds;
export const wallStunSeconds = 1.45;
export const silencedRingColor = 0xf1a9d7;

const telegraphRadii = { acid: 2.5, boss: 5.5, other: 3.2 } as const;
const disruptionConfig = { healthShare: 0.1, min: 90, max: 240 } as const;
const oskidVisit = { wave: 2, time: 50 } as const;
const ridingPushScale = 0.25;
const weaveModes = ["direct", "left", "right"] as const;
const weave = { beyond: 5, within: 13, direct: 0, left: -0.4, right: 0.4 } as const; // m; sideways for each metre on
const leastKickDistance = 0.001; // m
const acidLob = { flight: 0.65, arc: 2.2, landingHeight: 0.12 } as const; // s, m, m

export function startIntent(enemy: Enemy, target: Point, sees: boolean): EnemyIntent | undefined {
  const attack = specialAttacks[enemy.kind];
  if (!attack || enemy.intent || enemy.attack > 0 || !sees) return;
  const distance = planarDistance(enemy, target);
  if (distance >= attack.within || distance <= (attack.beyond ?? -Infinity)) return;
  enemy.intent = {
    kind: attack.kind,
    phase: "windup",
    time: windupSeconds[attack.kind],
    heading: bearingTo(enemy, target),
    x: target.x,
    z: target.z,
    hit: false,
  };
  return enemy.intent;
}

function beginRecovery(intent: EnemyIntent): void {
  intent.phase = "recover";
  intent.time = recoverSeconds[intent.kind];
}

function endWindup(intent: EnemyIntent): void {
  if (intent.kind === "charge") {
    intent.phase = "active";
    intent.time = chargeSeconds;
  } else {
    beginRecovery(intent);
  }
}

/** Answers the attack's kind in the call in which its wind-up ends. */
export function advanceIntent(enemy: Enemy, dt: number): IntentKind | undefined {
  const { intent } = enemy;
  if (!intent) return;
  intent.time = Math.max(0, intent.time - dt);
  if (intent.time > 0) return;
  if (intent.phase === "windup") {
    endWindup(intent);
    return intent.kind;
  }
  if (endCharge(enemy)) return;
  enemy.attack = cooldownSeconds[intent.kind];
  enemy.intent = undefined;
}

/** True when a running charge was ended. One that missed and met a wall leaves the charger stunned. */
export function endCharge({ kind, intent }: Enemy, againstWall = false): boolean {
  if (intent?.kind !== "charge" || intent.phase !== "active") return false;
  beginRecovery(intent);
  intent.missed = !intent.hit;
  if (againstWall && kind === "charger" && !intent.hit) {
    intent.wallStun = true;
    intent.time = wallStunSeconds;
  }
  return true;
}

export function isWallStunned({ kind, hp, intent }: Enemy): boolean {
  if (kind !== "charger" || hp <= 0 || intent?.kind !== "charge" || intent.phase !== "recover") return false;
  return !!intent.wallStun && !!intent.missed && !intent.hit && intent.time > 0 && intent.time <= wallStunSeconds;
}

export function telegraphRadius(enemy: Enemy): number {
  if (enemy.intent?.kind === "acid") return telegraphRadii.acid;
  return enemy.kind === "boss" ? telegraphRadii.boss : telegraphRadii.other;
}

export function kickHits(enemy: Enemy, hero: Point, sees: boolean): boolean {
  if (!sees || enemy.kind !== "oskid" || enemy.intent?.kind !== "kick") return false;
  const distance = planarDistance(enemy, hero);
  if (distance > shelfKickConfig.range || distance < leastKickDistance) return false;
  return Math.cos(bearingTo(enemy, hero) - enemy.intent.heading) >= Math.cos(shelfKickConfig.halfAngle);
}

/** The shove that a landed kick adds to the hero's velocity. */
export function kickPushVelocity(heading: number, timeLeft: number, riding: boolean): Point {
  const strength = clampNumber(timeLeft / shelfKickConfig.pushSeconds, 0, 1);
  const speed = shelfKickConfig.pushSpeed * strength * (riding ? ridingPushScale : 1);
  return { x: Math.sin(heading) * speed, z: Math.cos(heading) * speed };
}

/** The side from which the Oskid comes in a district. */
export function weaveMode(district: number): (typeof weaveModes)[number] {
  return weaveModes[district % weaveModes.length];
}

/** The Oskid's way to his target: at middle distance he comes in on a curve. Not of unit length. */
export function approachDirection(enemy: Enemy, target: Point, district: number, sees: boolean): Point {
  const distance = planarDistance(enemy, target) || 1;
  const x = (target.x - enemy.x) / distance;
  const z = (target.z - enemy.z) / distance;
  const weaving = sees && !enemy.intent && distance > weave.beyond && distance < weave.within;
  const side = weaving ? weave[weaveMode(district)] : 0;
  return { x: x + side * z, z: z - side * x };
}

export function oskidDue(run: RunState): boolean {
  if (run.phase !== "playing" || run.wave < oskidVisit.wave || run.time < oskidVisit.time) return false;
  return !run.oskidSpawned && !run.zombies.some((enemy) => enemy.kind === "oskid");
}

export function summonDisruptionThreshold(enemy: Pick<Enemy, "maxHp">): number {
  return clampNumber(disruptionConfig.healthShare * enemy.maxHp, disruptionConfig.min, disruptionConfig.max);
}

function howlerSummon({ kind, hp, intent }: Enemy): EnemyIntent | undefined {
  return kind === "howler" && hp > 0 && intent?.kind === "summon" ? intent : undefined;
}

export function isSummonWindup(enemy: Enemy): boolean {
  return howlerSummon(enemy)?.phase === "windup";
}

export function isSummonInterrupted(enemy: Enemy): boolean {
  const summon = howlerSummon(enemy);
  return summon?.phase === "recover" && !!summon.interrupted && summon.time > 0;
}

/** True when this damage silences the howler. */
export function disruptSummon(enemy: Enemy, damage: number): boolean {
  const summon = howlerSummon(enemy);
  if (summon?.phase !== "windup" || !Number.isFinite(damage) || damage <= 0) return false;
  const threshold = summonDisruptionThreshold(enemy);
  summon.disruption = Math.min(threshold, (summon.disruption ?? 0) + damage);
  if (summon.disruption < threshold) return false;
  summon.interrupted = true;
  beginRecovery(summon);
  return true;
}

/** How much of the wind-up has passed, 0 to 1; 0 again once the attack is over. */
export function intentWindupProgress(intent: EnemyIntent | undefined): number {
  if (!intent || intent.phase === "recover") return 0;
  if (intent.phase === "active") return 1;
  return Number.isFinite(intent.time) ? Math.max(0, Math.min(1, 1 - intent.time / windupSeconds[intent.kind])) : 0;
}

/** How far the glob has flown, 0 to 1; -1 while none is in the air. */
export function acidLobProgress(intent: EnemyIntent | undefined): number {
  if (intent?.kind !== "acid" || intent.phase !== "windup") return -1;
  if (!Number.isFinite(intent.time) || intent.time > acidLob.flight) return -1;
  return Math.min(1, 1 - intent.time / acidLob.flight);
}

/** Writes the glob's place on its arc from the mouth to the aimed point into `out`. */
export function acidLobPoint<Out extends Point & { y: number }>(
  enemy: Enemy,
  progress: number,
  out: Out,
  mouthHeight: number,
): Out {
  const flown = clampNumber(progress, 0, 1);
  const aim = enemy.intent ?? enemy;
  out.x = enemy.x + (aim.x - enemy.x) * flown;
  out.z = enemy.z + (aim.z - enemy.z) * flown;
  out.y = mouthHeight * (1 - flown) + acidLob.landingHeight * flown + acidLob.arc * Math.sin(flown * Math.PI);
  return out;
}

/** The metres of lane still ahead of a charger. */
export function chargeLaneLength(intent: EnemyIntent | undefined): number {
  if (intent?.kind !== "charge" || intent.phase === "recover" || !Number.isFinite(intent.time)) return 0;
  return intent.phase === "windup" ? chargeReach : chargeSpeed * clampNumber(intent.time, 0, chargeSeconds);
}
