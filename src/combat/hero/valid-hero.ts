import type { RunUpgrades } from "../../core/run-state";
import {
  aboveZero,
  fieldOf,
  isAbsentOr,
  isBoolean,
  isIntegerIn,
  isNumberIn,
  isPointWithin,
  isRecord,
} from "../../core/saves/fields";
import { isVehicleKind, isWeaponKind, vehicleTable, type WeaponKind, weaponTable } from "../../core/tables";
import { isValidHolyChain } from "../vehicles/holy-chain";

const storedHero = { amount: 10000, stock: 100000, charge: 8, seconds: 60, blessingCooldown: 16 } as const;
const stocks = ["cells", "grenade", "bombs", "helicopters", "planes"] as const;

const upgradeRanges: Record<keyof RunUpgrades, [min: number, max: number]> = {
  damage: [0.1, 1000],
  fireRate: [0.1, 100],
  speed: [0.1, 5],
  maxHp: [aboveZero, storedHero.amount],
  shieldMax: [aboveZero, storedHero.amount],
  magnet: [aboveZero, storedHero.amount],
  regen: [0, storedHero.amount],
};

/** Any weapon but the de-transitioner, which is never stowed. */
export function isRackWeapon(value: unknown): value is WeaponKind {
  return isWeaponKind(value) && value !== "transitioner";
}

export function isValidUpgrades(value: unknown): value is RunUpgrades {
  return isRecord(value) && Object.entries(upgradeRanges).every(([key, range]) => isNumberIn(value[key], ...range));
}

/** The hero himself; his ride has its own check. */
export function isValidPlayer(hero: unknown, upgrades: unknown): boolean {
  return (
    isRecord(hero) &&
    isValidUpgrades(upgrades) &&
    isPointWithin(hero) &&
    isNumberIn(hero.angle) &&
    isNumberIn(hero.hp, aboveZero, upgrades.maxHp) &&
    isNumberIn(hero.shield, 0, upgrades.shieldMax) &&
    isWeaponKind(hero.weapon) &&
    isRackWeapon(hero.previousWeapon) &&
    isIntegerIn(hero.ammo, -1) &&
    isIntegerIn(hero.previousAmmo, -1) &&
    stocks.every((stock) => isIntegerIn(hero[stock], 0, storedHero.stock)) &&
    isNumberIn(hero.transition, 0, storedHero.charge) &&
    isNumberIn(hero.transitionCooldown, 0, storedHero.seconds) &&
    isNumberIn(hero.dodge, 0, storedHero.seconds)
  );
}

export function isValidRack(rack: unknown): boolean {
  return (
    isRecord(rack) &&
    Object.entries(rack).every(([kind, ammo]) =>
      kind === "rifle" ? ammo === -1 : isRackWeapon(kind) && isIntegerIn(ammo, 0, weaponTable[kind].ammo),
    )
  );
}

/** Null is a hero on foot. */
export function isValidVehicle(ride: unknown, allies: unknown): boolean {
  if (!isRecord(ride)) return ride === null;
  const blessed = ride.kind === "motorcycle";
  return (
    isVehicleKind(ride.kind) &&
    isNumberIn(ride.time, 0, Math.max(storedHero.seconds, vehicleTable[ride.kind].duration)) &&
    isNumberIn(ride.armor, 0, storedHero.amount) &&
    isAbsentOr(ride.blessingCooldown, (seconds) => isNumberIn(seconds, 0, storedHero.blessingCooldown)) &&
    isAbsentOr(ride.reinforced, (flag) => flag === true && fieldOf(allies, "mechanic") === "used") &&
    isAbsentOr(ride.divineUsed, (used) => isBoolean(used) && (blessed || !used)) &&
    isAbsentOr(ride.chain, (chain) => blessed && isValidHolyChain(chain))
  );
}
