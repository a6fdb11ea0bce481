import { vi } from "vitest";
import { advance, createHeadlessGame, type HeadlessOptions } from "../src/app/quiet/headless";
import type { Enemy } from "../src/combat/enemies/enemy";
import type { WrackfenGame } from "../src/core/game";
import { type Point, planarDistance } from "../src/core/geometry";
import type { Pickup } from "../src/core/run-state";
import { type EnemyKind, enemyKindTable, type PickupKind, type VehicleKind } from "../src/core/tables";
import { storedCopy } from "./storable";

const stepSeconds = 1 / 60;
const walkingPace = 3.3; // m/s, which everybody can follow
const holdingFire = { controlMode: "advanced", autoFire: false, autoRotateWeapons: false } as const;

/** A headless game in which the hero is alone and stays so, and enemies that a test adds don't steer. */
export function createEmptyStreet(options?: HeadlessOptions): WrackfenGame {
  const game = createHeadlessGame(options);
  vi.spyOn(game, "updateReinforcements").mockReturnValue();
  vi.spyOn(game, "moveEnemies").mockReturnValue();
  game.state.zombies = [];
  game.state.pickups = [];
  game.state.fuelDrums = [];
  game.buildPhysics();
  return game;
}

/** An empty street whose hero does nothing unasked, and the toasts shown in it. */
export function createStillStreet(options: HeadlessOptions = {}): { game: WrackfenGame; toasts: string[] } {
  const toasts: string[] = [];
  const ui = { toast: (text: string) => toasts.push(text) };
  const game = createEmptyStreet({ ...options, settings: { ...holdingFire, ...options.settings }, watch: { ui } });
  toasts.length = 0;
  game.playerInvulnerable = 0;
  return { game, toasts };
}

/** An empty street in which added enemies steer and strike, and the hero neither shoots nor gets help. */
export function createHordeStreet(options: HeadlessOptions = {}): WrackfenGame {
  const game = createEmptyStreet({ ...options, settings: { ...holdingFire, ...options.settings } });
  vi.mocked(game.moveEnemies).mockRestore();
  game.state.companion = undefined;
  game.playerInvulnerable = 0;
  return game;
}

/** Comes back to a stored run in a new page; nobody new joins the horde. */
export function reopen(storage: HeadlessOptions["storage"]): WrackfenGame {
  const game = createHeadlessGame({ storage, started: false });
  Object.assign(game.settings, holdingFire);
  vi.spyOn(game, "updateReinforcements").mockReturnValue();
  game.continueRun();
  return game;
}

/** An enemy's record alone, at its table health, for rules that need no game. */
export function enemyAt(kind: EnemyKind, x: number, z: number, fields: Partial<Enemy> = {}): Enemy {
  const { hp } = enemyKindTable[kind];
  return { id: 1, kind, x, z, angle: 0, hp, maxHp: hp, hit: 0, attack: 0, seed: 0, ...fields };
}

export function standEnemy(game: WrackfenGame, kind: EnemyKind, at: Point): Enemy {
  const enemy = enemyAt(kind, at.x, at.z, { id: game.nextId++, hp: 1e4, maxHp: 1e4, attack: 9 });
  game.state.zombies.push(enemy);
  game.createEnemyBody(enemy);
  return enemy;
}

/** Sturdy walkers in a row along z, too far apart to push each other. */
export function standRow(game: WrackfenGame, count: number, { x, z }: Point): Enemy[] {
  return Array.from({ length: count }, (_, place) => standEnemy(game, "walker", { x, z: z + 0.8 * place }));
}

export function layPickup(game: WrackfenGame, kind: PickupKind, at: Point, fields: Partial<Pickup> = {}): Pickup {
  const pickup = { id: game.nextId++, kind, x: at.x, z: at.z, age: 0, ...fields };
  game.state.pickups.push(pickup);
  return pickup;
}

export function placeHero(game: WrackfenGame, { x, z }: Point): void {
  Object.assign(game.state.player, { x, z });
  game.playerBody.setPosition({ x, y: z });
  game.graphics.resetCamera();
}

/** Leads the hero through the streets at a walk; the run must be fit to save at every step. */
export function walkHero(game: WrackfenGame, to: Point, watch?: () => void): void {
  const { player } = game.state;
  const route = game.supplyAccess.route(player, to);
  if (!route) throw new Error(`No way from ${player.x}, ${player.z} to ${to.x}, ${to.z}`);
  for (const corner of route.slice(1)) {
    for (let left = planarDistance(player, corner); left > 0; left = planarDistance(player, corner)) {
      const share = Math.min(1, (walkingPace * stepSeconds) / left);
      placeHero(game, { x: player.x + (corner.x - player.x) * share, z: player.z + (corner.z - player.z) * share });
      stepStorable(game);
      watch?.();
      if (share === 1) break;
    }
  }
}

/** Counts from 0, as the run does. */
export function enterWave({ state }: WrackfenGame, wave: number): void {
  state.wave = wave;
  state.pacing = undefined; // belongs to the wave before
}

/** Seats the hero in a ride of 100 armour. */
export function mountRide(game: WrackfenGame, kind: VehicleKind, heading = 0): void {
  game.state.player.vehicle = { kind, armor: 100, time: 10 };
  game.state.player.angle = heading;
  game.updatePlayerFixture();
}

/** Health and shield together. */
export function vitality({ state: { player } }: WrackfenGame): number {
  return player.hp + player.shield;
}

function stepStorable(game: WrackfenGame): void {
  advance(game, stepSeconds);
  storedCopy(game.state);
}

/** Plays on, and fails at the first step after which the run could not be stored. */
export function playStorable(game: WrackfenGame, seconds: number): void {
  for (let steps = Math.round(seconds / stepSeconds); steps > 0; steps--) stepStorable(game);
}

/** Plays until something is so, and answers the seconds that took. The run must be fit to save at every step. */
export function playUntil(game: WrackfenGame, done: () => unknown, limit = 10): number {
  for (let steps = 0; steps * stepSeconds <= limit; steps++) {
    if (done()) return steps * stepSeconds;
    stepStorable(game);
  }
  throw new Error(`Still waiting after ${limit} s for ${done}`);
}
