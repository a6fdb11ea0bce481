import { vi } from "vitest";
import { createHeadlessGame, type HeadlessOptions } from "../src/app/quiet/headless";
import type { Enemy } from "../src/combat/enemy";
import type { WrackfenGame } from "../src/core/game";
import type { Point } from "../src/core/run-state";
import type { EnemyKind, VehicleKind } from "../src/core/tables";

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

export function standEnemy(game: WrackfenGame, kind: EnemyKind, at: Point): Enemy {
  const enemy: Enemy = { id: game.nextId++, kind, ...at, angle: 0, hp: 1e4, maxHp: 1e4, hit: 0, attack: 9, seed: 0 };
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
