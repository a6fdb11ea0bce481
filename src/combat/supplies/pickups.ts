import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import type { Pickup, RunState } from "../../core/run-state";
import {
  isVehicleKind,
  isWeaponKind,
  type PickupKind,
  rowAt,
  type SupplyKind,
  type WeaponKind,
  weaponTable,
} from "../../core/tables";
import { ammoHeld, isBetterWeapon, weaponRanks } from "../weapons/loadout";
import { spotOfItsOwn } from "./supply-spots";

type PickupClass = "recovery" | "weapon" | "support" | "vehicle";

const pickupLimit = 12; // a parked vehicle doesn't count
const pickupClassCaps: Record<PickupClass, number> = { recovery: 3, weapon: 6, support: 4, vehicle: 1 };
const pickupKindCaps: Partial<Record<PickupKind, number>> = { health: 2, shield: 2, grenade: 2 }; // others: 1
const pruneConfig = { age: 60, distance: 12, medkitPriority: 7 } as const; // s, m
const dropConfig = { lowAmmo: 0.35, criticalHealth: 0.3, cells: 3 } as const; // share, share, count

const supplyShortages: Record<SupplyKind, (run: RunState) => boolean> = {
  health: ({ player, upgrades }) => player.hp < 0.75 * upgrades.maxHp,
  shield: ({ player, upgrades }) => player.shield < 0.55 * upgrades.shieldMax,
  grenade: ({ player }) => player.grenade < 5,
  bomb: ({ player }) => player.bombs < 3,
  helicopter: ({ player }) => player.helicopters < 2,
  plane: ({ player }) => player.planes < 1,
};

/** By the wave from which they drop in the first district; the machine gun is twice as likely. */
const dropsByWave: readonly (readonly PickupKind[])[] = [
  ["machinegun", "machinegun", "shotgun", "grenade", "bomb", "health", "shield", "axe", "chainsaw", "sword", "mace"],
  ["plasma", "flamethrower", "helicopter"],
  ["rocket", "plane"],
];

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

function pickupClass(kind: PickupKind): PickupClass {
  if (isVehicleKind(kind)) return "vehicle";
  if (isWeaponKind(kind)) return "weapon";
  return kind === "health" || kind === "shield" ? "recovery" : "support";
}

function classmates(pickups: readonly Pickup[], kind: PickupKind): Pickup[] {
  return pickups.filter((pickup) => pickupClass(pickup.kind) === pickupClass(kind));
}

function isClassFull(pickups: readonly Pickup[], kind: PickupKind): boolean {
  return classmates(pickups, kind).length >= pickupClassCaps[pickupClass(kind)];
}

export function canAddPickup(pickups: readonly Pickup[], kind: PickupKind): boolean {
  if (isClassFull(pickups, kind)) return false;
  if (isVehicleKind(kind)) return true;
  const items = pickups.filter((pickup) => !isVehicleKind(pickup.kind));
  return items.length < pickupLimit && items.filter((item) => item.kind === kind).length < (pickupKindCaps[kind] ?? 1);
}

function givesWayTo(lying: PickupKind, kind: PickupKind): boolean {
  if (isWeaponKind(lying)) return isWeaponKind(kind) && isBetterWeapon(kind, lying);
  return lying !== "health" && !isVehicleKind(lying);
}

/** A list with room for the kind, or the same list. */
export function evictPickup(pickups: Pickup[], kind: PickupKind, hero: Point): Pickup[] {
  if (canAddPickup(pickups, kind) || pickups.some((pickup) => pickup.kind === kind)) return pickups;
  const farthest = (isClassFull(pickups, kind) ? classmates(pickups, kind) : pickups)
    .filter((pickup) => givesWayTo(pickup.kind, kind))
    .sort((a, b) => planarDistance(hero, b) - planarDistance(hero, a))
    .at(0);
  return farthest ? pickups.filter((pickup) => pickup !== farthest) : pickups;
}

function keepPriority({ kind }: Pickup): number {
  if (kind === "health") return pruneConfig.medkitPriority;
  return isWeaponKind(kind) ? weaponRanks[kind] + 1 : 0;
}

function isLeftBehind(pickup: Pickup, hero: Point): boolean {
  if (pickup.kind === "health" || isWeaponKind(pickup.kind)) return false;
  return pickup.age >= pruneConfig.age && planarDistance(hero, pickup) > pruneConfig.distance;
}

/** The pickups worth keeping, in the order in which they lay. */
export function pruneSupplies(pickups: Pickup[], hero: Point): Pickup[] {
  const bestFirst = [...pickups].sort(
    (a, b) => keepPriority(b) - keepPriority(a) || planarDistance(hero, a) - planarDistance(hero, b),
  );
  const kept: Pickup[] = [];
  for (const pickup of bestFirst) {
    if (isVehicleKind(pickup.kind) || (!isLeftBehind(pickup, hero) && canAddPickup(kept, pickup.kind)))
      kept.push(pickup);
  }
  return pickups.filter((pickup) => kept.includes(pickup));
}

/** The hero is short of it, and the street has room for it. */
export function isPickupNeeded(run: RunState, kind: PickupKind): boolean {
  if (isVehicleKind(kind) || !canAddPickup(run.pickups, kind)) return false;
  if (!isWeaponKind(kind)) return supplyShortages[kind](run);
  if (kind === "transitioner") return run.wave >= 1 && run.player.cells < dropConfig.cells;
  const full = weaponTable[kind].ammo;
  return full > 0 && ammoHeld(run, kind) < dropConfig.lowAmmo * full;
}

/** Chooses among the kinds that the hero is short of, by a roll in [0, 1). */
export function neededDrop(run: RunState, roll: number, allowHealth = true): PickupKind | undefined {
  const critical = run.player.hp < dropConfig.criticalHealth * run.upgrades.maxHp;
  const medkitLies = run.pickups.some((pickup) => pickup.kind === "health");
  if (allowHealth && critical && !medkitLies && isPickupNeeded(run, "health")) return "health";
  const needed = dropsByWave
    .flatMap((kinds, wave) => (run.district >= 1 || run.wave >= wave ? kinds : []))
    .filter((kind) => (allowHealth || kind !== "health") && isPickupNeeded(run, kind));
  return needed.length > 0 ? rowAt(needed, Math.floor(roll * needed.length)) : undefined;
}

/** Lays a pickup on the nearest walkable ground; with force, a lesser one makes room for it. */
export function addPickup(this: WrackfenGame, kind: PickupKind, x: number, z: number, force = false): boolean {
  const run = this.state;
  if (!force && !canAddPickup(run.pickups, kind)) return false;
  const spot = this.supplyAccess.place(x, z);
  if (!spot) return false;
  if (force) run.pickups = evictPickup(run.pickups, kind, run.player);
  if (!canAddPickup(run.pickups, kind)) return false;
  run.pickups.push({ id: this.nextId++, kind, ...spotOfItsOwn(run, this.supplyAccess, spot), age: 0 });
  return true;
}
