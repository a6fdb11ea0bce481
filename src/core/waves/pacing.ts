import { distanceToHero, type Enemy } from "../../combat/enemies/enemy";
import { clampNumber } from "../geometry";
import { isFighting, type RunState, ruleStep } from "../run-state";
import { isNumberIn, isOneOf, isRecord } from "../saves/fields";
import { isCommonKind, isHostile } from "../tables";
import { districtHeat, packLimits, type SpawnParameters, spawnPlan } from "./spawn-plan";

export const pacingConfig = { scan: 0.5, range: 14, samples: 16, specialGap: 2.5, grace: 3 } as const; // s, m

const pacingPhases = ["build", "peak", "fade", "recover"] as const;
const tensionWeights = { common: 1, armored: 1.5, special: 2, windup: 0.6, windupRange: 8, full: 9 } as const;
const damageFade = 0.035; // of recentDamage, each second

/** How hard the fight near the hero is; one record for each wave. */
export interface PacingState {
  phase: (typeof pacingPhases)[number];
  wave: number;
  elapsed: number; // seconds in this phase
  scanIn: number;
  tension: number; // 0 to 1
  recentDamage: number; // 0 to 1
  specialIn: number; // seconds before another special kind
  spawnIn: number; // the reinforcement timer at the last checkpoint
}

export interface PacedSpawnParameters extends SpawnParameters {
  specials: boolean; // a special kind may come in this tick
  paced: boolean; // and only one
}

export function createPacing(wave: number): PacingState {
  const spawnIn = pacingConfig.grace;
  return { phase: "build", wave, elapsed: 0, scanIn: 0, tension: 0, recentDamage: 0, specialIn: 0, spawnIn };
}

export function pacingFor(run: RunState): PacingState {
  if (run.pacing?.wave !== run.wave) run.pacing = createPacing(run.wave);
  return run.pacing;
}

export function isBossStage(run: RunState): boolean {
  return run.bossArrival !== undefined || run.bossSpawned;
}

export function isPacingRelief(run: RunState): boolean {
  const { pacing } = run;
  if (!pacing || isBossStage(run)) return false;
  const easing = pacing.phase === "fade" || pacing.phase === "recover";
  return easing && pacing.recentDamage >= 0.35 && pacing.tension >= 0.4;
}

export function recoverPhaseSeconds(district: number): number {
  return 6 - districtHeat(district);
}

function tensionFrom(enemy: Enemy, distance: number): number {
  const weights = tensionWeights;
  const weight = isCommonKind(enemy.kind)
    ? weights.common
    : enemy.kind === "armored"
      ? weights.armored
      : weights.special;
  const striking = enemy.intent?.phase === "windup" && distance < weights.windupRange;
  return (1 - distance / pacingConfig.range) * weight + (striking ? weights.windup : 0);
}

export function sampleTension(run: RunState, canSee: (enemy: Enemy) => boolean): number {
  const distance = (enemy: Enemy) => distanceToHero(enemy, run.player);
  const pressure = run.zombies
    .filter((enemy) => isHostile(enemy) && distance(enemy) < pacingConfig.range)
    .sort((a, b) => distance(a) - distance(b))
    .slice(0, pacingConfig.samples)
    .reduce((sum, enemy) => sum + (canSee(enemy) ? tensionFrom(enemy, distance(enemy)) : 0), 0);
  return clampNumber(Math.max(pressure / tensionWeights.full, run.pacing?.recentDamage ?? 0), 0, 1);
}

function nextPhase(run: RunState, { phase, elapsed, tension, recentDamage }: PacingState): PacingState["phase"] {
  switch (phase) {
    case "build":
      if (elapsed >= 8 && recentDamage >= 0.6) return "fade";
      return elapsed >= 24 || (elapsed >= 12 && tension >= 0.65) ? "peak" : phase;
    case "peak":
      return elapsed >= 8 || (elapsed >= 4 && recentDamage >= 0.45) ? "fade" : phase;
    case "fade":
      return elapsed >= 6 || (elapsed >= 2 && tension < 0.3) ? "recover" : phase;
    case "recover": {
      const wounded = run.player.hp < 0.35 * run.upgrades.maxHp;
      return elapsed >= recoverPhaseSeconds(run.district) + (wounded ? 2 : 0) ? "build" : phase;
    }
  }
}

/** True in the step in which the recovery begins. */
export function advancePacing(run: RunState, dt: number, canSee: (enemy: Enemy) => boolean): boolean {
  const seconds = ruleStep(dt);
  if (!isFighting(run) || seconds === 0) return false;
  const pacing = pacingFor(run);
  if (isBossStage(run)) return false;
  pacing.elapsed += seconds;
  pacing.specialIn = Math.max(0, pacing.specialIn - seconds);
  pacing.recentDamage = Math.max(0, pacing.recentDamage - damageFade * seconds);
  pacing.scanIn -= seconds;
  if (pacing.scanIn <= 0) {
    pacing.scanIn = pacingConfig.scan;
    pacing.tension = sampleTension(run, canSee);
  }
  const phase = nextPhase(run, pacing);
  if (phase === pacing.phase) return false;
  pacing.phase = phase;
  pacing.elapsed = 0;
  return phase === "recover";
}

/** Takes the share of the hero's health and shield that a blow has just cost. */
export function notePlayerDamage(run: RunState, fraction: number): void {
  if (run.phase !== "playing" || run.divinePending || !isNumberIn(fraction, 0)) return;
  const pacing = pacingFor(run);
  pacing.recentDamage = Math.min(1, pacing.recentDamage + 2 * fraction);
}

export function pacedSpawnPlan(run: RunState): PacedSpawnParameters {
  const { cap, pack, interval } = spawnPlan(run.district, run.wave, run.difficulty);
  if (isBossStage(run)) return { cap, pack, interval, specials: true, paced: false };
  if (isPacingRelief(run)) {
    return { cap, pack: Math.max(2, Math.ceil(0.7 * pack)), interval: interval / 0.8, specials: false, paced: true };
  }
  const { phase, elapsed, specialIn, tension, recentDamage } = pacingFor(run);
  const thin = run.zombies.length < Math.min(112, Math.ceil(0.65 * cap));
  return {
    cap,
    pack: thin ? Math.min(packLimits.size, pack + 2) : pack,
    interval: thin ? Math.max(Math.min(packLimits.interval, interval), 0.9 * interval) : interval,
    specials: specialIn <= 0 && tension < 0.85 && recentDamage < 0.6 && (phase !== "build" || elapsed >= 6),
    paced: true,
  };
}

export function isValidPacing(value: unknown, wave: number): value is PacingState {
  return (
    isRecord(value) &&
    isOneOf(value.phase, pacingPhases) &&
    value.wave === wave &&
    isNumberIn(value.elapsed, 0, 24.1) &&
    isNumberIn(value.scanIn, 0, pacingConfig.scan) &&
    isNumberIn(value.tension, 0, 1) &&
    isNumberIn(value.recentDamage, 0, 1) &&
    isNumberIn(value.specialIn, 0, pacingConfig.specialGap) &&
    isNumberIn(value.spawnIn, 0, pacingConfig.grace)
  );
}
