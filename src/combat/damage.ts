import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";
import { type WeaponKind, weaponTable } from "../core/tables";
import type { Enemy } from "./enemy";

export type DamageClass = "energy" | "heavy" | "flame" | "melee" | "round";

export const armoredConfig = { turnRate: 1.25, halfAngle: 1.2, damageMultiplier: 0.5 } as const; // rad/s, rad

/** Decides how a hit and a death look. */
export function damageClass(weapon: WeaponKind, inVehicle: boolean, purge: boolean): DamageClass {
  if (purge || weapon === "plasma" || weapon === "saber" || weapon === "transitioner") return "energy";
  if (inVehicle || weapon === "shotgun" || weapon === "rocket") return "heavy";
  if (weapon === "flamethrower") return "flame";
  return weaponTable[weapon].melee ? "melee" : "round";
}

/** The enemy's new heading; only the armoured kind needs time to turn. */
export function turnToward(enemy: Enemy, target: Point, dt: number): number {
  return notBuilt("turnToward", enemy.angle);
}

/** A kill takes the enemy out of the run's list unless `keepRecord`, so loop over a copy. */
export function damageEnemy(
  this: WrackfenGame,
  enemy: Enemy,
  amount: number,
  knockback = false,
  energy = false,
  silent = false,
  keepRecord = false,
  exposed = false,
  from?: Point,
): void {
  notBuilt("damageEnemy");
}

export function damageWithWeapon(
  this: WrackfenGame,
  enemy: Enemy,
  amount: number,
  knockback = false,
  energy = false,
  weapon?: WeaponKind,
): void {
  notBuilt("damageWithWeapon");
}
