import { expect, test } from "vitest";
import { createHordeStreet, placeHero, standEnemy } from "../../../tests/empty-street";
import { type Point, planarDistance } from "../../core/geometry";
import { advanceBodies } from "../../core/street/physics";
import { armsReach } from "./enemy";

const dt = 1 / 30;

test.each<[string, number, Point, Point]>([
  ["behind a gap too narrow for him", 1, { x: 12, z: -33 }, { x: 36, z: -41 }],
  ["in such a gap", 0, { x: 36, z: -34 }, { x: 17, z: -29 }],
  ["who leans on a wall beyond it", 2, { x: 10, z: -20 }, { x: 22, z: -32.3 }],
  ["at the far end of one that he has squeezed into", 3, { x: -30.4, z: 14.3 }, { x: -30.8, z: 34 }],
  ["to whom the only way leads along the edge of the district", 3, { x: -30, z: 34 }, { x: -12, z: 24 }],
])("the boss gets at a hero %s", (_where, district, from, hero) => {
  const game = createHordeStreet({ district });
  placeHero(game, hero);
  game.playerBody.setStatic();
  const boss = standEnemy(game, "boss", from);
  boss.attack = Infinity; // he only walks
  const reach = armsReach("boss") + 0.7;
  for (let time = 0; time < 60 && planarDistance(boss, hero) > reach; time += dt) {
    game.playerInvulnerable = 1;
    game.moveEnemies(dt);
    advanceBodies(game, dt);
  }
  expect(planarDistance(boss, hero)).toBeLessThan(reach);
});
