import { alleyAmbushLimits } from "../../combat/enemies/alley-ambush";
import { bossArrivalConfig } from "../../combat/enemies/boss";
import { storedHorde } from "../../combat/enemies/valid-enemy";
import { type FuelDrum, fuelDrumConfig } from "../../combat/hazards/fuel-drums";
import { isRackWeapon } from "../../combat/hero/valid-hero";
import { supplyClock } from "../../combat/supplies/supply-needs";
import { airSupportConfig } from "../../combat/support/air-support";
import { longestFuse } from "../../combat/support/blasts";
import { divineRescueConfig, divineTiming } from "../../combat/vehicles/divine-rescue";
import { plasmaComboConfig } from "../../combat/weapons/plasma-combo";
import type { BlastKind, Pickup } from "../run-state";
import { isPickupKind, isWeaponKind, type PickupKind, weaponTable } from "../tables";
import {
  aboveZero,
  haveOwnIds,
  isAbsentOr,
  isId,
  isIntegerIn,
  isKeyOf,
  isListOf,
  isNumberIn,
  isPointWithin,
  isRecord,
} from "./fields";

export const airTargetExtent = 46; // m from the centre
const storedCounts = { pickups: 80, blasts: 100 } as const;

/** The most that a supply of a kind may hold; most kinds hold none. */
function fullSupply(kind: PickupKind): number {
  if (kind === "transitioner") return 1;
  return isWeaponKind(kind) && isKeyOf(kind, supplyClock.ammo) ? weaponTable[kind].ammo : 0;
}

function isValidPickup(pickup: unknown): pickup is Pickup {
  if (!isRecord(pickup)) return false;
  const { kind } = pickup;
  return (
    isId(pickup.id) &&
    isPickupKind(kind) &&
    isPointWithin(pickup, storedHorde.extent) &&
    isNumberIn(pickup.age, 0) &&
    isAbsentOr(pickup.ammoSupply, (flag) => flag === true && kind === "machinegun") &&
    isAbsentOr(pickup.supplyAmmo, (rounds) => isIntegerIn(rounds, 1, fullSupply(kind)))
  );
}

export function isValidPickups(pickups: unknown): boolean {
  if (!Array.isArray(pickups) || pickups.length > storedCounts.pickups || !pickups.every(isValidPickup)) return false;
  return pickups.filter((pickup) => pickup.ammoSupply).length <= 1;
}

export function isValidFieldSupplies(value: unknown, now: number): boolean {
  const isPast = (at: unknown) => isNumberIn(at, 0, now);
  return (
    isRecord(value) &&
    isIntegerIn(value.rotation, 0, 2) &&
    [value.weaponAt, value.medicalAt, value.cellAt].every(isPast) &&
    isAbsentOr(value.shieldAt, isPast)
  );
}

export function isValidPlasmaCombo(value: unknown, now: number): boolean {
  return (
    isRecord(value) &&
    isId(value.target) &&
    isNumberIn(value.until, 0, now + plasmaComboConfig.window) &&
    isNumberIn(value.readyAt, 0, now + plasmaComboConfig.cooldown)
  );
}

export function isValidBossArrival(value: unknown): boolean {
  return isRecord(value) && isPointWithin(value, 44) && isNumberIn(value.time, 0, bossArrivalConfig.arrival);
}

export function isValidAlleyEncounters(value: unknown): boolean {
  return isRecord(value) && isIntegerIn(value.count, 1, alleyAmbushLimits.limit) && isNumberIn(value.nextAt, 0);
}

function isValidDrum(drum: unknown): drum is FuelDrum {
  if (!isRecord(drum) || !isIntegerIn(drum.id, 0, fuelDrumConfig.capacity - 1) || !isPointWithin(drum, 45))
    return false;
  const { phase, hp, fuse } = drum;
  if (phase === "sealed") return isNumberIn(hp, aboveZero, fuelDrumConfig.hp) && fuse === 0;
  if (phase === "burning") return hp === 0 && isNumberIn(fuse, 0, fuelDrumConfig.fuse);
  return phase === "spent" && hp === 0 && fuse === 0;
}

export function isValidFuelDrums(drums: unknown): boolean {
  return Array.isArray(drums) && drums.every(isValidDrum) && haveOwnIds(drums);
}

function isValidSweeps(lists: unknown): boolean {
  return (
    Array.isArray(lists) &&
    lists.length === 2 &&
    lists.every((ids) => isListOf(ids, divineRescueConfig.sweepSize, isId))
  );
}

export function isValidDivinePending(pending: unknown): boolean {
  if (!isRecord(pending)) return false;
  const { targetIds, angelIds, stage, elapsed } = pending;
  const sound =
    isPointWithin(pending) &&
    isNumberIn(pending.radius, 1, divineRescueConfig.maxRadius) &&
    isListOf(targetIds, storedHorde.count, isId) &&
    isAbsentOr(angelIds, isValidSweeps);
  if (!sound) return false;
  const marked = [targetIds, angelIds ?? []].flat(2);
  if (new Set(marked).size !== marked.length) return false;
  if (stage === undefined) return isAbsentOr(elapsed, (seconds) => isNumberIn(seconds, 0, divineTiming.end));
  const stageStarts = [0, divineTiming.strike, divineTiming.sweeps[0]];
  return (
    angelIds !== undefined &&
    isIntegerIn(stage, 0, 2) &&
    isNumberIn(elapsed, stageStarts[Number(stage)], divineTiming.end)
  );
}

function isValidFlight({ fromX, fromZ, duration, time }: Record<string, unknown>, longest: number): boolean {
  return (
    isPointWithin({ x: fromX, z: fromZ }) &&
    isNumberIn(duration, 0.01, longest) &&
    isNumberIn(time, 0, Number(duration))
  );
}

function isThrownOrPlanted(blast: Record<string, unknown>): boolean {
  const isPlanted = blast.fromX === undefined && blast.fromZ === undefined && blast.duration === undefined;
  return isPlanted || isValidFlight(blast, longestFuse.thrown);
}

/** How each kind comes to its place. */
const blastArrivals: Record<BlastKind, (blast: Record<string, unknown>) => boolean> = {
  rocket: (blast) => isValidFlight(blast, longestFuse.rocket),
  grenade: isThrownOrPlanted,
  bomb: isThrownOrPlanted,
  air: () => true,
  acid: () => true,
  slam: () => true,
};

function isBlastKind(value: unknown): value is BlastKind {
  return isKeyOf(value, blastArrivals);
}

function isValidBlast(blast: unknown): boolean {
  if (!isRecord(blast)) return false;
  const { kind } = blast;
  return (
    isBlastKind(kind) &&
    isPointWithin(blast, 150) &&
    isNumberIn(blast.time, 0, 10) &&
    isNumberIn(blast.radius, 0.01, 50) &&
    isNumberIn(blast.damage, 0) &&
    isAbsentOr(blast.focused, (flag) => flag === true && kind === "rocket") &&
    blastArrivals[kind](blast)
  );
}

function isValidAirTarget(target: unknown): boolean {
  return isRecord(target) && isPointWithin(target, airTargetExtent) && isNumberIn(target.angle);
}

export function isValidRuntime(runtime: unknown): boolean {
  return (
    isRecord(runtime) &&
    isRackWeapon(runtime.secondaryWeapon) &&
    isIntegerIn(runtime.secondaryAmmo, -1) &&
    isNumberIn(runtime.heliTime, 0, airSupportConfig.gunshipDuration) &&
    isNumberIn(runtime.planeTime, 0, airSupportConfig.strikeDuration) &&
    isListOf(runtime.blasts, storedCounts.blasts, isValidBlast) &&
    isAbsentOr(runtime.airTarget, isValidAirTarget)
  );
}
