import type { WrackfenGame } from "../core/game";
import { clampNumber, type Point } from "../core/run-state";
import { enemyKindTable, isHostile, isPonyCar, vehicleTable, weaponTable } from "../core/tables";
import { armsReach, distanceToHero, type Enemy, knockbackScale } from "./enemy";
import { meleeGuardScale } from "./loadout";
import { wearVehicle } from "./vehicle-wear";
import { collisionDamage, contactDamage, type PlayerVehicle } from "./vehicles";

const ramConfig = { reach: 2.2, leastSpeed: 2, ponyBoost: 1.8 } as const; // m, m/s
const clawConfig = { onFoot: 0.5, riding: 1.2, slack: 0.16, perSecond: 1.8 } as const; // m; times the kind's damage
const menaceConfig = { from: 1.6, full: 0.6 } as const; // m short of clawing

const rammed: number[] = []; // in this step

function ram(game: WrackfenGame, ride: PlayerVehicle, enemy: Enemy, dt: number): void {
  const { ramDps, speed: topSpeed } = vehicleTable[ride.kind];
  const speed = game.playerBody.getLinearVelocity().length();
  if (ramDps <= 0 || speed <= ramConfig.leastSpeed) return;
  rammed.push(enemy.id);
  const pace = speed / topSpeed;
  const impact = game.ramContacts.has(enemy.id) ? 0 : collisionDamage(enemy.kind, pace);
  if (!game.practice) wearVehicle(ride, contactDamage(enemy.kind, dt) + impact);
  const boost = isPonyCar(ride.kind) && game.dodgeDuration > 0 ? ramConfig.ponyBoost : 1;
  game.damageEnemy(enemy, ramDps * dt * knockbackScale[enemy.kind] * Math.min(1, pace) * boost, true);
}

function canClaw(enemy: Enemy): boolean {
  return isHostile(enemy) && !enemy.intent && !enemy.stagger;
}

/** The metres that an enemy has yet to come before its claws reach the hero. */
function clawGap(enemy: Enemy, hero: Point, riding: boolean): number {
  const reach = (riding ? clawConfig.riding : clawConfig.onFoot) + clawConfig.slack;
  return distanceToHero(enemy, hero) - armsReach(enemy.kind) - reach;
}

/** 1 for an enemy that claws the hero or is a step from it, down to 0 for one that is still some steps away. */
export function menace(enemy: Enemy, hero: Point, riding: boolean): number {
  const { from, full } = menaceConfig;
  return canClaw(enemy) ? clampNumber((from - clawGap(enemy, hero, riding)) / (from - full), 0, 1) : 0;
}

function claw(game: WrackfenGame, enemy: Enemy, dt: number): void {
  if (!canClaw(enemy) || game.playerInvulnerable > 0) return;
  const hero = game.state.player;
  const guarded = !hero.vehicle && !!weaponTable[hero.weapon].melee;
  game.hurt(meleeGuardScale(guarded, enemyKindTable[enemy.kind].damage * dt * clawConfig.perSecond), enemy.kind);
}

/** What the hero's ride and an enemy that touch do to each other. The Warden touches nobody. */
export function touchHero(game: WrackfenGame, enemy: Enemy, dt: number): void {
  if (enemy.kind === "founder") return;
  const hero = game.state.player;
  if (hero.vehicle && distanceToHero(enemy, hero) - armsReach(enemy.kind) < ramConfig.reach)
    ram(game, hero.vehicle, enemy, dt);
  if (clawGap(enemy, hero, hero.vehicle !== null) < 0) claw(game, enemy, dt);
}

/** After every enemy's turn: a collision wears the ride once, however long the contact lasts. */
export function rememberRamContacts({ ramContacts }: WrackfenGame): void {
  if (ramContacts.size > 0) ramContacts.clear();
  for (const id of rammed) ramContacts.add(id);
  rammed.length = 0;
}
