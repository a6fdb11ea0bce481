/*
 * Settles what happens in a step when an enemy is close to the hero: his vehicle rams it, and it
 * claws at him. touchHero measures the gap and calls ram before claw, so an enemy just run down
 * deals no damage. ram notes whom it hit in the shared list rammed. rememberRamContacts has to run
 * once after the last enemy, to turn that list into the contacts the next step compares with.
 */
import type { WrackfenGame } from "../../core/game";
import { enemyKindTable, isPonyCar, vehicleTable, weaponTable } from "../../core/tables";
import { wearVehicle } from "../vehicles/vehicle-wear";
import { collisionDamage, contactDamage, type PlayerVehicle } from "../vehicles/vehicles";
import { meleeGuardScale } from "../weapons/loadout";
import { armsReach, distanceToHero, type Enemy, knockbackScale } from "./enemy";

const ramConfig = { reach: 2.2, leastSpeed: 2, ponyBoost: 1.8 } as const; // m, m/s
const clawConfig = { onFoot: 0.5, riding: 1.2, slack: 0.16, perSecond: 1.8 } as const; // m; times the kind's damage

const rammed: number[] = []; // in this step

function ram(game: WrackfenGame, ride: PlayerVehicle, enemy: Enemy, dt: number): void {
  const { ramDps, speed: topSpeed } = vehicleTable[ride.kind];
  const speed = game.playerBody.getLinearVelocity().length();
  if (ramDps <= 0 || speed <= ramConfig.leastSpeed) return;
  rammed.push(enemy.id);
  const pace = speed / topSpeed;
  // No impact for an enemy rammed in the step before. Slowing to 2 m/s or less ends the contact,
  // so the next ram is a new collision.
  const impact = game.ramContacts.has(enemy.id) ? 0 : collisionDamage(enemy.kind, pace);
  if (!game.practice) wearVehicle(ride, contactDamage(enemy.kind, dt) + impact);
  const boost = isPonyCar(ride.kind) && game.dodgeDuration > 0 ? ramConfig.ponyBoost : 1;
  // Pace is capped here: a ramDps of 100 at half the top speed, for 0.05 s and with a scale of 1,
  // gives 2.5, or 4.5 with the pony boost.
  game.damageEnemy(enemy, ramDps * dt * knockbackScale[enemy.kind] * Math.min(1, pace) * boost, { knockback: true });
}

function claw(game: WrackfenGame, enemy: Enemy, dt: number): void {
  if (enemy.hp <= 0 || enemy.intent || enemy.stagger || game.playerInvulnerable > 0) return;
  const hero = game.state.player;
  const guarded = !hero.vehicle && !!weaponTable[hero.weapon].melee;
  // Scaled by dt: a kind with damage 10 deals 18 in a second of contact, before any guard,
  // whatever the step length.
  const damage = enemyKindTable[enemy.kind].damage * dt * clawConfig.perSecond;
  game.hurt(meleeGuardScale(guarded, damage), enemy.kind, enemy);
}

/** What the hero's ride and an enemy that touch do to each other. The Warden touches nobody. */
export function touchHero(game: WrackfenGame, enemy: Enemy, dt: number): void {
  if (enemy.kind === "founder") return;
  const hero = game.state.player;
  const gap = distanceToHero(enemy, hero) - armsReach(enemy.kind);
  if (hero.vehicle && gap < ramConfig.reach) ram(game, hero.vehicle, enemy, dt);
  // On foot the claws need a gap under 0.66 m, riding under 1.36; a ram starts below 2.2, before
  // they reach.
  if (gap < (hero.vehicle ? clawConfig.riding : clawConfig.onFoot) + clawConfig.slack) claw(game, enemy, dt);
}

/** After every enemy's turn: a collision wears the ride once, however long the contact lasts. */
export function rememberRamContacts({ ramContacts }: WrackfenGame): void {
  if (ramContacts.size > 0) ramContacts.clear();
  for (const id of rammed) ramContacts.add(id);
  rammed.length = 0;
}
