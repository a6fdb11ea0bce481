import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isId, isIntegerIn, isNumberIn, isPointWithin, isRecord, isSetOf } from "../../core/saves/fields";
import { gridHalfSize } from "../../core/street/access-grid";
import type { Sight } from "../../core/street/sight";
import { luredIds } from "../enemies/crowds";
import { type Enemy, isLurable } from "../enemies/enemy";

/** The noise decoy thrown last; it stays in the run when spent, to count those left. */
export interface Distraction {
  remaining: number; // decoys left after this throw
  age: number; // seconds since the throw
  x: number;
  z: number;
  fromX: number;
  fromZ: number;
  ids: number[]; // the lured enemies, chosen at landing
}

export const decoyConfig = {
  charges: 2,
  flight: 0.65, // s
  duration: 8, // s
  range: 16, // m
  maxTargets: 8,
  throwRange: 9, // m
} as const;

const lifetime = decoyConfig.flight + decoyConfig.duration;
const throwLimits = { shortest: 3, longest: decoyConfig.throwRange + 0.01 } as const; // m
const hearingMargin = 0.35; // m
const beep = { perSecond: 1.6, reach: 24, fromHz: 940, toHz: 640, seconds: 0.16, gain: 0.08 } as const;

function isLuring(decoy: Distraction): boolean {
  return decoy.age >= decoyConfig.flight && decoy.age < lifetime;
}

export function throwDecoy(run: RunState, point: Point): boolean {
  const { player, distraction: last } = run;
  if (!isFighting(run) || player.vehicle || (last && (last.remaining === 0 || last.age < lifetime))) return false;
  const distance = planarDistance(player, point);
  if (!isPointWithin(point, gridHalfSize) || distance < throwLimits.shortest || distance > throwLimits.longest)
    return false;
  const remaining = (last?.remaining ?? decoyConfig.charges) - 1;
  run.distraction = { remaining, age: 0, x: point.x, z: point.z, fromX: player.x, fromZ: player.z, ids: [] };
  return true;
}

/** True in the step in which the decoy lands. */
function updateDecoy(run: RunState, dt: number, sight: Sight): boolean {
  const decoy = run.distraction;
  if (!decoy || run.phase !== "playing" || run.divinePending) return false;
  const wasFlying = decoy.age < decoyConfig.flight;
  decoy.age = Math.min(lifetime, decoy.age + ruleStep(dt));
  if (!wasFlying || !isLuring(decoy)) return false;
  decoy.ids = luredIds(decoy, run.zombies, run.player, decoyConfig, sight);
  return true;
}

/** The decoy that this enemy walks to. */
export function decoyTarget(run: RunState, enemy: Enemy): Distraction | undefined {
  const decoy = run.distraction;
  return decoy && isLuring(decoy) && decoy.ids.includes(enemy.id) && isLurable(enemy, run.player) ? decoy : undefined;
}

export function isValidDecoy(value: unknown): value is Distraction {
  if (!isRecord(value)) return false;
  const landed = isNumberIn(value.age, decoyConfig.flight);
  return (
    isIntegerIn(value.remaining, 0, decoyConfig.charges - 1) &&
    isNumberIn(value.age, 0, lifetime) &&
    isPointWithin(value) &&
    isPointWithin({ x: value.fromX, z: value.fromZ }) &&
    isSetOf(value.ids, landed ? decoyConfig.maxTargets : 0, isId)
  );
}

/** Flies the decoy, saves its landing and beeps while it lures. */
export function stepDecoy(game: WrackfenGame, dt: number): void {
  const run = game.state;
  const decoy = run.distraction;
  if (!decoy || game.practice) return;
  const beatBefore = Math.floor(decoy.age * beep.perSecond);
  const landed = updateDecoy(run, dt, (from, to) => game.supplyAccess.clearRoute(from, to, hearingMargin));
  if (landed) game.saveCheckpoint();

  const due = landed || Math.floor(decoy.age * beep.perSecond) !== beatBefore;
  if (isLuring(decoy) && due && planarDistance(run.player, decoy) < beep.reach) {
    game.audio.tone(beep.fromHz, beep.seconds, beep.gain, "triangle", beep.toHz);
  }
}
