import type { WrackfenGame } from "../../core/game";
import { clampNumber, type Point, pointAlong } from "../../core/geometry";
import { type RunState, restoreWeapon } from "../../core/run-state";
import { type EnemyKind, enemyKindTable, isVehicleKind, type VehicleKind, vehicleTable } from "../../core/tables";
import { reinforceRide } from "../allies/allies";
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

export const blessingTiers = [
  { armor: 420, rayDamage: 115, rayInterval: 0.28, pulseDamage: 420, pulseRadius: 6, pulseCooldown: 14 },
  { armor: 680, rayDamage: 205, rayInterval: 0.22, pulseDamage: 840, pulseRadius: 8, pulseCooldown: 11 },
  { armor: 960, rayDamage: 380, rayInterval: 0.17, pulseDamage: 1500, pulseRadius: 11, pulseCooldown: 8 },
] as const satisfies readonly BlessingTier[];

/** Holds for a motorcycle that has no cooldown of its own yet. */
export const blessingPulse = { pulseCooldown: 9 } as const;

const pulseCrowd = 3; // targets that are worth a pulse

const requisitionKinds: readonly VehicleKind[] = [
  "car",
  "mustang",
  "darkhorse",
  "bullitt",
  "r8",
  "chevelle",
  "corvette",
  "caddy",
];
const offerWaves = { first: 1, motorcycle: 2, heavy: 3, gap: 2 } as const; // wave indices
const neverRequisitioned = -2;

/** Times the damage of the kind that is rammed. */
interface RamWear {
  readonly perSecond: number;
  readonly collision: number;
}

const usualRamWear: RamWear = { perSecond: 0.9, collision: 0.55 };
const ownRamWear: Partial<Record<EnemyKind, RamWear>> = {
  boss: { perSecond: 2, collision: 1.6 },
  brute: { ...usualRamWear, collision: 1.1 },
  cycler: { ...usualRamWear, collision: 1.1 },
};
const ramLimits = { longestStep: 0.05, slowest: 0.7, fastest: 1.5 } as const; // s, shares of the ride's speed
const wallCrash = { minSpeed: 5, freeSpeed: 3, wearPerSpeed: 2.4, maxWear: 55 } as const; // speeds in m/s
const dropZone = { rings: [0, 3, 6, 9, 12, 15, 18], bearings: 12, clearance: 2.9 } as const; // m
const ownClearance: Partial<Record<VehicleKind, number>> = { motorcycle: 1.6, tank: 3.5 };
const dismount = { grace: 2.5, ringRadius: 3, ringSeconds: 0.5 } as const;

type ExitReason = "exit" | "empty" | "destroyed" | "divine";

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
  const { perSecond } = ownRamWear[kind] ?? usualRamWear;
  return enemyKindTable[kind].damage * perSecond * clampNumber(dt, 0, ramLimits.longestStep);
}

/** The wear of running into an enemy. */
export function collisionDamage(kind: EnemyKind, speedRatio: number): number {
  const { collision } = ownRamWear[kind] ?? usualRamWear;
  return enemyKindTable[kind].damage * collision * clampNumber(speedRatio, ramLimits.slowest, ramLimits.fastest);
}

/** The rides on offer on the upgrade screen. */
export function offeredVehicles({
  phase,
  player,
  wave,
  lastVehicleWave = neverRequisitioned,
}: RunState): VehicleKind[] {
  if (phase !== "upgrade" || player.vehicle) return [];
  if (wave < offerWaves.first || wave - lastVehicleWave < offerWaves.gap) return [];
  const kinds = [...requisitionKinds];
  if (wave >= offerWaves.motorcycle) kinds.unshift("motorcycle");
  if (wave >= offerWaves.heavy) kinds.push("tank", "mech");
  return kinds;
}

/** A ride with full armour and power. */
export function createVehicle(kind: VehicleKind, district: number): PlayerVehicle {
  return { kind, armor: vehicleArmor(kind, district), time: vehicleTable[kind].duration };
}

/** Out of armour or out of power. */
export function isSpent({ armor, time }: PlayerVehicle): boolean {
  return armor <= 0 || time <= 0;
}

export function hasRescueLeft({ kind, divineUsed }: PlayerVehicle): boolean {
  return kind === "motorcycle" && !divineUsed;
}

function removeParkedVehicles(run: RunState): void {
  run.pickups = run.pickups.filter(({ kind }) => !isVehicleKind(kind));
}

/** Seats the hero; false for a kind that is not on offer. */
function grantVehicle(run: RunState, kind: VehicleKind): boolean {
  if (!offeredVehicles(run).includes(kind)) return false;
  run.player.vehicle = {
    ...createVehicle(kind, run.district),
    blessingCooldown: blessingTier(run.district).pulseCooldown,
  };
  run.lastVehicleWave = run.wave;
  reinforceRide(run);
  removeParkedVehicles(run);
  return true;
}

/** Runs the cleansing pulse's cooldown; targets are counted only once it is over. */
export function pulseReady(
  vehicle: PlayerVehicle,
  dt: number,
  countTargets: () => number,
  cooldown: number = blessingPulse.pulseCooldown,
): boolean {
  if (vehicle.kind !== "motorcycle" || isSpent(vehicle)) return false;
  vehicle.blessingCooldown = Math.max(0, (vehicle.blessingCooldown ?? cooldown) - Math.max(0, dt));
  if (vehicle.blessingCooldown > 0 || countTargets() < pulseCrowd) return false;
  vehicle.blessingCooldown = cooldown;
  return true;
}

/** Brings the ride of a loaded run within today's limits. */
export function normalizeVehicle(run: RunState): void {
  const { vehicle } = run.player;
  if (vehicle?.kind === "motorcycle") vehicle.armor = Math.min(vehicle.armor, vehicleArmor(vehicle.kind, run.district));
  if (run.lastVehicleWave !== undefined) return;

  removeParkedVehicles(run);
  run.lastVehicleWave = vehicle ? Math.max(0, run.wave - 1) : neverRequisitioned;
  if (!vehicle) return;
  const { armor, duration } = vehicleTable[vehicle.kind];
  vehicle.armor = Math.min(vehicle.armor, armor);
  vehicle.time = Math.min(vehicle.time, duration);
  vehicle.blessingCooldown = blessingTier(run.district).pulseCooldown;
  if (isSpent(vehicle) && !hasRescueLeft(vehicle)) run.player.vehicle = null;
}

function findDropZone(hero: Point, isFree: (x: number, z: number) => boolean): Point | undefined {
  for (const radius of dropZone.rings) {
    for (let bearing = 0; bearing < dropZone.bearings; bearing++) {
      const spot = pointAlong(hero, (bearing / dropZone.bearings) * Math.PI * 2, radius);
      if (isFree(spot.x, spot.z)) return spot;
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
