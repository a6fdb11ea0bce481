import { vi } from "vitest";
import { createHeadlessGame, type HeadlessOptions } from "../src/app/quiet/headless";
import type { Enemy } from "../src/combat/enemy";
import type { WrackfenGame } from "../src/core/game";
import type { Point } from "../src/core/run-state";
import { type EnemyKind, enemyKindTable, type VehicleKind } from "../src/core/tables";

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

/** Seats the hero in a ride of 100 armour. */
export function mountRide(game: WrackfenGame, kind: VehicleKind, heading = 0): void {
  game.state.player.vehicle = { kind, armor: 100, time: 10 };
  game.state.player.angle = heading;
  game.updatePlayerFixture();
}
