import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Pickup, Point, RunState } from "../core/run-state";
import type { PickupKind, WeaponKind } from "../core/tables";

export const startingPickups = [
  { kind: "machinegun", x: -7, z: -5 },
  { kind: "health", x: -6, z: 1 },
  { kind: "grenade", x: 7, z: 12 },
] as const;

const waveRewards: Partial<Record<number, WeaponKind>> = {
  1: "plasma",
  2: "flamethrower",
  3: "rocket",
  4: "transitioner",
};

/** The weapon laid beside the hero as the wave of this index begins. */
export function waveRewardPickup(wave: number): WeaponKind | undefined {
  return waveRewards[wave];
}

export function canAddPickup(pickups: readonly Pickup[], kind: PickupKind): boolean {
  return notBuilt("canAddPickup", false);
}

/** A list with room for the kind, or the same list. */
export function evictPickup(pickups: Pickup[], kind: PickupKind, hero: Point): Pickup[] {
  return notBuilt("evictPickup", pickups);
}

/** The pickups worth keeping, in the order in which they lay. */
export function pruneSupplies(pickups: Pickup[], hero: Point): Pickup[] {
  return notBuilt("pruneSupplies", pickups);
}

export function isPickupNeeded(run: RunState, kind: PickupKind): boolean {
  return notBuilt("isPickupNeeded", false);
}

/** Chooses among the kinds that the hero is short of, by a roll in [0, 1). */
export function neededDrop(run: RunState, roll: number, allowHealth = true): PickupKind | undefined {
  return notBuilt("neededDrop", undefined);
}

/** Lays a pickup on the nearest walkable ground; with force, a lesser one makes room for it. */
export function addPickup(this: WrackfenGame, kind: PickupKind, x: number, z: number, force = false): boolean {
  const run = this.state;
  if (!force && !canAddPickup(run.pickups, kind)) return false;
  const spot = this.supplyAccess.place(x, z);
  if (!spot) return false;
  if (force) run.pickups = evictPickup(run.pickups, kind, run.player);
  if (!canAddPickup(run.pickups, kind)) return false;
  run.pickups.push({ id: this.nextId++, kind, x: spot.x, z: spot.z, age: 0 });
  return true;
}

export function collectPickups(this: WrackfenGame, dt: number): void {
  notBuilt("collectPickups");
}
