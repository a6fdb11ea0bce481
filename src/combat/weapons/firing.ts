import type { WrackfenGame } from "../../core/game";
import { clampNumber, offHeading, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { random } from "../../core/random";
import { enemyKindTable, type WeaponKind, weaponTable } from "../../core/tables";
import { type Enemy, isFlankKind } from "../enemies/enemy";
import { igniteGround } from "../hazards/ground-fire";
import { fireVehicleGun } from "../vehicles/vehicle-guns";
import { awaitNextShot } from "./cadence";
import { kitFireInterval, plainRocket, rocketBlast } from "./kits";
import { pelletTurns, syncWeaponRack } from "./loadout";
import { fireVolley, isInReach, type Volley } from "./shot-ray";
import { fireGear } from "./transitioner";

export const plasmaBoltWidth = 0.32; // m

const bulletSpread = 0.014; // rad to either side
const muzzleColors = { usual: 0xffd58b, transitioner: 0x92ffe0 } as const;

function gunVolley(kind: WeaponKind, shape: Pick<Volley, "width" | "color" | "pierce" | "turns">): Volley {
  const { damage, range } = weaponTable[kind];
  return { damage, range, ...shape };
}

const gunVolleys = {
  rifle: gunVolley("rifle", { width: 0.2, color: 0xffe3a6 }),
  machinegun: gunVolley("machinegun", { width: 0.2, color: 0xffd45a }),
  shotgun: gunVolley("shotgun", { width: 0.22, color: 0xfac66c, turns: pelletTurns }),
  plasma: gunVolley("plasma", { width: plasmaBoltWidth, color: 0x6edafa, pierce: true }),
} as const;

const rocketConfig = { leastDistance: 1.2, speed: 34, leastFlight: 0.08, blastLimit: 96 } as const; // m, m/s, s

const flameConfig = { halfAngle: 0.52, wallGap: 0.5 } as const; // rad; m between burning ground and a wall
/** Each jet's turn from the heading, and the distances at which it sets the ground alight. */
const flameJets = [
  { turn: -0.42, embers: [5.5, 8] },
  { turn: -0.21, embers: [5.5, 8] },
  { turn: 0, embers: [3, 5.5, 8] },
  { turn: 0.21, embers: [5.5, 8] },
  { turn: 0.42, embers: [5.5, 8] },
] as const;

const swingConfig = { halfAngle: 1.3, reachPerSize: 0.3, stagger: 0.32 } as const; // rad, m, s
const swingRing = { ahead: 1.3, share: 0.65, life: 0.16 } as const; // m, of the weapon's range, s

const patterns: Readonly<Record<Exclude<WeaponKind, "transitioner">, (game: WrackfenGame) => void>> = {
  rifle: (game) => fireBullet(game, "rifle"),
  machinegun: (game) => fireBullet(game, "machinegun"),
  shotgun(game) {
    fireVolley(game, gunVolleys.shotgun, game.state.player.angle);
    game.audio.shot(true);
  },
  plasma(game) {
    fireVolley(game, gunVolleys.plasma, game.state.player.angle);
    game.audio.weaponShot("plasma");
  },
  rocket: launchRocket,
  flamethrower: sprayFlame,
  axe: swing,
  sword: swing,
  mace: swing,
  chainsaw: swing,
  saber: swing,
};

/** One shot of the ride's gun or of the weapon in hand. */
export function fire(this: WrackfenGame): void {
  const run = this.state;
  if (this.graphics.finisherProtection(run)) return;
  this.restoreDepletedWeapon();
  this.shotDrums.clear();
  if (run.player.vehicle) fireVehicleGun(this, run.player.vehicle.kind);
  else fireHandWeapon(this);
}

function fireHandWeapon(game: WrackfenGame): void {
  const run = game.state;
  const { player } = run;
  const { weapon } = player;
  game.graphics.weaponAttack(weapon);
  if (weapon === "transitioner") {
    game.graphics.muzzle(muzzleColors.transitioner, player.angle, false);
    fireGear(game);
    return;
  }
  const { melee, interval } = weaponTable[weapon];
  if (!melee && weapon !== "flamethrower") game.graphics.muzzle(muzzleColors.usual, player.angle, true);
  awaitNextShot(game, interval * (game.practice ? 1 : kitFireInterval(run)));
  patterns[weapon](game);
  if (player.ammo <= 0) return;
  player.ammo--;
  syncWeaponRack(run);
  game.restoreDepletedWeapon();
}

/** How far a shot from the hero gets before a wall, at most `reach`. */
function openWay(game: WrackfenGame, heading: number, reach: number): number {
  const { player } = game.state;
  const end = pointAlong(player, heading, reach);
  return game.wallDistance(player.x, player.z, end.x, end.z);
}

function fireBullet(game: WrackfenGame, gun: "rifle" | "machinegun"): void {
  fireVolley(game, gunVolleys[gun], game.state.player.angle + (2 * random() - 1) * bulletSpread, gun);
  game.audio.weaponShot(gun);
}

/** The damage upgrade is applied when it bursts. */
function launchRocket(game: WrackfenGame): void {
  game.audio.weaponShot("rocket");
  if (game.blasts.length >= rocketConfig.blastLimit) return;
  const { player } = game.state;
  const { damage, range } = weaponTable.rocket;
  const aimed = clampNumber(planarDistance(player, game.aimPoint), rocketConfig.leastDistance, range);
  const distance = openWay(game, player.angle, aimed);
  const flight = Math.max(rocketConfig.leastFlight, distance / rocketConfig.speed);
  const warhead = game.practice ? plainRocket : rocketBlast(game.state);
  game.blasts.push({
    ...pointAlong(player, player.angle, distance),
    ...warhead,
    kind: "rocket",
    damage: damage * warhead.damage,
    time: flight,
    duration: flight,
    fromX: player.x,
    fromZ: player.z,
  });
}

function isInFlame({ state: { player } }: WrackfenGame, target: Point): boolean {
  return (
    planarDistance(player, target) < weaponTable.flamethrower.range &&
    offHeading(player, target) < flameConfig.halfAngle
  );
}

function sprayFlame(game: WrackfenGame): void {
  const { player, zombies, upgrades, fuelDrums = [] } = game.state;
  const damage = weaponTable.flamethrower.damage * upgrades.damage;
  const catchesFire = (prop: Point) => !game.practice && isInFlame(game, prop) && game.fuelSight(player, prop);
  for (const drum of fuelDrums) if (drum.phase !== "spent" && catchesFire(drum)) game.damageDrum(drum, damage);
  for (const enemy of zombies.filter((enemy) => isInFlame(game, enemy) && isInReach(game, enemy))) {
    game.damageWithWeapon(enemy, damage);
  }
  for (const { turn, embers } of flameJets) sprayJet(game, player.angle + turn, embers);
  for (const site of game.hazardSites) if (catchesFire(site)) game.damageStreetHazard(site, damage);
  game.audio.flameJet();
}

function sprayJet(game: WrackfenGame, heading: number, embers: readonly number[]): void {
  const run = game.state;
  const length = openWay(game, heading, weaponTable.flamethrower.range);
  game.graphics.flame(run.player.x, run.player.z, heading, length);
  if (game.practice) return;
  for (const distance of embers) {
    if (distance > length - flameConfig.wallGap) return;
    igniteGround(run, pointAlong(run.player, heading, distance), "flame", (from, to) => game.fuelSight(from, to));
  }
}

function isInSwing(game: WrackfenGame, enemy: Enemy): boolean {
  const { player } = game.state;
  const reach = weaponTable[player.weapon].range + swingConfig.reachPerSize * enemyKindTable[enemy.kind].size;
  return (
    planarDistance(player, enemy) < reach && offHeading(player, enemy) < swingConfig.halfAngle && isInReach(game, enemy)
  );
}

function swing(game: WrackfenGame): void {
  const { player, zombies, upgrades } = game.state;
  const { damage, range, color } = weaponTable[player.weapon];
  for (const enemy of zombies.filter((enemy) => isInSwing(game, enemy))) {
    game.damageWithWeapon(enemy, damage * upgrades.damage, { knockback: true });
    if (isFlankKind(enemy)) enemy.stagger = swingConfig.stagger;
  }
  const { x, z } = pointAlong(player, player.angle, swingRing.ahead);
  game.graphics.ring(x, z, range * swingRing.share, Number.parseInt(color.slice(1), 16), swingRing.life);
  if (player.weapon === "saber") game.audio.energyBlade();
  else game.audio.shot(player.weapon === "mace");
}
