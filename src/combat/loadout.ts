import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState, WeaponRack } from "../core/run-state";
import { type WeaponKind, weaponTable } from "../core/tables";
import type { Enemy } from "./enemy";

export type WeaponGrant = "equipped" | "cells" | "stowed" | "refilled" | "ignored";

/** The cycling order; the street's melee finds are not in it. */
export const weaponOrder: readonly WeaponKind[] = [
  "machinegun",
  "plasma",
  "rocket",
  "flamethrower",
  "transitioner",
  "shotgun",
  "rifle",
  "saber",
];

export const weaponRanks: Readonly<Record<WeaponKind, number>> = {
  axe: -4,
  mace: -3,
  sword: -2,
  chainsaw: -1,
  saber: -1,
  flamethrower: 0,
  rifle: 1,
  shotgun: 2,
  machinegun: 3,
  plasma: 4,
  rocket: 5,
  transitioner: 6,
};

const patternLabels: Readonly<Partial<Record<WeaponKind, string>>> = {
  transitioner: "ULTIMATE",
  rocket: "5m BLAST",
  plasma: "PIERCING BOLTS",
  flamethrower: "FLAME CONE",
  shotgun: "5 PELLETS",
};

const shotgunPellets = 5;
const meleeGuard = 0.55; // share of contact damage that gets past a held blade

export function isBetterWeapon(kind: WeaponKind, than: WeaponKind): boolean {
  return weaponRanks[kind] > weaponRanks[than];
}

export function weaponDps(kind: WeaponKind): number {
  const { damage, interval } = weaponTable[kind];
  return (damage / interval) * (kind === "shotgun" ? shotgunPellets : 1);
}

export function weaponPatternLabel(kind: WeaponKind): string {
  return patternLabels[kind] ?? (weaponTable[kind].melee ? "CLOSE / SWEEP" : "SINGLE TARGET");
}

export function weaponRankLine(kind: WeaponKind): string {
  if (kind === "transitioner") return "ULTIMATE / MOST POWERFUL";
  return weaponRanks[kind] > 0 ? `RANK ${weaponRanks[kind]} / RANGED` : "SPECIALIST / OPTIONAL";
}

export function meleeGuardScale(melee: boolean, damage: number): number {
  return melee ? damage * meleeGuard : damage;
}

/** Writes the hand's ammunition into the rack and answers the rack. */
export function syncWeaponRack(run: RunState): WeaponRack {
  return notBuilt("syncWeaponRack", {});
}

export function rotationWeapons(run: RunState, automatic = false, threats: readonly Enemy[] = []): WeaponKind[] {
  return notBuilt("rotationWeapons", []);
}

/** The kind now in hand, or nothing when it did not change. */
export function cycleWeapon(
  run: RunState,
  automatic = false,
  threats: readonly Enemy[] = [],
  from: WeaponKind = run.player.weapon,
): WeaponKind | undefined {
  return notBuilt("cycleWeapon", undefined);
}

/** True when the empty plasma repeater became the saber. */
export function spendPlasmaCore(run: RunState): boolean {
  return notBuilt("spendPlasmaCore", false);
}

/** With an amount it is a supply of rounds, without one the weapon itself. */
export function grantWeapon(run: RunState, kind: WeaponKind, amount?: number): WeaponGrant {
  return notBuilt("grantWeapon", "ignored");
}

/** True when the weapon changed. */
export function cycleLoadout(this: WrackfenGame, automatic: boolean, from?: WeaponKind, quiet = false): boolean {
  return notBuilt("cycleLoadout", false);
}

export function rotateLoadout(this: WrackfenGame, dt: number, firing: boolean): void {
  notBuilt("rotateLoadout");
}

export function restoreDepletedWeapon(this: WrackfenGame): void {
  notBuilt("restoreDepletedWeapon");
}
