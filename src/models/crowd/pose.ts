// Each body blends whole frames: 0 to 7 walk, then come the stand and the wind-up. The weights always sum to 1.
import { MathUtils } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import {
  type EnemyIntent,
  isWallStunned,
  recoverSeconds,
  wallStunSeconds,
  windupSeconds,
} from "../../combat/enemies/intents";
import { meleeStrikeInterval, meleeStrikeSeconds } from "../../combat/enemies/melee-strike";

export const walkFrameCount = 8;
export const standFrame = walkFrameCount;
export const windupFrame = 9;
/** What every body's file holds; the Oskid's has his kick besides. */
export const crowdMorphTargetCount = 10;
export const kickFrame = 10;

/** A share for each frame. The crowd's are all typed, and so of one shape (ARCHITECTURE.md). */
export type FrameWeights = number[] | Float64Array;

const { smoothstep, smootherstep } = MathUtils;

const kickTimes = { raised: 0.55, snap: 0.1, held: 0.27, settled: 0.85 } as const; // a share of the wind-up; then s
const strikeTimes = { raised: 0.65, walksFrom: 0.65, chargeSnap: 0.16, snap: 0.1 } as const; // shares of a phase; then s
/** The share of its recovery for which a kind of attack holds the blow. */
const heldShare = { charge: 0.24, slam: 0.18, acid: 0.1, summon: 0.08, kick: 0.08 } as const;
const recoilConfig = { gain: 1.8, most: 0.72 } as const;
/** How far a kind of attack bends the body: while it is wound up, and added to that by the blow. */
const leans = {
  slam: { lean: -0.18, blow: 0.44, crouch: 0.065, blowCrouch: 0.045 },
  charge: { lean: 0.2, blow: 0, crouch: 0.035, blowCrouch: 0 },
  acid: { lean: -0.15, blow: 0.31, crouch: 0, blowCrouch: 0 },
  summon: { lean: -0.11, blow: 0, crouch: 0, blowCrouch: 0 },
  kick: { lean: -0.09, blow: 0, crouch: 0, blowCrouch: 0 },
} as const;
const stunnedLean = { lean: -0.36, crouch: 0.1 } as const;
const leanConfig = { charger: 0.15, interrupted: 0.15, reduced: 0.35, blow: 0.1 } as const; // rad; then s
const meleePitch = { down: -0.035, swing: 0.09, swungAt: 0.12, easesFrom: 0.15, settled: 0.8 } as const; // rad; s
const meleeBlend = { swungAt: 0.12, easesFrom: 0.1, settled: 0.8 } as const; // s after the blow

function scale(weights: FrameWeights, factor: number): void {
  for (let frame = 0; frame < weights.length; frame++) weights[frame] *= factor;
}

/** How far an attack pose is raised, 0 to 1. */
export function intentWeight(intent?: EnemyIntent): number {
  if (!intent || !Number.isFinite(intent.time)) return 0;
  const { kind, phase, time } = intent;
  if (phase === "active") return 1;
  return smoothstep(phase === "windup" ? 1 - time / windupSeconds[kind] : time / recoverSeconds[kind], 0, 1);
}

/** Writes the Oskid's kick over all weights; leaves them alone while he doesn't kick. */
export function kickMorphWeights(influences: FrameWeights, intent?: EnemyIntent): void {
  if (intent?.kind !== "kick" || !Number.isFinite(intent.time)) return;
  const { phase, time } = intent;
  influences.fill(0);
  if (phase === "windup") {
    const raised = smoothstep(1 - time / windupSeconds.kick, 0, kickTimes.raised);
    const kicked = 1 - smoothstep(time, 0, kickTimes.snap);
    influences[standFrame] = (1 - raised) * (1 - kicked);
    influences[windupFrame] = raised * (1 - kicked);
    influences[kickFrame] = kicked;
  } else {
    const since = phase === "recover" ? recoverSeconds.kick - time : 0;
    const settled = smoothstep(since, kickTimes.held, kickTimes.settled);
    influences[standFrame] = settled;
    influences[kickFrame] = 1 - settled;
  }
}

/** Blends the gait into the wind-up, the strike, and back through the stand. A summon never strikes. */
export function intentMorphWeights(weights: FrameWeights, intent?: EnemyIntent, strikeFrame = windupFrame): void {
  if (!intent || !Number.isFinite(intent.time)) return;
  const { kind, phase, time } = intent;
  const windingUp = phase === "windup";
  const recovered = phase === "recover" ? 1 - time / recoverSeconds[kind] : 0;
  const snap = kind === "charge" ? strikeTimes.chargeSnap : strikeTimes.snap;
  const raise = windingUp ? smoothstep(1 - time / windupSeconds[kind], 0, strikeTimes.raised) : 1;
  const level = raise * (1 - smootherstep(recovered, heldShare[kind], 1));
  const walks = phase === "recover" ? smootherstep(recovered, strikeTimes.walksFrom, 1) : 1;
  let struck = 0;
  if (kind !== "summon") struck = windingUp ? 1 - smoothstep(time, 0, snap) : 1;
  scale(weights, (1 - level) * walks);
  weights[standFrame] += (1 - level) * (1 - walks);
  weights[windupFrame] += level * (1 - struck);
  weights[strikeFrame] += level * struck;
}

/** Gives each common infected a small limp of its own. */
export function gaitJitter(phase: number, seed: number, reduced: boolean): number {
  return reduced ? phase : phase + Math.sin(phase * 2 * Math.PI + seed * 6.28) * (0.009 + (seed % 1) * 0.018);
}

/** Throws the body back by a hit; only bodies with a recoil frame show it. */
export function blendRecoil(weights: FrameWeights, frame: number | undefined, amount: number): void {
  if (frame === undefined || frame >= weights.length || !Number.isFinite(amount) || amount <= 0) return;
  const share = Math.min(recoilConfig.most, amount * recoilConfig.gain);
  scale(weights, 1 - share);
  weights[frame] += share;
}

/** Fills the weights with an enemy's gait, attack and recoil. `phase` counts walk cycles, `stride` is 0 for standing. */
export function crowdPose(
  weights: FrameWeights,
  enemy: Pick<Enemy, "kind" | "seed" | "intent">,
  phase: number,
  stride: number,
  strikeFrame?: number,
  recoilFrame?: number,
  recoil = 0,
  reduced = false,
): void {
  const gait = recoilFrame === undefined ? phase : gaitJitter(phase, enemy.seed, reduced);
  const place = MathUtils.euclideanModulo(gait, 1) * walkFrameCount;
  const frame = Math.floor(place) % walkFrameCount;
  const part = place - Math.floor(place);
  weights.fill(0);
  weights[frame] = (1 - part) * stride;
  weights[(frame + 1) % walkFrameCount] = part * stride;
  weights[standFrame] = 1 - stride;
  if (enemy.kind === "oskid") kickMorphWeights(weights, enemy.intent);
  else intentMorphWeights(weights, enemy.intent, strikeFrame);
  blendRecoil(weights, recoilFrame, recoil);
}

/** How an attack tips the body forward about its own x axis, in radians, and what it leaves of the height. */
export interface BodyLean {
  lean: number;
  compression: number;
}

export function intentLean(enemy: Enemy, out: BodyLean, reduced = false): BodyLean {
  const { kind, intent } = enemy;
  out.lean = kind === "charger" ? leanConfig.charger : 0;
  out.compression = 1;
  if (!intent || kind === "founder" || !Number.isFinite(intent.time)) return out;
  const { phase, time } = intent;
  const stunned = isWallStunned(enemy);
  let progress = 1;
  if (phase === "windup") progress = 1 - time / windupSeconds[intent.kind];
  else if (phase === "recover") progress = time / (stunned ? wallStunSeconds : recoverSeconds[intent.kind]);
  const level = smoothstep(progress, 0, 1) * (reduced ? leanConfig.reduced : 1);
  const blow = phase === "windup" ? 1 - smoothstep(time, 0, leanConfig.blow) : 1;
  const row = leans[intent.kind];
  let lean = row.lean + row.blow * blow;
  if (stunned) lean = stunnedLean.lean;
  else if (intent.kind === "summon" && intent.interrupted) lean = leanConfig.interrupted;
  out.lean += level * lean;
  out.compression -= level * (stunned ? stunnedLean.crouch : row.crouch + row.blowCrouch * blow);
  return out;
}

/** Seconds since a blow in a building landed; below 0 it is still to land. */
function sinceBlow(attack: number): number {
  return meleeStrikeInterval - attack - meleeStrikeSeconds;
}

/** How a blow in a building nods the body, in radians. `strike` and `attack` are the enemy's two timers. */
export function strikePitch(strike: number, attack: number, reduced = false): number {
  const { down, swing, swungAt, easesFrom, settled } = meleePitch;
  if (reduced || attack <= 0) return 0;
  if (strike > 0) return down * smoothstep(1 - strike / meleeStrikeSeconds, 0, 1);
  const since = sinceBlow(attack);
  return (down + swing * smoothstep(since, 0, swungAt)) * (1 - smoothstep(since, easesFrom, settled));
}

/** Raises the arms for a blow in a building, swings them, and lets the gait return. */
export function strikeMorphWeights(
  weights: FrameWeights,
  strike: number,
  attack: number,
  strikeFrame = windupFrame,
): void {
  if (attack <= 0) return;
  const { swungAt, easesFrom, settled } = meleeBlend;
  const since = sinceBlow(attack);
  const raised =
    strike > 0 ? smoothstep(1 - strike / meleeStrikeSeconds, 0, 1) : 1 - smoothstep(since, easesFrom, settled);
  const swung = strike > 0 ? 0 : smoothstep(since, 0, swungAt);
  scale(weights, 1 - raised);
  weights[windupFrame] += raised * (1 - swung);
  weights[strikeFrame] += raised * swung;
}
