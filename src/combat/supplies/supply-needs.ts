import type { Pickup, RunState } from "../../core/run-state";
import { type PickupKind, type WeaponKind, weaponTable } from "../../core/tables";
import { difficultyOf } from "../../core/waves/difficulty";
import { ammoHeld, isBossFight } from "../weapons/loadout";

export type HeavyAmmoKind = "plasma" | "rocket" | "flamethrower";

/** Times are seconds of play; intervals count in the difficulty's resupply interval. */
export const supplyClock = {
  first: 36,
  heavySeconds: 14, // of heavy fire left, below which the hero is short
  medicalIntervals: 2,
  bossCriticalMedicalIntervals: 1,
  lateCriticalMedicalIntervals: 1.6,
  reliefCriticalMedicalIntervals: 1.75,
  lateWeaponIntervals: 0.9,
  cellCooldown: 180, // also the earliest first cell
  reliefCellCooldown: 150,
  shieldFirst: 120,
  shieldIntervals: 4,
  relocationCooldown: 12,
  ammo: { plasma: 160, rocket: 12, flamethrower: 240 },
} as const;

export const mgCrateConfig = {
  rounds: 120,
  cooldown: 60, // s
  bossCooldown: 40, // s
  first: 20, // s
  seconds: 2.5, // of fire left, below which the hero is out of ammunition
  bossSeconds: 8,
} as const;

const lowShares = { health: 0.6, pressedHealth: 0.65, criticalHealth: 0.35, shield: 0.35 } as const;
const flameWorth = 0.35; // a second of flame against a second of plasma

export const heavyAmmoKinds: readonly HeavyAmmoKind[] = ["plasma", "rocket", "flamethrower"];
export const bossAmmoKinds: readonly HeavyAmmoKind[] = ["plasma", "rocket"];
export const ammoWeapons: readonly WeaponKind[] = ["machinegun", "shotgun", "rocket", "plasma", "flamethrower"];

export function isKindAmong<Kind extends PickupKind>(kind: PickupKind, kinds: readonly Kind[]): kind is Kind {
  return kinds.some((listed) => listed === kind);
}

export function isLateStage(run: RunState): boolean {
  return run.district >= 2 && run.wave >= 2;
}

export function isReliefStage(run: RunState): boolean {
  return run.district >= 1 && (run.wave >= 1 || isBossFight(run));
}

export function hasRoomFor(run: RunState, kind: WeaponKind): boolean {
  return ammoHeld(run, kind) < weaponTable[kind].ammo;
}

export function neededHeavyKinds(run: RunState): readonly HeavyAmmoKind[] {
  return isBossFight(run) || isLateStage(run) ? bossAmmoKinds : heavyAmmoKinds;
}

export function isNeededAmmoPickup(run: RunState, { kind }: Pickup): boolean {
  return isKindAmong(kind, neededHeavyKinds(run)) && hasRoomFor(run, kind);
}

function spendsRounds({ player }: RunState): boolean {
  return !player.vehicle && player.weapon !== "transitioner";
}

function secondsOfFire(run: RunState, kind: WeaponKind): number {
  return Math.max(0, ammoHeld(run, kind)) * weaponTable[kind].interval;
}

export function isShortOfHeavyAmmo(run: RunState): boolean {
  if (!spendsRounds(run) || run.player.hp <= 0 || run.time < supplyClock.first) return false;
  let seconds = 0;
  for (const kind of neededHeavyKinds(run)) {
    seconds += secondsOfFire(run, kind) * (kind === "flamethrower" ? flameWorth : 1);
  }
  return seconds / run.upgrades.fireRate < supplyClock.heavySeconds;
}

export function isOutOfAmmo(run: RunState): boolean {
  if (!spendsRounds(run)) return false;
  let seconds = 0;
  for (const kind of ammoWeapons) seconds += secondsOfFire(run, kind);
  return seconds < (isBossFight(run) ? mgCrateConfig.bossSeconds : mgCrateConfig.seconds);
}

export function isLowOnHealth(run: RunState): boolean {
  const medicalThreshold = isBossFight(run) || isReliefStage(run) ? lowShares.pressedHealth : lowShares.health;
  return run.player.hp < medicalThreshold * run.upgrades.maxHp;
}

function medicalInterval(run: RunState): number {
  const { resupply } = difficultyOf(run);
  if (run.player.hp >= lowShares.criticalHealth * run.upgrades.maxHp) return resupply * supplyClock.medicalIntervals;
  if (isBossFight(run)) return resupply * supplyClock.bossCriticalMedicalIntervals;
  if (isLateStage(run)) return resupply * supplyClock.lateCriticalMedicalIntervals;
  return resupply * supplyClock[isReliefStage(run) ? "reliefCriticalMedicalIntervals" : "medicalIntervals"];
}

function weaponSupplyInterval(run: RunState): number {
  return difficultyOf(run).resupply * (isLateStage(run) ? supplyClock.lateWeaponIntervals : 1);
}

function shieldInterval(run: RunState): number {
  return difficultyOf(run).resupply * supplyClock.shieldIntervals;
}

// Each of the following asks for a shortage and for its clock, but not for what lies in the street.

export function needsMedkit(run: RunState): boolean {
  return isLowOnHealth(run) && run.time - (run.fieldSupplies?.medicalAt ?? 0) >= medicalInterval(run);
}

export function needsHeavyAmmo(run: RunState): boolean {
  return isShortOfHeavyAmmo(run) && run.time - (run.fieldSupplies?.weaponAt ?? 0) >= weaponSupplyInterval(run);
}

export function needsCell(run: RunState): boolean {
  if ((run.wave < 1 && run.district < 1) || run.player.cells > 0 || run.player.weapon === "transitioner") return false;
  const cooldown = isReliefStage(run) ? supplyClock.reliefCellCooldown : supplyClock.cellCooldown;
  return run.time - (run.fieldSupplies?.cellAt ?? 0) >= cooldown;
}

export function needsShield(run: RunState): boolean {
  if (!isReliefStage(run) || run.time < supplyClock.shieldFirst) return false;
  if (run.player.shield >= lowShares.shield * run.upgrades.shieldMax) return false;
  const since = run.fieldSupplies ? (run.fieldSupplies.shieldAt ?? run.time) : 0;
  return run.time - since >= shieldInterval(run);
}

export function needsMgCrate(run: RunState): boolean {
  if (run.time < mgCrateConfig.first || !isOutOfAmmo(run)) return false;
  const cooldown = isBossFight(run) ? mgCrateConfig.bossCooldown : mgCrateConfig.cooldown;
  return run.time - (run.ammoResupplyAt ?? -Infinity) >= cooldown;
}
