import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance, smoothstep } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { enemyKindTable, isHostile } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";
import { threatsWithin } from "../weapons/loadout";
import { type BlessingTier, blessingTier, blessingTiers, hasRescueLeft, isSpent } from "./vehicles";

/** The enemy ids marked for the left and the right sweep. */
type AngelIds = [number[], number[]];

/** What the run keeps of a rescue, from its trigger to the last sweep. */
export interface DivinePending {
  x: number;
  z: number;
  radius: number;
  targetIds: number[];
  angelIds?: AngelIds;
  stage?: number; // 0 before the strike, then the number of the sweep that is due
  elapsed?: number; // seconds, as of the last save
}

/** The rescue that is playing. */
export interface DivineMoment {
  elapsed: number; // seconds
  struck: boolean;
  voiceQueued?: boolean;
  warnedSweeps?: number; // a bit for each sweep
}

export type DivinePhase = "slow" | "hold" | "strike" | "return" | "guardians";

export interface DivineTimeline {
  phase: DivinePhase;
  scale: number; // of simulated time, 0 to 1
  progress: number;
  done: boolean;
}

interface RideBlessing extends BlessingTier {
  readonly tier: number; // 1 to 3
  readonly rescueRadius: number; // m
}

export const divineRescueConfig = {
  dangerHealth: 0.35, // share of full health
  outerReach: 8, // m that the sweeps reach beyond the strike
  maxRadius: 34, // m
  sweepSize: 20, // victims of one sweep
} as const;

export const rescueReach = { base: 24, perTier: 4, inDanger: 2 } as const; // m
const sweepFirstWithin = 14; // m
const shownDeaths = 8; // the strike's other victims fall in silence
const cueFade = 0.5; // s after the strike
const afterRescue = { shelter: 1.5, waveHold: 0.3 } as const; // s

/** Seconds since the trigger. */
export const divineTiming = {
  slowEnd: 0.55,
  strike: 0.65,
  recover: 0.71,
  controlReturn: 1.45,
  sweeps: [1.85, 2.35],
  sweepLead: 0.22,
  end: 2.7,
  voiceDelay: 0.24,
} as const;

/** The life of the guardians' fly-over, counted from the strike. */
export const divineStormSeconds = 6.5;

export function rideBlessing(run: RunState): RideBlessing {
  const index = Math.min(run.district, blessingTiers.length - 1);
  const inDanger = run.player.hp <= run.upgrades.maxHp * divineRescueConfig.dangerHealth;
  const rescueRadius = rescueReach.base + rescueReach.perTier * index + (inDanger ? rescueReach.inDanger : 0);
  return { ...blessingTier(run.district), tier: index + 1, rescueRadius };
}

/** Fires once a ride, when the motorcycle gives out under the hero. */
export function triggerDivineRescue(run: RunState): { radius: number; targets: Enemy[]; angelIds: AngelIds } | null {
  const { vehicle, hp } = run.player;
  if (run.phase !== "playing" || hp <= 0 || !vehicle || !hasRescueLeft(vehicle) || !isSpent(vehicle)) return null;
  const radius = rideBlessing(run).rescueRadius;
  vehicle.divineUsed = true;
  return { radius, targets: threatsWithin(run, run.zombies, radius), angelIds: angelTargets(run, radius) };
}

function hostilesInSweepReach(run: RunState, radius: number): Enemy[] {
  return threatsWithin(run, run.zombies, radius + divineRescueConfig.outerReach);
}

function toughestFirst(a: Enemy, b: Enemy): number {
  return enemyKindTable[b.kind].hp - enemyKindTable[a.kind].hp;
}

/** As many as one sweep takes of those on its side: 0 is left of the hero, 1 right. */
function firstOnSide(ranked: Enemy[], hero: Point, side: number): Enemy[] {
  return ranked.filter(({ x }) => (x < hero.x ? 0 : 1) === side).slice(0, divineRescueConfig.sweepSize);
}

/** The first marks of the two sweeps: those whom the strike will just miss. */
function angelTargets(run: RunState, radius: number): AngelIds {
  const ranked = hostilesInSweepReach(run, radius)
    .filter((enemy) => planarDistance(run.player, enemy) > radius)
    .sort((a, b) => toughestFirst(a, b) || a.id - b.id);
  const idsOn = (side: number) => firstOnSide(ranked, run.player, side).map(({ id }) => id);
  return [idsOn(0), idsOn(1)];
}

/** Whom a sweep goes for, chosen just before it: the near ones first, then the tough ones. */
export function sideTargets(run: RunState, radius: number, side: number): Enemy[] {
  const distance = (enemy: Enemy) => planarDistance(run.player, enemy);
  const far = (enemy: Enemy) => (distance(enemy) < sweepFirstWithin ? 0 : 1);
  const ranked = hostilesInSweepReach(run, radius).sort(
    (a, b) => far(a) - far(b) || toughestFirst(a, b) || distance(a) - distance(b) || a.id - b.id,
  );
  return firstOnSide(ranked, run.player, side);
}

function phaseAt(seconds: number): DivinePhase {
  if (seconds < divineTiming.slowEnd) return "slow";
  if (seconds < divineTiming.strike) return "hold";
  if (seconds < divineTiming.recover) return "strike";
  return seconds < divineTiming.controlReturn ? "return" : "guardians";
}

export function divineTimeline(elapsed: number): DivineTimeline {
  const { slowEnd, recover, controlReturn, end } = divineTiming;
  const seconds = Number.isFinite(elapsed) ? Math.max(0, elapsed) : 0;
  const scale =
    seconds < slowEnd ? 1 - smoothstep(seconds / slowEnd) : smoothstep((seconds - recover) / (controlReturn - recover));
  return { phase: phaseAt(seconds), scale, progress: Math.min(1, seconds / end), done: seconds >= end };
}

/** The brightness of the cue on the HUD, 0 to 1. */
export function divineCueIntensity(progress: number, reduced: boolean): number {
  if (reduced || !Number.isFinite(progress)) return 0;
  const { slowEnd, strike, end } = divineTiming;
  const seconds = progress * end;
  return seconds < slowEnd ? smoothstep(seconds / slowEnd) : 1 - smoothstep((seconds - strike) / cueFade);
}

/** Plays the rescue on by `dt` of real time, whatever the street's own time does. */
export function advanceDivine(this: WrackfenGame, dt: number): void {
  const moment = this.divineMoment;
  if (!moment || this.state.phase !== "playing" || !Number.isFinite(dt) || dt <= 0) return;
  moment.elapsed += dt;
  if (!moment.struck && moment.elapsed >= divineTiming.strike) strike(this, moment);
  if (!moment.struck) return;
  moment.voiceQueued ||= this.audio.divineVoice();
  advanceSweep(this, moment, 0);
  advanceSweep(this, moment, 1);
  if (moment.elapsed >= divineTiming.end) endRescue(this);
}

/** Kills them all, and only then clears the dead out of the run. */
function smite(game: WrackfenGame, victims: readonly Enemy[], shown: number): void {
  for (const [place, enemy] of victims.entries()) {
    const silent = place >= shown;
    game.damageEnemy(enemy, enemy.hp, { knockback: true, energy: true, silent, keepRecord: true });
  }
  game.state.zombies = game.state.zombies.filter(({ hp }) => hp > 0);
  game.divineDirty = true;
}

function strike(game: WrackfenGame, moment: DivineMoment): void {
  const run = game.state;
  const pending = run.divinePending;
  moment.struck = true;
  if (pending) {
    const { x, z, radius, targetIds } = pending;
    const doomed = (enemy: Enemy) => targetIds.includes(enemy.id) || planarDistance(pending, enemy) <= radius;
    const victims = run.zombies.filter((enemy) => isHostile(enemy) && doomed(enemy));
    game.graphics.divineIntervention(x, z, radius, victims);
    smite(game, victims, shownDeaths);
    if (pending.angelIds) pending.stage = 1;
    else run.divinePending = undefined;
    game.saveCheckpoint();
  }
  game.divineDirty = true;
  game.audio.divineThunder();
  game.haptics.pulse("divine");
  moment.voiceQueued = game.audio.divineVoice(divineTiming.voiceDelay);
}

function advanceSweep(game: WrackfenGame, moment: DivineMoment, side: 0 | 1): void {
  const run = game.state;
  const pending = run.divinePending;
  const landsAt = divineTiming.sweeps[side];
  if (!pending?.angelIds || pending.stage !== side + 1 || moment.elapsed < landsAt - divineTiming.sweepLead) return;
  const { angelIds, radius } = pending;
  const { warnedSweeps = 0 } = moment;
  if (!(warnedSweeps & (1 << side))) {
    moment.warnedSweeps = warnedSweeps | (1 << side);
    warnOfSweep(game, pending, angelIds, side);
  }
  if (moment.elapsed < landsAt) return;
  const victims = hostilesInSweepReach(run, radius).filter(({ id }) => angelIds[side].includes(id));
  smite(game, victims, 0);
  if (side === 0) pending.stage = 2;
  else run.divinePending = undefined;
  game.saveCheckpoint();
}

function warnOfSweep(game: WrackfenGame, pending: DivinePending, angelIds: AngelIds, side: number): void {
  const targets = sideTargets(game.state, pending.radius, side);
  const ids = targets.map(({ id }) => id);
  angelIds[side] = ids;
  // An enemy may have changed sides or outlived the strike, and a run that names it twice can't be saved.
  const isFree = (id: number) => !ids.includes(id);
  angelIds[1 - side] = angelIds[1 - side].filter(isFree);
  pending.targetIds = pending.targetIds.filter(isFree);
  game.graphics.divineSweep(side, targets);
  game.audio.blessing();
  game.saveCheckpoint();
}

function endRescue(game: WrackfenGame): void {
  game.divineMoment = null;
  game.ui.divineCue(null);
  game.playerInvulnerable = Math.max(game.playerInvulnerable, afterRescue.shelter);
  game.divineFinishAt = game.state.time + afterRescue.waveHold;
}
