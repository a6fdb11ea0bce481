import { expect, test } from "vitest";
import { createHordeStreet, placeHero, standEnemy } from "../../../tests/empty-street";
import { type Point, planarDistance } from "../../core/geometry";
import { advanceBodies } from "../../core/street/physics";
import type { EnemyKind } from "../../core/tables";
import { armsReach } from "./enemy";

const dt = 1 / 30;

test.each<[EnemyKind, string, number, number, Point, Point]>([
  ["boss", "behind a gap too narrow for him", 45, 1, { x: 12, z: -33 }, { x: 36, z: -41 }],
  ["boss", "in such a gap", 45, 0, { x: 36, z: -34 }, { x: 17, z: -29 }],
  ["boss", "who leans on a wall beyond it", 45, 2, { x: 10, z: -20 }, { x: 22, z: -32.3 }],
  ["boss", "at the far end of one that he has squeezed into", 45, 3, { x: -30.4, z: 14.3 }, { x: -30.8, z: 34 }],
  ["boss", "to whom the only way leads along the edge of the district", 45, 3, { x: -30, z: 34 }, { x: -12, z: 24 }],
  ["walker", "behind the outer houses", 45, 4, { x: -7, z: -9 }, { x: -30.2, z: 45.6 }],
  ["brute", "behind the outer houses", 45, 4, { x: -10, z: 9 }, { x: 22.7, z: -45.3 }],
  ["cycler", "in a gap that it just fits through", 15, 3, { x: 39, z: -29 }, { x: 17.2, z: -29 }],
])("a %s gets at a hero %s within %i s", (kind, _where, limit, district, from, hero) => {
  const game = createHordeStreet({ district });
  placeHero(game, hero);
  game.playerBody.setStatic();
  const enemy = standEnemy(game, kind, from);
  enemy.attack = Infinity; // it only walks
  const reach = armsReach(kind) + 0.7;
  for (let time = 0; time < limit && planarDistance(enemy, hero) > reach; time += dt) {
    game.playerInvulnerable = 1;
    game.moveEnemies(dt);
    advanceBodies(game, dt);
  }
  expect(planarDistance(enemy, hero)).toBeLessThan(reach);
});
