import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import { type Point, type RunState, restoreWeapon } from "../core/run-state";
import { type EnemyKind, type VehicleKind, vehicleTable } from "../core/tables";
import { divineRescueConfig } from "./divine-rescue";
import type { HolyChainState } from "./holy-chain";

/** The hero's ride; it ends when armour or power runs out. */
export interface PlayerVehicle {
  kind: VehicleKind;
  armor: number;
  time: number; // seconds of power
  blessingCooldown?: number; // seconds to the next cleansing pulse
  reinforced?: true;
  divineUsed?: boolean;
  chain?: HolyChainState;
}

export interface BlessingTier {
  readonly armor: number;
  readonly rayDamage: number;
  readonly rayInterval: number; // s
  readonly pulseDamage: number;
  readonly pulseRadius: number; // m
  readonly pulseCooldown: number; // s
}

export interface RideBlessing extends BlessingTier {
  readonly tier: number; // 1 to 3
  readonly rescueRadius: number; // m
}

export const blessingTiers = [
  { armor: 420, rayDamage: 115, rayInterval: 0.28, pulseDamage: 420, pulseRadius: 6, pulseCooldown: 14 },
  { armor: 680, rayDamage: 205, rayInterval: 0.22, pulseDamage: 840, pulseRadius: 8, pulseCooldown: 11 },
  { armor: 960, rayDamage: 380, rayInterval: 0.17, pulseDamage: 1500, pulseRadius: 11, pulseCooldown: 8 },
] as const satisfies readonly BlessingTier[];

/** Holds for a motorcycle that has no cooldown of its own yet. */
export const blessingPulse = { pulseCooldown: 9 } as const;

const rescueReach = { base: 24, perTier: 4, inDanger: 2 } as const; // m
const wallCrash = { minSpeed: 5, freeSpeed: 3, wearPerSpeed: 2.4, maxWear: 55 } as const; // speeds in m/s
const dropZone = { rings: [0, 3, 6, 9, 12, 15, 18], bearings: 12, clearance: 2.9 } as const; // m
const ownClearance: Partial<Record<VehicleKind, number>> = { motorcycle: 1.6, tank: 3.5 };
const dismount = { grace: 2.5, ringRadius: 3, ringSeconds: 0.5 } as const;

export type ExitReason = "exit" | "empty" | "destroyed" | "divine";

const exits: Record<ExitReason, { color: number; explodes: boolean; toast?: string; priority?: number }> = {
  exit: { color: 0x8ef3d3, explodes: false, toast: "RIDE RELEASED / BACK ON FOOT", priority: 0 },
  empty: { color: 0x8ef3d3, explodes: false, toast: "POWER DEPLETED / BACK ON FOOT", priority: 1 },
  destroyed: { color: 0xffaa73, explodes: true, toast: "VEHICLE DESTROYED / EMERGENCY EJECT", priority: 1 },
  divine: { color: 0xfff0b0, explodes: true },
};

export function blessingTier(district: number): BlessingTier {
  if (district >= 2) return blessingTiers[2];
  return district >= 1 ? blessingTiers[1] : blessingTiers[0];
}

export function rideBlessing(run: RunState): RideBlessing {
  const index = Math.min(run.district, blessingTiers.length - 1);
  const inDanger = run.player.hp <= run.upgrades.maxHp * divineRescueConfig.dangerHealth;
  const rescueRadius = rescueReach.base + rescueReach.perTier * index + (inDanger ? rescueReach.inDanger : 0);
  return { ...blessingTier(run.district), tier: index + 1, rescueRadius };
}

/** The full armour of a ride. */
export function vehicleArmor(kind: VehicleKind, district = 0): number {
  return kind === "motorcycle" ? blessingTier(district).armor : vehicleTable[kind].armor;
}

export function wallCrashDamage(speed: number): number {
  if (speed < wallCrash.minSpeed) return 0;
  return Math.min(wallCrash.maxWear, wallCrash.wearPerSpeed * (speed - wallCrash.freeSpeed));
}

/** The wear of one step of pushing against an enemy. */
export function contactDamage(kind: EnemyKind, dt: number): number {
  return notBuilt("contactDamage", 0);
}

/** The wear of running into an enemy. */
export function collisionDamage(kind: EnemyKind, speedRatio: number): number {
  return notBuilt("collisionDamage", 0);
}

/** The rides on offer on the upgrade screen. */
export function offeredVehicles(run: RunState): VehicleKind[] {
  return notBuilt("offeredVehicles", []);
}

export function grantVehicle(run: RunState, kind: VehicleKind): boolean {
  return notBuilt("grantVehicle", false);
}

/** Runs the cleansing pulse's cooldown; targets are counted only once it is over. */
export function pulseReady(
  vehicle: PlayerVehicle,
  dt: number,
  countTargets: () => number,
  cooldown: number = blessingPulse.pulseCooldown,
): boolean {
  return notBuilt("pulseReady", false);
}

/** Brings the ride of a loaded run within today's limits. */
export function normalizeVehicle(run: RunState): void {
  notBuilt("normalizeVehicle");
}

function findDropZone(hero: Point, isFree: (x: number, z: number) => boolean): Point | undefined {
  for (const radius of dropZone.rings) {
    for (let bearing = 0; bearing < dropZone.bearings; bearing++) {
      const angle = (bearing / dropZone.bearings) * Math.PI * 2;
      const x = hero.x + Math.sin(angle) * radius;
      const z = hero.z + Math.cos(angle) * radius;
      if (isFree(x, z)) return { x, z };
    }
  }
}

/** Puts the hero into an offered ride, on the nearest spot with room for it. */
export function requisition(this: WrackfenGame, kind: VehicleKind): boolean {
  const run = this.state;
  if (!offeredVehicles(run).includes(kind)) return false;
  const clearance = ownClearance[kind] ?? dropZone.clearance;
  const spot = findDropZone(run.player, (x, z) => this.isFree(x, z, clearance));
  if (!spot) {
    this.ui.toast("NO CLEAR DROP ZONE");
    return false;
  }
  if (!grantVehicle(run, kind)) return false;
  run.player.x = spot.x;
  run.player.z = spot.z;
  this.playerBody.setPosition({ x: spot.x, y: spot.z });
  if (run.player.weapon === "transitioner") restoreWeapon(run.player);
  this.updatePlayerFixture();
  return true;
}

export function exitVehicle(this: WrackfenGame, reason: ExitReason = "exit"): void {
  const hero = this.state.player;
  const exit = exits[reason];
  hero.vehicle = null;
  this.shotTimer = 0;
  this.playerInvulnerable = dismount.grace;
  this.updatePlayerFixture();
  this.audio.stopEngine();
  this.graphics.ring(hero.x, hero.z, dismount.ringRadius, exit.color, dismount.ringSeconds);
  if (exit.explodes) {
    this.graphics.impact(hero.x, hero.z);
    this.audio.explosion();
  }
  this.ramContacts.clear();
  if (exit.toast) this.ui.toast(exit.toast, exit.priority);
}
