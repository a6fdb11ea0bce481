import { airStrikeAim, airSupportConfig, bombLine } from "../../combat/support/air-support";
import { explosives } from "../../combat/support/blasts";
import { decoyConfig, throwDecoy } from "../../combat/support/decoy";
import { createVehicle } from "../../combat/vehicles/vehicles";
import { heldWeapon, syncWeaponRack } from "../../combat/weapons/loadout";
import { keepFind } from "../../combat/weapons/reserve";
import { nextWeapon, rotationConfig } from "../../combat/weapons/rotation";
import { breakOffCharge } from "../../combat/weapons/transitioner";
import { speakInTime } from "../../radio/speak";
import type { WrackfenGame } from "../game";
import { bearingTo, type Point, planarDistance, pointAlong } from "../geometry";
import { equipWeapon, type RunState, restoreWeapon } from "../run-state";
import { isVehicleKind, pickupDisplay, vehicleTable, type WeaponKind, weaponTable } from "../tables";
import type { FieldAction } from "./actions";
import { type Command, isHeroHeld, when } from "./command";
import { contextAction, nearbyVehicleLabel } from "./context-action";
import { isSecondPress, rememberTurn } from "./second-press";

const fieldConfig = {
  mountShelter: 2, // s
  airCooldown: 12, // s
  shortestLure: 3, // m
  lureWallGap: 1, // m
  lureStep: 0.4, // m
} as const;

const dodgeConfig = { push: 0.1, duration: 0.22, shelter: 0.34, cooldown: 2.5 } as const; // share of a full push, s
const dodgeRing = { radius: 2, color: 0xcfe7c9, life: 0.2 } as const;

const airStock = { helicopter: "helicopters", plane: "planes" } as const;
type AirCall = keyof typeof airStock;

/** The farthest spot before the hero to which the infected can walk. */
function lureSpot(game: WrackfenGame): Point | undefined {
  const hero = game.state.player;
  const { shortestLure, lureWallGap, lureStep } = fieldConfig;
  const furthest = pointAlong(hero, hero.angle, decoyConfig.throwRange);
  const wall = game.wallDistance(hero.x, hero.z, furthest.x, furthest.z);
  let distance = Math.min(decoyConfig.throwRange, wall - lureWallGap);
  for (; distance >= shortestLure; distance -= lureStep) {
    const spot = pointAlong(hero, hero.angle, distance);
    if (game.supplyAccess.contains(spot.x, spot.z)) return spot;
  }
}

function lure(game: WrackfenGame): void {
  const { state: run, ui } = game;
  if (game.practice) return;
  const target = lureSpot(game);
  if (!target) {
    ui.toast("DECOY / NEEDS A CLEAR THROW");
  } else if (throwDecoy(run, target)) {
    game.audio.tone(630, 0.06, 0.09, "triangle", 360);
    ui.toast("NOISE DECOY / MOVE AWAY FROM THE SIGNAL");
    game.saveCheckpoint();
  } else {
    ui.toast(lureRefusal(run));
  }
}

function lureRefusal({ player, distraction }: RunState): string {
  if (player.vehicle) return "DECOY / THROW ON FOOT";
  return distraction?.remaining === 0 ? "NO DECOYS LEFT" : "DECOY ALREADY ACTIVE";
}

/** A button sends what it meant when it was pressed; a key sends nothing and takes what it means now. */
function pressContext(game: WrackfenGame, intent?: string): void {
  const meaning = contextAction(game.state, nearbyVehicleLabel(game));
  if (intent !== undefined && intent !== meaning.name) return;
  if (!meaning.disabled && meaning.action) game.action(meaning.action);
  game.ui.update(game.state, nearbyVehicleLabel(game), 0, isSecondPress(game, "context"));
}

/** At the wheel nobody would see the change, and he would get off with another weapon than he got on with. */
function onFoot(equip: Command): Command {
  return (game) => {
    if (game.state.player.vehicle) game.ui.toast("EXIT VEHICLE TO EQUIP");
    else equip(game);
  };
}

function armTransitioner(game: WrackfenGame): void {
  const hero = game.state.player;
  if (!equipWeapon(hero, "transitioner")) return;
  game.shotTimer = 0;
  game.lastStage = 0;
  game.audio.shift(0);
  game.speak("five-speed");
  game.ui.toast(`${weaponTable.transitioner.name.toUpperCase()} / ARMED`);
}

function stowTransitioner(game: WrackfenGame): void {
  const hero = game.state.player;
  breakOffCharge(game);
  if (hero.weapon === "transitioner") restoreWeapon(hero);
}

function takeRifle(game: WrackfenGame): void {
  const run = game.state;
  const held = heldWeapon(run.player);
  syncWeaponRack(run);
  breakOffCharge(game);
  equipWeapon(run.player, "rifle");
  keepFind(game, held);
  game.manualWeaponUntil = run.time + rotationConfig.manualHold;
}

/** What a swap with the reserve would put in his hands; nothing at the wheel, or when that is there already. */
export function reserveOnCall(game: WrackfenGame): WeaponKind | undefined {
  const { state: run, secondaryWeapon, secondaryAmmo } = game;
  const { weapon, vehicle } = run.player;
  if (vehicle) return;
  if (weapon === secondaryWeapon) return game.practice ? undefined : nextWeapon(run);
  const rounds = run.weaponRack?.[secondaryWeapon] ?? secondaryAmmo;
  const drawn = rounds === 0 ? "rifle" : secondaryWeapon;
  return drawn === weapon ? undefined : drawn;
}

function swapWithReserve(game: WrackfenGame): void {
  const run = game.state;
  const hero = run.player;
  if (hero.weapon === game.secondaryWeapon) {
    game.cycleLoadout(false);
    return;
  }
  stowTransitioner(game);
  const reserve = game.secondaryWeapon;
  const rounds = syncWeaponRack(run)[reserve] ?? game.secondaryAmmo;
  game.secondaryWeapon = hero.weapon;
  game.secondaryAmmo = hero.ammo;
  hero.weapon = reserve;
  hero.ammo = rounds;
  if (rounds === 0) equipWeapon(hero, "rifle");
  game.manualWeaponUntil = run.time + rotationConfig.manualHold;
  game.shotTimer = 0;
}

function dodge(game: WrackfenGame): void {
  const hero = game.state.player;
  if (hero.dodge > 0) return;
  const { direction } = game.input;
  const wish = game.graphics.movementVector(direction.x, direction.z);
  const onRoad = hero.vehicle && vehicleTable[hero.vehicle.kind].road;
  const heading = Math.hypot(wish.x, wish.z) > dodgeConfig.push && !onRoad ? Math.atan2(wish.x, wish.z) : hero.angle;
  game.dodgeVector = { x: Math.sin(heading), z: Math.cos(heading) };
  game.dodgeDuration = dodgeConfig.duration;
  game.playerInvulnerable = Math.max(game.playerInvulnerable, dodgeConfig.shelter);
  hero.dodge = dodgeConfig.cooldown;
  game.graphics.ring(hero.x, hero.z, dodgeRing.radius, dodgeRing.color, dodgeRing.life);
}

function launch(game: WrackfenGame, kind: "grenade" | "bomb", at: Point): void {
  const { fuse, radius, damage } = explosives[kind];
  game.queueBlast(at.x, at.z, fuse, radius, damage, kind, game.state.player);
}

function throwGrenade(game: WrackfenGame): void {
  const { aimPoint } = game;
  const hero = game.state.player;
  if (hero.grenade <= 0) return;
  hero.grenade--;
  const heading = hero.vehicle ? bearingTo(hero, aimPoint) : hero.angle;
  const distance = Math.min(explosives.grenade.reach, planarDistance(hero, aimPoint));
  launch(game, "grenade", pointAlong(hero, heading, distance));
}

function plantBomb(game: WrackfenGame): void {
  const hero = game.state.player;
  if (hero.bombs <= 0) return;
  hero.bombs--;
  launch(game, "bomb", hero);
  game.ui.toast("BOMB PLANTED");
}

/** Why this aircraft can't come now; nothing when it can. */
export function airRefusal({ state, heliTime, planeTime }: WrackfenGame, call: AirCall): string | undefined {
  if (heliTime > 0 || planeTime > 0) return "AIR SUPPORT ALREADY ACTIVE";
  if (state.player[airStock[call]] <= 0) return "NO AIR SUPPORT AVAILABLE";
}

function callAir(game: WrackfenGame, call: AirCall): void {
  const refusal = airRefusal(game, call);
  if (refusal) {
    game.ui.toast(refusal);
    return;
  }
  game.state.player[airStock[call]]--;
  game.supportCooldown = fieldConfig.airCooldown;
  game.audio.notify();
  if (call === "helicopter") sendGunship(game);
  else sendStrike(game);
}

function sendGunship(game: WrackfenGame): void {
  game.heliTime = airSupportConfig.gunshipDuration;
  game.heliShot = airSupportConfig.arrival;
  game.ui.toast(`GUNSHIP INBOUND / ${airSupportConfig.gunshipDuration} SECONDS`);
  speakInTime(game, "support", () => game.heliTime > 0);
}

function sendStrike(game: WrackfenGame): void {
  const { player, zombies } = game.state;
  const { radius, damage } = explosives.air;
  game.planeTime = airSupportConfig.strikeDuration;
  game.airTarget = airStrikeAim(player, game.simple ? zombies : [], game.aimPoint);
  for (const { x, z, time } of bombLine(game.airTarget)) game.queueBlast(x, z, time, radius, damage, "air");
  game.ui.toast("AIR STRIKE / TARGET CONFIRMED");
  speakInTime(game, "airstrike", () => game.blasts.some(({ kind }) => kind === "air")); // it warns of the bombs
}

function mount(game: WrackfenGame): void {
  const { state: run, nearbyVehicle: parked } = game;
  if (!parked || !isVehicleKind(parked.kind)) return;
  const { kind, x, z } = parked;
  run.player.vehicle = createVehicle(kind, run.district);
  Object.assign(run.player, { x, z, angle: 0 }); // as it was parked, or it would leap to him and turn
  game.playerBody.setPosition({ x, y: z });
  run.pickups = run.pickups.filter((pickup) => pickup.id !== parked.id);
  game.nearbyVehicle = null;
  stowTransitioner(game);
  game.playerInvulnerable = fieldConfig.mountShelter;
  game.ui.toast(`${pickupDisplay(kind).label} / ONLINE`);
  game.audio.notify();
  game.updatePlayerFixture();
  game.speakRide();
  rememberTurn(game, "ride");
}

function dismount(game: WrackfenGame): void {
  game.exitVehicle();
  rememberTurn(game, "ride");
}

function inControl(command: Command): Command {
  return when((game) => game.state.phase === "playing" && !isHeroHeld(game), command);
}

export const fieldCommands: Record<FieldAction, Command> = {
  lure: inControl(lure),
  "cycle-weapon": inControl((game) => game.cycleLoadout(false)),
  context: inControl(pressContext),
  transitioner: inControl(onFoot(armTransitioner)),
  rifle: inControl(onFoot(takeRifle)),
  secondary: inControl(onFoot(swapWithReserve)),
  dodge: inControl(dodge),
  grenade: inControl(throwGrenade),
  bomb: inControl(plantBomb),
  helicopter: inControl((game) => callAir(game, "helicopter")),
  plane: inControl((game) => callAir(game, "plane")),
  vehicle: inControl((game) => (game.state.player.vehicle ? dismount(game) : mount(game))),
  "breach-enter": (game) => game.openBreach(),
};
