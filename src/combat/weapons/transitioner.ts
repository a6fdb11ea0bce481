import type { WrackfenGame } from "../../core/game";
import { offHeading, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { type PlayerState, type RunState, restoreWeapon, transitionerStage } from "../../core/run-state";
import { type EnemyKind, transitionerGearNames } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";
import { awaitNextShot } from "./cadence";
import { syncWeaponRack, threatsWithin, transitionerWorthIt } from "./loadout";
import { fireVolley, isInReach, type Volley } from "./shot-ray";

export const transitionerConfig = { fullCharge: 8, cooldown: 5, freeCharge: 1 } as const; // s
const chainGear = 3;
const pulseGear = 4;

interface Gear {
  interval: number; // s
  heavy?: boolean; // its sound
  volley?: Volley;
}

// biome-ignore format: one row a line
const gears: readonly Gear[] = [
  { interval: 0.26, heavy: true, volley: { damage: 280, range: 28, width: 0.45, pierce: true, color: 0x77f4d0 } },
  { interval: 0.09, volley: { damage: 95, range: 26, width: 0.4, pierce: true, color: 0xb6f777, turns: [-0.12, 0, 0.12] } },
  { interval: 0.21, heavy: true, volley: { damage: 440, range: 34, width: 0.8, pierce: true, color: 0x7fd4ff } },
  { interval: 0.23 },
  { interval: 0.5 },
];

const chainStorm = {
  targets: 12,
  reach: 23, // m
  ahead: 0.35, // rad to either side of the hero's heading
  damage: 190,
  color: 0xc3a6ff,
  width: 0.12, // m
  life: 0.2, // s
} as const;

const pulse = {
  radius: 12, // m, all round
  coneReach: 32, // m
  coneHalfAngle: 0.85,
  bossDamage: 3500,
  leastDamage: 1400,
  overkill: 1.15, // of the enemy's full health
  recovery: 0.2, // s until the next shot
} as const;
const pulseBeam = { length: 30, color: 0x92ffe0, width: 2.2, life: 0.45 } as const;

const autoRaise = { reach: 16, crowd: 6, lowHealth: 0.35, crowdWhenHurt: 3 } as const;
const autoRaiseKinds: readonly EnemyKind[] = ["armored", "brute", "cycler", "charger", "boss"];

/** Whether simple controls should raise the de-transitioner against these threats. */
export function shouldAutoTransition(run: RunState, threats: readonly Enemy[]): boolean {
  const { player, upgrades } = run;
  if (run.phase !== "playing" || player.vehicle || player.transitionCooldown > 0) return false;
  if (player.weapon === "transitioner" || !transitionerWorthIt(run, threats)) return false;
  const near = threatsWithin(run, threats, autoRaise.reach);
  const crowd = player.hp < upgrades.maxHp * autoRaise.lowHealth ? autoRaise.crowdWhenHurt : autoRaise.crowd;
  return near.length >= crowd || near.some(({ kind }) => autoRaiseKinds.includes(kind));
}

/** The price of a charge, whether it ended in the pulse or was broken off. */
export function spendCell(player: PlayerState): void {
  player.cells = Math.max(0, player.cells - 1);
  player.transitionCooldown = transitionerConfig.cooldown;
}

/** Breaking off a charge by hand costs a rest, and the cell too unless it has only just begun by itself. */
export function breakOffCharge(game: WrackfenGame): void {
  const { player } = game.state;
  if (player.weapon !== "transitioner" || player.transition === 0 || game.practice) return;
  if (game.input.firing || player.transition >= transitionerConfig.freeCharge) spendCell(player);
  else player.transitionCooldown = transitionerConfig.cooldown; // or the first gear's shots would be free for ever
}

/** A held trigger climbs through the gears, and the last one releases the pulse. */
export function chargeGears(game: WrackfenGame, dt: number): void {
  const { player } = game.state;
  player.transition = Math.min(transitionerConfig.fullCharge, player.transition + dt);
  const gear = transitionerStage(player.transition);
  if (gear !== game.lastStage) {
    game.lastStage = gear;
    game.audio.shift(gear);
    if (gear < pulseGear) game.ui.banner(`SPEED ${gear + 1} / ${transitionerGearNames[gear]}`, undefined, "gear");
  }
  if (gear === pulseGear) game.hyperlash();
}

/** One shot in the current gear; it spends nothing. */
export function fireGear(game: WrackfenGame): void {
  const { player } = game.state;
  const gear = transitionerStage(player.transition);
  const { interval, heavy = false, volley } = gears[gear];
  awaitNextShot(game, interval);
  game.transitionShots++;
  if (volley) fireVolley(game, volley, player.angle);
  if (gear === chainGear) fireChainStorm(game);
  game.audio.shot(heavy);
}

/** Leaps from body to body, the nearest first; but it leaves the gun towards whom it points at. */
function fireChainStorm(game: WrackfenGame): void {
  const run = game.state;
  const { player } = run;
  const inReach = threatsWithin(run, run.zombies, chainStorm.reach)
    .filter((enemy) => isInReach(game, enemy))
    .sort((a, b) => planarDistance(player, a) - planarDistance(player, b));
  const aimedAt = inReach.find((enemy) => offHeading(player, enemy) < chainStorm.ahead);
  const victims = aimedAt ? [aimedAt, ...inReach.filter((enemy) => enemy !== aimedAt)] : inReach;
  let link: Point = player;
  for (const enemy of victims.slice(0, chainStorm.targets)) {
    game.graphics.beam(link.x, link.z, enemy.x, enemy.z, chainStorm.color, chainStorm.width, chainStorm.life);
    game.damageWithWeapon(enemy, chainStorm.damage * run.upgrades.damage, { knockback: true });
    link = enemy;
  }
}

/** Walls are no shelter from it. */
function isInPulse(hero: PlayerState, enemy: Enemy): boolean {
  const distance = planarDistance(hero, enemy);
  return distance < pulse.radius || (distance < pulse.coneReach && offHeading(hero, enemy) < pulse.coneHalfAngle);
}

function pulseDamage({ kind, maxHp }: Enemy): number {
  return kind === "boss" ? pulse.bossDamage : Math.max(pulse.leastDamage, pulse.overkill * maxHp);
}

function showPulse({ state: { player }, graphics, audio, ui }: WrackfenGame): void {
  const { length, color, width, life } = pulseBeam;
  const end = pointAlong(player, player.angle, length);
  graphics.impact(player.x, player.z, true);
  graphics.beam(player.x, player.z, end.x, end.z, color, width, life);
  audio.explosion(true);
  ui.banner("FIFTH GEAR\nFULL DE-TRANSITION", undefined, "gear");
}

/** The fifth gear's pulse. */
export function hyperlash(this: WrackfenGame): void {
  const run = this.state;
  const { time } = run;
  this.speak("full-detransition", () => run.time < time + transitionerConfig.cooldown);
  for (const enemy of run.zombies.filter((enemy) => isInPulse(run.player, enemy))) {
    this.damageEnemy(enemy, pulseDamage(enemy) * run.upgrades.damage, { knockback: true, energy: true });
  }
  showPulse(this);
  spendCell(run.player);
  restoreWeapon(run.player);
  syncWeaponRack(run);
  this.shotTimer = pulse.recovery;
  if (this.simple && this.settings.autoRotateWeapons) {
    this.cycleLoadout(true, "transitioner", true);
    this.rotationTime = 0;
  }
  this.impactVibration("hyperlash");
}
