import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type PlayerState, type RunState, ruleStep } from "../../core/run-state";
import type { GameSettings } from "../../core/saves/settings";
import type { Sight } from "../../core/street/sight";
import { type CameraObstacle, isInAlley } from "../../core/street/street-view";
import { enemyKindTable, type WeaponKind } from "../../core/tables";
import { armsReach, type Enemy } from "../enemies/enemy";

export type FinisherWeapon = "saber" | "chainsaw";
export type FinisherStyle = "sword" | "mace" | "chainsaw";

/** A running finisher; the street holds still for its length. */
export interface CombatBeat {
  x: number; // where the killed enemy stood
  z: number;
  size: number;
  remaining: number; // seconds
  duration: number;
  melee: boolean;
  weapon: FinisherWeapon;
  equipped: WeaponKind; // in hand when the beat began; an ambush may finish with another
  freeze: boolean;
  aimY: number; // height of the close-up's aim on the body
}

interface Finisher {
  style?: FinisherStyle;
  duration: number; // seconds
  cut: number; // share of the duration at which the body parts
}

const plainFinisher: Finisher = { duration: 1.05, cut: 0.32 };

const finisherTable: Readonly<Partial<Record<WeaponKind, Finisher>>> = {
  chainsaw: { style: "chainsaw", duration: 3.4, cut: 0.54 },
  saber: { style: "sword", duration: 2.8, cut: 0.46 },
  axe: { style: "sword", duration: 1.35, cut: 0.32 },
  sword: { style: "sword", duration: 1.35, cut: 0.32 },
  mace: { style: "mace", duration: 1.35, cut: 0.32 },
};

const beatConfig = { firstAt: 25, gap: 65, reach: 5, lowestAim: 0.45 } as const; // s, s, m, m
const aimHeightPerSize: Readonly<Record<FinisherWeapon, number>> = { saber: 1.32, chainsaw: 1.1 };
const finisherFreezeRadius = 8; // m

export function isCinematicCombat(settings: GameSettings): boolean {
  const { cinematicCombat, automaticCamera, controlMode, reducedMotion } = settings;
  return cinematicCombat && automaticCamera && controlMode === "simple" && !reducedMotion;
}

export function isFinisherWeapon(weapon: WeaponKind): weapon is FinisherWeapon {
  return weapon === "saber" || weapon === "chainsaw";
}

/** The hero lives, stands on his feet and isn't charging the de-transitioner. */
function hasHandsFree(hero: PlayerState): boolean {
  return hero.hp > 0 && !hero.vehicle && hero.transition <= 0;
}

/** The hero is where, and in the state in which, a finisher can be staged. */
export function isFinisherStage(run: RunState, obstacles: readonly CameraObstacle[]): boolean {
  return isFighting(run) && hasHandsFree(run.player) && isInAlley(run.player, obstacles);
}

export function finisherStyle(weapon: WeaponKind): FinisherStyle | undefined {
  return finisherTable[weapon]?.style;
}

export function beatDuration(weapon: WeaponKind): number {
  return (finisherTable[weapon] ?? plainFinisher).duration;
}

export function finisherCutTime(weapon: WeaponKind): number {
  const { duration, cut } = finisherTable[weapon] ?? plainFinisher;
  return duration * cut;
}

function isNearBeat(beat: CombatBeat, hero: Point, point: Point, radius = finisherFreezeRadius): boolean {
  return planarDistance(point, hero) < radius || planarDistance(point, beat) < radius;
}

/** The enemy, or an attack of its that is still to land, is near enough to spoil the finisher. */
export function heldByCombatBeat(beat: CombatBeat | undefined, player: Point, enemy: Enemy): boolean {
  if (!beat?.melee || beat.remaining <= 0 || enemy.hp <= 0 || enemy.kind === "founder") return false;
  if (isNearBeat(beat, player, enemy, finisherFreezeRadius + armsReach(enemy.kind))) return true;
  const { intent, aftershock } = enemy;
  if (intent && intent.kind !== "summon" && intent.phase !== "recover" && isNearBeat(beat, player, intent)) return true;
  return aftershock !== undefined && isNearBeat(beat, player, aftershock);
}

function canBeFinished(target: Enemy, hero: Point): boolean {
  if (target.hp > 0 || target.kind === "founder" || target.kind === "boss") return false;
  return planarDistance(target, hero) <= beatConfig.reach;
}

/** Decides when a finisher may play and counts it down; not saved. */
export class CombatBeats {
  active: CombatBeat | undefined;
  nextAt: number = beatConfig.firstAt; // run time

  available(time: number): boolean {
    return !this.active && time >= this.nextAt;
  }

  clear(): void {
    this.cancel();
    this.nextAt = beatConfig.firstAt;
  }

  cancel(): void {
    this.active = undefined;
  }

  /** The running beat, after cancelling one that no longer holds. */
  validate(player: PlayerState, enabled: boolean, divineBusy: boolean): CombatBeat | undefined {
    const beat = this.active;
    if (!beat) return;
    const holds = enabled && !divineBusy && hasHandsFree(player) && player.weapon === beat.equipped;
    if (!holds || beat.remaining <= 0) this.cancel();
    return this.active;
  }

  /** Starts the finisher on an enemy that has just been killed; false changes nothing. */
  begin(
    run: RunState,
    target: Enemy,
    obstacles: readonly CameraObstacle[],
    enabled: boolean,
    visible: Sight,
    weapon: FinisherWeapon,
  ): boolean {
    if (!enabled || !this.available(run.time) || !canBeFinished(target, run.player)) return false;
    if (!isFinisherStage(run, obstacles) || !visible(run.player, target)) return false;
    const { size } = enemyKindTable[target.kind];
    const duration = beatDuration(weapon);
    this.active = {
      x: target.x,
      z: target.z,
      size,
      remaining: duration,
      duration,
      melee: true,
      weapon,
      equipped: run.player.weapon,
      freeze: true,
      aimY: Math.max(beatConfig.lowestAim, size * aimHeightPerSize[weapon]),
    };
    this.nextAt = run.time + beatConfig.gap;
    return true;
  }

  /** Takes the frame's time: the run's stands still meanwhile. */
  update(dt: number): void {
    if (!this.active) return;
    this.active.remaining -= ruleStep(dt);
    if (this.active.remaining <= 0) this.cancel();
  }
}
