import { expect, test } from "vitest";
import { createHordeStreet, enemyAt, placeHero, standEnemy } from "../../../tests/empty-street";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { AccessGrid } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import { advanceBodies } from "../../core/street/physics";
import type { EnemyKind } from "../../core/tables";
import { armsReach, type Enemy } from "./enemy";
import { WaysToHero } from "./ways-to-hero";

const dt = 1 / 30;

/** Whether an enemy that only walks gets at a hero who stays there. */
function getsAt(hero: Point, game: WrackfenGame, enemy: Enemy, limit: number): boolean {
  placeHero(game, hero);
  game.playerBody.setStatic();
  enemy.attack = Infinity;
  const reach = armsReach(enemy.kind) + 0.7;
  for (let time = 0; time < limit && planarDistance(enemy, hero) > reach; time += dt) {
    game.playerInvulnerable = 1;
    game.moveEnemies(dt);
    advanceBodies(game, dt);
  }
  return planarDistance(enemy, hero) <= reach;
}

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
  expect(getsAt(hero, game, standEnemy(game, kind, from), limit)).toBe(true);
});

test("a walker that has been led into one yard finds its way into another when the hero is there", () => {
  const game = createHordeStreet({ district: 4 });
  const walker = standEnemy(game, "walker", { x: -7, z: -9 });
  for (const x of [-30.2, 30.2]) expect(getsAt({ x, z: 45.6 }, game, walker, 60)).toBe(true);
});

test("the way grows shorter when a wall goes, though the hero stands still", () => {
  const ways = new WaysToHero("walker");
  const walker = enemyAt("walker", 0, 20);
  const stepsPast = (...walls: Obstacle[]) => {
    const grid = new AccessGrid(walls);
    ways.update(grid, { x: 0, z: 0 }, 0);
    return ways.steps[ways.placeOf(grid, walker) ?? 0];
  };
  const detour = stepsPast({ x: 0, z: 10, w: 40, d: 1 });
  expect(stepsPast()).toBeLessThan(detour);
});
