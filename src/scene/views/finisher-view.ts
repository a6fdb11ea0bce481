import { findAlleyAmbushPoint } from "../../combat/enemies/alley-ambush";
import type { Enemy } from "../../combat/enemies/enemy";
import { type CombatBeat, isFinisherWeapon } from "../../combat/hero/finishers";
import type { Point } from "../../core/geometry";
import type { PlayerState, RunState } from "../../core/run-state";
import { enemyKindTable, type WeaponKind } from "../../core/tables";
import { isThreatened } from "../camera/camera-framing";
import type { BattlefieldGraphics } from "../graphics";

const interruptReach = 5; // m; a threat this near ends a beat that doesn't protect the hero

/** Debris; heights are times the body's size. */
interface Burst {
  color: number;
  count: number;
  lowCount: number;
  height: number;
  spread: number;
}

const bursts = {
  meleeKill: { color: 0x7c1724, count: 16, lowCount: 8, height: 1.25, spread: 1.3 },
  shotKill: { color: 0x7c1724, count: 16, lowCount: 8, height: 1.85, spread: 1 },
  cut: { color: 0x74131c, count: 22, lowCount: 12, height: 1.5, spread: 1.6 },
  sawCut: { color: 0x74131c, count: 34, lowCount: 12, height: 1.5, spread: 1.6 },
  saberGlow: { color: 0xb8fff2, count: 18, lowCount: 8, height: 1.4, spread: 1 },
} as const satisfies Record<string, Burst>;
const markSize = { cut: 2, sawCut: 2.7 } as const; // times the body's size

function throwDebris({ layers, lowQuality }: BattlefieldGraphics, burst: Burst, at: Point, size: number): void {
  const count = lowQuality ? burst.lowCount : burst.count;
  layers.particles.emit(at.x, at.z, burst.color, count, size * burst.height, burst.spread, "debris");
}

export function isDivineHeld(graphics: BattlefieldGraphics): boolean {
  return graphics.divineFraming || graphics.layers.divineStorm.angels.root.visible;
}

function canStartFinisher(graphics: BattlefieldGraphics): boolean {
  return graphics.cinematicCombatEnabled && !isDivineHeld(graphics);
}

/** Plays the running finisher on, or ends it. Whoever died beside its victim falls, or he'd stand before the hero's eyes. */
export function advanceBeat(
  graphics: BattlefieldGraphics,
  player: PlayerState,
  enemies: readonly Enemy[],
  dt: number,
  active: boolean,
): void {
  const { combatBeats } = graphics;
  const beat = combatBeats.validate(player, graphics.cinematicCombatEnabled, isDivineHeld(graphics));
  if (beat?.freeze && active) graphics.characters.advanceRemains(dt);
  if (beat && !beat.melee && isThreatened(player, enemies, interruptReach)) combatBeats.cancel();
  combatBeats.update(active ? dt : 0);
}

export function finisherProtection(this: BattlefieldGraphics, run: RunState): CombatBeat | undefined {
  const held = Boolean(run.divinePending) || isDivineHeld(this);
  const beat = this.combatBeats.validate(run.player, this.cinematicCombatEnabled, held);
  return run.phase === "playing" && beat?.melee ? beat : undefined;
}

export function alleyAmbushPoint(
  this: BattlefieldGraphics,
  run: RunState,
  free: (point: Point) => boolean,
  routeClear: (a: Point, b: Point) => boolean,
): Point | undefined {
  const enabled = this.characters.alleyCounterReady && this.combatBeats.available(run.time) && canStartFinisher(this);
  return findAlleyAmbushPoint(run, this.world.cameraObstacles, enabled, free, routeClear);
}

export function combatBeat(
  this: BattlefieldGraphics,
  run: RunState,
  enemy: Enemy,
  visible: (a: Point, b: Point) => boolean,
  forcedWeapon?: WeaponKind,
): boolean {
  const weapon = forcedWeapon ?? run.player.weapon;
  if (!isFinisherWeapon(weapon)) return false;
  if (!this.combatBeats.begin(run, enemy, this.world.cameraObstacles, canStartFinisher(this), visible, weapon))
    return false;
  const melee = this.combatBeats.active?.melee;
  if (melee && this.characters.finishAlleyKill(enemy, weapon)) return true;
  throwDebris(this, melee ? bursts.meleeKill : bursts.shotKill, enemy, enemyKindTable[enemy.kind].size);
  return true;
}

export function finisherImpact(this: BattlefieldGraphics): WeaponKind | undefined {
  const impact = this.characters.takeFinisherImpact();
  if (!impact) return;
  const { weapon, x, z, size } = impact;
  const cut = weapon === "chainsaw" ? "sawCut" : "cut";
  if (!this.combatBeats.active?.freeze) {
    throwDebris(this, bursts[cut], impact, size);
    if (weapon === "saber") throwDebris(this, bursts.saberGlow, impact, size);
  }
  this.layers.battleMarks.emit(x, z, size * markSize[cut]);
  return weapon;
}
