import type { WrackfenGame } from "../../core/game";
import { distanceAhead, distanceAside, type Point, planarDistance } from "../../core/geometry";
import type { Pickup, PlayerState, RunState } from "../../core/run-state";
import {
  isGarageVehicle,
  isVehicleKind,
  isWeaponKind,
  pickupDisplay,
  type SupplyKind,
  vehicleFootprint,
  type WeaponKind,
  weaponTable,
} from "../../core/tables";
import { hostilesNear } from "../enemies/crowds";
import { grantWeapon, heldWeapon, syncWeaponRack, type WeaponGrant } from "../weapons/loadout";
import { keepFind, syncReserveAmmo } from "../weapons/reserve";
import { pruneSupplies } from "./pickups";
import { mgCrateConfig } from "./supply-needs";

const collectConfig = {
  pruneEvery: 1, // s
  wallSlack: 0.1, // m
  rideRadius: 1.15, // m, of the rides without a footprint
  retainedLimit: 64,
  airCallReach: 24, // m to a hostile
  ringRadius: 2, // m
  ringLife: 0.3, // s
} as const;

const boardingReach = { simple: 3.4, kept: 4, advanced: 3.6 } as const; // m

const supplyEffects: Record<SupplyKind, (run: RunState) => void> = {
  health({ player, upgrades }) {
    player.hp = Math.min(upgrades.maxHp, player.hp + 40);
  },
  shield({ player, upgrades }) {
    player.shield = Math.min(upgrades.shieldMax, player.shield + 60);
  },
  grenade({ player }) {
    player.grenade += 3;
  },
  bomb({ player }) {
    player.bombs += 2;
  },
  helicopter({ player }) {
    player.helicopters += 1;
  },
  plane({ player }) {
    player.planes += 1;
  },
};

/** Metres from the hero, or from the edge of what he rides. */
function reachDistance(hero: PlayerState, point: Point): number {
  const ride = hero.vehicle?.kind;
  if (!isGarageVehicle(ride)) return Math.max(0, planarDistance(hero, point) - (ride ? collectConfig.rideRadius : 0));
  const { halfWidth, halfLength } = vehicleFootprint(ride);
  const aside = distanceAside(hero, hero.angle, point) - halfWidth;
  const ahead = Math.abs(distanceAhead(hero, hero.angle, point)) - halfLength;
  return Math.hypot(Math.max(0, aside), Math.max(0, ahead));
}

/** The vehicle on offer is kept a little farther than it is found, so that its button doesn't flicker. */
function nearestVehiclePickup(hero: Point, pickups: readonly Pickup[], current: Pickup | null): Pickup | null {
  let nearest: Pickup | null = null;
  for (const pickup of pickups) {
    if (!isVehicleKind(pickup.kind)) continue;
    const distance = planarDistance(hero, pickup);
    if (pickup.id === current?.id && distance <= boardingReach.kept) return pickup;
    if (distance > boardingReach.simple) continue;
    if (!nearest || (distance - planarDistance(hero, nearest) || pickup.id - nearest.id) < 0) nearest = pickup;
  }
  return nearest;
}

function vehicleOnOffer(game: WrackfenGame): Pickup | null {
  const { player, pickups, divinePending } = game.state;
  // A run can't be saved with a ride and a rescue at once.
  if (player.vehicle || divinePending) return null;
  if (game.simple) return nearestVehiclePickup(player, pickups, game.nearbyVehicle);
  return (
    pickups.findLast((at) => isVehicleKind(at.kind) && planarDistance(player, at) < boardingReach.advanced) ?? null
  );
}

function isWithinGrasp(game: WrackfenGame, pickup: Pickup): boolean {
  const { player, upgrades } = game.state;
  if (reachDistance(player, pickup) > upgrades.magnet) return false;
  const open = game.wallDistance(player.x, player.z, pickup.x, pickup.z);
  return open >= planarDistance(player, pickup) - collectConfig.wallSlack;
}

/** Answers the toast, or nothing when the item is of no use and stays. */
function takeSupply(run: RunState, kind: SupplyKind): string | undefined {
  if (kind === "health" && run.player.hp >= run.upgrades.maxHp) return;
  if (kind === "shield" && run.player.shield >= run.upgrades.shieldMax) return;
  supplyEffects[kind](run);
  return `${pickupDisplay(kind).label} ACQUIRED`;
}

/** A blade or a flamethrower that didn't go into the hands replaces or refills the reserve weapon. */
function keepAsReserve(game: WrackfenGame, kind: WeaponKind): boolean {
  const { melee, ammo } = weaponTable[kind];
  if (!melee && kind !== "flamethrower") return false;
  if (heldWeapon(game.state.player) === kind) return false; // the hero carries one of each
  if (game.secondaryWeapon === kind && game.secondaryAmmo >= ammo) return false;
  const rack = syncWeaponRack(game.state);
  if (melee) rack[kind] = ammo; // a worn-out one would stay at 0
  game.secondaryWeapon = kind;
  game.secondaryAmmo = rack[kind] || ammo;
  return true;
}

function explainRetained(game: WrackfenGame, pickup: Pickup): void {
  const { weapon } = game.state.player;
  if (pickup.kind === weapon || game.retainedPickups.has(pickup.id)) return;
  if (game.retainedPickups.size >= collectConfig.retainedLimit) game.retainedPickups.clear();
  game.retainedPickups.add(pickup.id);
  game.ui.toast(`${weaponTable[weapon].name.toUpperCase()} RETAINED`);
}

function readyNewWeapon(game: WrackfenGame, kind: WeaponKind): void {
  game.shotTimer = 0;
  game.rotationTime = 0;
  game.flameIdle = 0;
  if (kind !== "transitioner") return;
  game.lastStage = 0;
  game.audio.shift(0);
  game.speak("five-speed");
}

function weaponToast(pickup: Pickup, grant: WeaponGrant, reserved: boolean): string {
  const { label } = pickupDisplay(pickup.kind);
  if (pickup.ammoSupply) return `RECOVERY AMMO / UP TO ${mgCrateConfig.rounds} MG ROUNDS`;
  if (pickup.supplyAmmo && pickup.kind === "transitioner") return "+1 DE-TRANSITIONER CELL";
  if (pickup.supplyAmmo) return `${label} / +${pickup.supplyAmmo} AMMO / ${grant.toUpperCase()}`;
  if (reserved) return `${label} / RESERVE IN ARSENAL`;
  return grant === "stowed" ? `${label} / STORED IN LOADOUT` : `${label} ACQUIRED`;
}

/** Answers the toast, or nothing when the weapon stays. */
function takeWeapon(game: WrackfenGame, pickup: Pickup, kind: WeaponKind): string | undefined {
  if (game.graphics.finisherProtection(game.state)) return;
  syncReserveAmmo(game);
  const held = heldWeapon(game.state.player);
  const grant = grantWeapon(game.state, kind, pickup.ammoSupply ? mgCrateConfig.rounds : pickup.supplyAmmo);
  const reserved = (grant === "ignored" || grant === "stowed") && keepAsReserve(game, kind);
  keepFind(game, held);
  if (reserved) return weaponToast(pickup, "stowed", true);
  if (grant === "ignored") {
    explainRetained(game, pickup);
    return;
  }
  if (grant === "equipped") readyNewWeapon(game, kind);
  return weaponToast(pickup, grant, false);
}

function wantsAirCallAtOnce(game: WrackfenGame): boolean {
  if (!game.simple || game.practice || game.heliTime > 0 || game.planeTime > 0) return false;
  return hostilesNear(game.state.player, game.state.zombies, collectConfig.airCallReach).length > 0;
}

function collect(game: WrackfenGame, pickup: Pickup): void {
  const run = game.state;
  const { kind } = pickup;
  if (isVehicleKind(kind) || !isWithinGrasp(game, pickup)) return;
  const toast = isWeaponKind(kind) ? takeWeapon(game, pickup, kind) : takeSupply(run, kind);
  if (!toast) return;
  run.pickups = run.pickups.filter((other) => other !== pickup);
  const color = Number.parseInt(pickupDisplay(kind).color.slice(1), 16);
  game.audio.pickup();
  game.graphics.ring(pickup.x, pickup.z, collectConfig.ringRadius, color, collectConfig.ringLife);
  game.ui.toast(toast);
  if (pickup.ammoSupply || pickup.supplyAmmo) game.saveCheckpoint();
  if ((kind === "helicopter" || kind === "plane") && wantsAirCallAtOnce(game)) game.action(kind);
}

export function collectPickups(this: WrackfenGame, dt: number): void {
  const run = this.state;
  this.supplyCleanupTimer -= dt;
  if (!this.practice && this.supplyCleanupTimer <= 0) {
    this.supplyCleanupTimer = collectConfig.pruneEvery;
    run.pickups = pruneSupplies(run.pickups, run.player);
  }
  this.nearbyVehicle = vehicleOnOffer(this);
  // Collecting replaces the run's list, so this one stays whole while it is walked.
  for (const pickup of run.pickups) {
    pickup.age += dt;
    collect(this, pickup);
  }
}
