import { equipWeapon, type PlayerState, type RunState, type WeaponRack } from "../../core/run-state";
import { type EnemyKind, isHostile, type WeaponKind, weaponTable } from "../../core/tables";
import { distanceToHero, type Enemy } from "../enemies/enemy";

export type WeaponGrant = "equipped" | "cells" | "stowed" | "refilled" | "ignored";

/** A higher rank is the better weapon. The rows stand in cycling order, which skips the melee finds. */
export const weaponRanks: Readonly<Record<WeaponKind, number>> = {
  machinegun: 3,
  plasma: 4,
  rocket: 5,
  flamethrower: 0,
  transitioner: 6,
  shotgun: 2,
  rifle: 1,
  saber: -1,
  chainsaw: -1,
  sword: -2,
  mace: -3,
  axe: -4,
};

/** Each shotgun pellet's turn from the heading, in radians. */
export const pelletTurns: readonly number[] = [-0.056, -0.028, 0, 0.028, 0.056];

const patternLabels: Readonly<Partial<Record<WeaponKind, string>>> = {
  transitioner: "ULTIMATE",
  rocket: "5m BLAST",
  plasma: "PIERCING BOLTS",
  flamethrower: "FLAME CONE",
  shotgun: `${pelletTurns.length} PELLETS`,
};

const meleeGuard = 0.55; // share of contact damage that gets past a held blade
const cellsPerPickup = 2;

/** The last cell is kept for a hero who is hurt and beset, or unshielded and mobbed. */
const lastCell = {
  hurt: { health: 0.35, reach: 8, crowd: 6 },
  mobbed: { shield: 0.1, reach: 6, crowd: 12 },
} as const;
const lastCellKinds: readonly EnemyKind[] = ["brute", "cycler", "charger", "oskid", "boss"];

export function isBetterWeapon(kind: WeaponKind, than: WeaponKind): boolean {
  return weaponRanks[kind] > weaponRanks[than];
}

export function weaponDps(kind: WeaponKind): number {
  const { damage, interval } = weaponTable[kind];
  return (damage / interval) * (kind === "shotgun" ? pelletTurns.length : 1);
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

/** The rounds of a weapon, wherever it is: in hand, stowed behind the de-transitioner or in the rack. */
export function ammoHeld({ player, weaponRack }: RunState, kind: WeaponKind): number {
  if (player.weapon === kind) return player.ammo;
  if (player.weapon === "transitioner" && player.previousWeapon === kind) return player.previousAmmo;
  return weaponRack?.[kind] ?? 0;
}

/** The weapon in hand, or the one stowed behind the de-transitioner. */
export function heldWeapon({ weapon, previousWeapon }: PlayerState): WeaponKind {
  return weapon === "transitioner" ? previousWeapon : weapon;
}

/** Writes the hand's ammunition, or the stowed weapon's, into the rack and answers the rack. */
export function syncWeaponRack(run: RunState): WeaponRack {
  const kind = heldWeapon(run.player);
  run.weaponRack ??= {};
  if (kind !== "transitioner") run.weaponRack[kind] = kind === "rifle" ? weaponTable.rifle.ammo : ammoHeld(run, kind);
  return run.weaponRack;
}

/** Puts a weapon other than the de-transitioner in the hands with so many rounds. */
export function holdWeapon(run: RunState, kind: WeaponKind, ammo: number): void {
  syncWeaponRack(run);
  run.player.weapon = kind;
  run.player.ammo = ammo;
  run.player.transition = 0;
  syncWeaponRack(run);
}

/** True when the empty plasma repeater became the saber. */
export function spendPlasmaCore(run: RunState): boolean {
  const { vehicle, weapon, ammo } = run.player;
  if (vehicle || weapon !== "plasma" || ammo !== 0 || run.phase !== "playing" || run.plasmaCoreSpent) return false;
  holdWeapon(run, "saber", weaponTable.saber.ammo);
  run.plasmaCoreSpent = true;
  return true;
}

export function isBossFight(run: RunState): boolean {
  return run.bossSpawned && !run.bossDefeated;
}

/** The live hostiles among the threats that are no farther from the hero than `reach`. */
export function threatsWithin(run: RunState, threats: readonly Enemy[], reach: number): Enemy[] {
  return threats.filter((enemy) => isHostile(enemy) && distanceToHero(enemy, run.player) <= reach);
}

/** Whether the game may spend a cell on the player's behalf. */
export function transitionerWorthIt(run: RunState, threats: readonly Enemy[], cells = run.player.cells): boolean {
  if (cells <= 0) return false;
  if (cells > 1 || isBossFight(run)) return true;
  const { player, upgrades } = run;
  const { hurt, mobbed } = lastCell;
  const near = threatsWithin(run, threats, hurt.reach);
  const beset = near.length >= hurt.crowd || near.some(({ kind }) => lastCellKinds.includes(kind));
  if (beset && player.hp < upgrades.maxHp * hurt.health) return true;
  const unshielded = player.shield <= upgrades.shieldMax * mobbed.shield;
  return unshielded && threatsWithin(run, near, mobbed.reach).length >= mobbed.crowd;
}

function takeCells(player: PlayerState, cells: number, allowEquip: boolean): WeaponGrant {
  player.cells += cells;
  return allowEquip && !player.vehicle && equipWeapon(player, "transitioner") ? "equipped" : "cells";
}

/** What a weapon found in the street does to the hands; the rack is `grantWeapon`'s to keep. */
function pickUpWeapon(player: PlayerState, kind: WeaponKind, allowEquip = true): WeaponGrant {
  if (kind === "transitioner") return takeCells(player, cellsPerPickup, allowEquip);
  const full = weaponTable[kind].ammo;
  const hasRoom = (ammo: number) => ammo >= 0 && ammo < full;
  if (player.weapon === "transitioner") {
    const { previousWeapon, previousAmmo } = player;
    if (!(kind === previousWeapon ? hasRoom(previousAmmo) : isBetterWeapon(kind, previousWeapon))) return "ignored";
    player.previousWeapon = kind;
    player.previousAmmo = full;
    return "stowed";
  }
  if (kind === player.weapon) {
    if (!hasRoom(player.ammo)) return "ignored";
    player.ammo = full;
    return "refilled";
  }
  if (!wantsInHand(player, kind)) return "ignored";
  equipWeapon(player, kind);
  return "equipped";
}

function wantsInHand(player: PlayerState, kind: WeaponKind): boolean {
  return player.ammo === 0 || isBetterWeapon(kind, player.weapon);
}

/** With an amount it is a supply of rounds, without one the weapon itself. */
export function grantWeapon(run: RunState, kind: WeaponKind, amount?: number): WeaponGrant {
  syncWeaponRack(run);
  const grant = amount === undefined ? grantPickup(run, kind) : grantSupply(run, kind, amount);
  syncWeaponRack(run);
  return grant;
}

function grantPickup(run: RunState, kind: WeaponKind): WeaponGrant {
  const { ammo: full, melee } = weaponTable[kind];
  const topsUpRack = kind !== "transitioner" && !melee && ammoHeld(run, kind) < full;
  const grant = pickUpWeapon(
    run.player,
    kind,
    transitionerWorthIt(run, run.zombies, run.player.cells + cellsPerPickup),
  );
  if (!topsUpRack) return grant;
  stockRack(run, kind, full);
  return grant === "ignored" ? "stowed" : grant;
}

function grantSupply(run: RunState, kind: WeaponKind, amount: number): WeaponGrant {
  const { player } = run;
  if (!Number.isInteger(amount) || amount < 1) return "ignored";
  if (kind === "transitioner")
    return takeCells(player, amount, transitionerWorthIt(run, run.zombies, player.cells + amount));
  const have = ammoHeld(run, kind);
  const rounds = Math.min(weaponTable[kind].ammo, Math.max(0, have) + amount);
  if (rounds <= have) return "ignored"; // the rifle's endless rounds too
  stockRack(run, kind, rounds);
  if (player.weapon === kind) {
    player.ammo = rounds;
    return "refilled";
  }
  if (player.weapon === "transitioner") {
    if (player.previousWeapon === kind) player.previousAmmo = rounds;
    return "stowed";
  }
  if (player.vehicle || !wantsInHand(player, kind)) return "stowed";
  holdWeapon(run, kind, rounds);
  return "equipped";
}

/** New plasma is a new core, which can become a saber again. */
function stockRack(run: RunState, kind: WeaponKind, rounds: number): void {
  syncWeaponRack(run)[kind] = rounds;
  if (kind === "plasma") run.plasmaCoreSpent = undefined;
}
