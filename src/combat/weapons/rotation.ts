import type { WrackfenGame } from "../../core/game";
import { equipWeapon, type RunState } from "../../core/run-state";
import { hostilesInSight } from "../../core/street/physics";
import { rowsOf, type WeaponKind, weaponTable } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";
import { kitForWeapon } from "./kits";
import {
  ammoHeld,
  heldWeapon,
  holdWeapon,
  isBossFight,
  spendPlasmaCore,
  syncWeaponRack,
  threatsWithin,
  transitionerWorthIt,
  weaponRanks,
} from "./loadout";
import { keepFind, meleeFinds } from "./reserve";
import { breakOffCharge } from "./transitioner";

const weaponOrder = rowsOf(weaponRanks)
  .map(([kind]) => kind)
  .filter((kind) => !meleeFinds.includes(kind));

/** Left in the rack while a heavier weapon has rounds. */
const lightWeapons: readonly WeaponKind[] = ["rifle", "shotgun", "saber"];
const bossWeapons: readonly WeaponKind[] = ["plasma", "rocket"];

export const rotationConfig = {
  manualHold: 12, // s for which a chosen weapon stays in hand
  drawTime: 0.1, // s
  threatReach: 30, // m
  flameReach: 8.5, // m
  flameIdle: 1.5, // s
} as const;

/** Seconds of firing before the next weapon's turn. */
const turnLength = { wrongForBoss: 1.5, flamethrower: 6, usual: 9 } as const;

function isCandidate(run: RunState, kind: WeaponKind, automatic: boolean, threats: readonly Enemy[]): boolean {
  if (kind === "rifle") return true;
  if (kind === "transitioner") {
    const { cells, transitionCooldown, weapon } = run.player;
    const ready = cells > 0 && (transitionCooldown <= 0 || weapon === kind);
    return ready && (!automatic || transitionerWorthIt(run, threats));
  }
  if (ammoHeld(run, kind) <= 0) return false;
  if (automatic && kind === "flamethrower") return threatsWithin(run, threats, rotationConfig.flameReach).length > 0;
  return !automatic || kind !== "saber";
}

function reachesBoss(run: RunState, kind: WeaponKind, threats: readonly Enemy[]): boolean {
  return (
    bossWeapons.includes(kind) &&
    threatsWithin(run, threats, weaponTable[kind].range).some((enemy) => enemy.kind === "boss")
  );
}

/** The weapons that take turns, in order. */
export function rotationWeapons(run: RunState, automatic = false, threats: readonly Enemy[] = []): WeaponKind[] {
  const candidates = weaponOrder.filter((kind) => isCandidate(run, kind, automatic, threats));
  if (automatic && isBossFight(run)) {
    const againstBoss = candidates.filter((kind) => reachesBoss(run, kind, threats));
    if (againstBoss.length > 0)
      return candidates.filter((kind) => againstBoss.includes(kind) || kind === "transitioner");
  }
  if (candidates.every((kind) => lightWeapons.includes(kind) || kind === "transitioner")) return candidates;
  const keepsRifle = !automatic && kitForWeapon(run, "rifle") !== undefined;
  return candidates.filter((kind) => (kind === "rifle" ? keepsRifle : kind !== "shotgun"));
}

/** The weapon that cycling would take in hand, if there is one. */
export function nextWeapon(
  run: RunState,
  automatic = false,
  threats: readonly Enemy[] = [],
  from: WeaponKind = run.player.weapon,
): WeaponKind | undefined {
  const { player } = run;
  if (player.vehicle || run.phase !== "playing") return;
  const others = rotationWeapons(run, automatic, threats).filter((kind) => kind !== player.weapon);
  return others.find((kind) => weaponOrder.indexOf(kind) > weaponOrder.indexOf(from)) ?? others.at(0);
}

/** The kind now in hand, or nothing when it did not change. */
export function cycleWeapon(
  run: RunState,
  automatic = false,
  threats: readonly Enemy[] = [],
  from?: WeaponKind,
): WeaponKind | undefined {
  const { player } = run;
  syncWeaponRack(run);
  const next = nextWeapon(run, automatic, threats, from);
  if (!next) return;
  if (next === "transitioner") return equipWeapon(player, next) ? next : undefined;
  holdWeapon(run, next, next === "rifle" ? weaponTable.rifle.ammo : ammoHeld(run, next));
  return next;
}

/** True when the weapon changed. */
export function cycleLoadout(this: WrackfenGame, automatic: boolean, from?: WeaponKind, quiet = false): boolean {
  if (this.practice || this.divineControlsLocked) return false;
  const threats = automatic ? hostilesInSight(this, rotationConfig.threatReach) : [];
  breakOffCharge(this);
  const held = heldWeapon(this.state.player);
  const next = cycleWeapon(this.state, automatic, threats, from);
  if (!next) return false;
  keepFind(this, held);
  this.rotationTime = this.flameIdle = this.lastStage = 0;
  this.shotTimer = Math.max(this.shotTimer, rotationConfig.drawTime);
  if (!automatic) this.manualWeaponUntil = this.state.time + rotationConfig.manualHold;
  if (!quiet) this.ui.toast(`${automatic ? "AUTO ROTATION" : "EQUIPPED"} / ${weaponTable[next].short}`);
  return true;
}

function turnLimit(run: RunState): number {
  const { weapon } = run.player;
  if (isBossFight(run) && !bossWeapons.includes(weapon)) return turnLength.wrongForBoss;
  return weapon === "flamethrower" ? turnLength.flamethrower : turnLength.usual;
}

/** With simple controls each weapon has its turn. */
export function rotateLoadout(this: WrackfenGame, dt: number, firing: boolean): void {
  const run = this.state;
  const { vehicle, weapon } = run.player;
  if (!this.simple || this.practice || !this.settings.autoRotateWeapons || vehicle || weapon === "transitioner") return;
  if (run.time < this.manualWeaponUntil || this.graphics.finisherProtection(run)) return;
  if (firing) this.rotationTime += dt;
  this.flameIdle = weapon === "flamethrower" && !firing ? this.flameIdle + dt : 0;
  if (this.rotationTime < turnLimit(run) && this.flameIdle <= rotationConfig.flameIdle) return;
  if (!this.cycleLoadout(true)) this.rotationTime = this.flameIdle = 0;
}

/** The hero never stands on foot with an empty weapon. */
export function restoreDepletedWeapon(this: WrackfenGame): void {
  const run = this.state;
  const { player } = run;
  if (player.vehicle || player.ammo !== 0 || player.weapon === "transitioner") return;
  if (this.graphics.finisherProtection(run)) return;
  if (spendPlasmaCore(run)) {
    this.rotationTime = 0;
    this.manualWeaponUntil = run.time + rotationConfig.manualHold;
    this.audio.energyBlade(true);
    this.speak("vobb-blade");
    this.ui.toast(`PLASMA DEPLETED / VOBB LIGHT SABER / ${player.ammo} STRIKES`);
    return;
  }
  if (!this.cycleLoadout(true)) holdWeapon(run, "rifle", weaponTable.rifle.ammo);
  this.ui.toast(`AMMO DEPLETED / ${weaponTable[player.weapon].short} EQUIPPED`);
}
