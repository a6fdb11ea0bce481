import type { Enemy } from "../src/combat/enemy";
import type { WrackfenGame } from "../src/core/game";
import { type EnemyKind, enemyKindTable } from "../src/core/tables";

let nextId = 1;

/** An enemy's record alone, at its table health, for rules that need no game. */
export function enemyAt(kind: EnemyKind, x: number, z: number, fields: Partial<Enemy> = {}): Enemy {
  const { hp } = enemyKindTable[kind];
  return { id: nextId++, kind, x, z, angle: 0, hp, maxHp: hp, hit: 0, attack: 0, seed: 0, ...fields };
}

/** The same in a game's street, with its body. */
export function addEnemy(
  game: WrackfenGame,
  kind: EnemyKind,
  x: number,
  z: number,
  fields: Partial<Enemy> = {},
): Enemy {
  const enemy = enemyAt(kind, x, z, { id: game.nextId++, ...fields });
  game.state.zombies.push(enemy);
  game.createEnemyBody(enemy);
  return enemy;
}

/** Removes the horde and holds back all reinforcements. */
export function emptyStreet(game: WrackfenGame): WrackfenGame {
  for (const body of game.enemyBodies.values()) game.physics.destroyBody(body);
  game.enemyBodies.clear();
  game.state.zombies = [];
  game.spawnTimer = Infinity;
  return game;
}
