import { expect, test } from "vitest";
import { createHordeStreet, mountRide, placeHero, standEnemy, vitality } from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { random } from "../../core/random";
import { advanceBodies } from "../../core/street/physics";
import type { EnemyKind } from "../../core/tables";
import { decoyConfig } from "../support/decoy";
import type { Enemy } from "./enemy";

const dt = 1 / 60;

function velocityOf(game: WrackfenGame, enemy: Enemy): Point {
  game.moveEnemies(dt);
  const velocity = game.enemyBodies.get(enemy.id)?.getLinearVelocity();
  return { x: velocity?.x ?? Number.NaN, z: velocity?.y ?? Number.NaN };
}

test.each<[EnemyKind, number, number]>([
  ["walker", 10, 2.1 * 1.2],
  ["spitter", 13, 1.65],
  ["spitter", 10, 0],
  ["spitter", 6, -1],
  ["howler", 10, 0.1],
  ["howler", 7, -0.7],
  ["founder", 20, 0],
  ["founder", 11, -1.6],
  ["charger", 5, 0],
  ["oskid", 2, -0.45],
])("a %s %d m from the hero closes in at %d m/s", (kind, distance, speed) => {
  const game = createHordeStreet();
  const enemy = standEnemy(game, kind, { x: 0, z: 5 - distance });
  expect(velocityOf(game, enemy).z).toBeCloseTo(speed);
});

test("the Oskid comes straight in Riverside and on a curve in Blackwater", () => {
  const [straight, curved] = [0, 2].map((district) => {
    const game = createHordeStreet({ district });
    const { x, z } = velocityOf(game, standEnemy(game, "oskid", { x: 0, z: -3 }));
    return Math.atan2(x, z);
  });
  expect(straight).toBe(0);
  expect(curved).toBeCloseTo(Math.atan(0.4));
});

test("with a building in the way a spitter doesn't hold off, but makes for the nearer corner", () => {
  const game = createHordeStreet();
  const [{ x, z, w, d }] = game.graphics.obstacles;
  placeHero(game, { x: x - 1, z: z + d / 2 + 0.6 });
  const spitter = standEnemy(game, "spitter", { x: x - 1, z: z - d / 2 - 0.6 });
  const velocity = velocityOf(game, spitter);
  expect(Math.hypot(velocity.x, velocity.z)).toBeCloseTo(1.65);
  expect(velocity.z / velocity.x).toBeCloseTo(0.8 / (w / 2 + 0.4));
});

test.each([
  ["rifle", 0, 18],
  ["axe", 0, 9.9],
  ["rifle", 1, 0],
] as const)("a walker on a hero with the %s, staggered for %d s, takes %d a second", (weapon, stagger, rate) => {
  const game = createHordeStreet();
  game.state.player.weapon = weapon;
  standEnemy(game, "walker", { x: 0, z: 4 }).stagger = stagger;
  const before = vitality(game);
  game.moveEnemies(dt);
  expect((before - vitality(game)) / dt).toBeCloseTo(rate);
});

test("a ride rams above 2 m/s, and a whole row that it kills dies in the same step", () => {
  const game = createHordeStreet();
  mountRide(game, "car");
  const brute = standEnemy(game, "brute", { x: 0, z: 7.8 });
  for (const x of [-1, 0, 1]) standEnemy(game, "walker", { x, z: 3 }).hp = 0.01;
  game.playerBody.setLinearVelocity({ x: 0, y: 1.9 });
  game.moveEnemies(dt);
  expect(game.state.zombies).toHaveLength(4);
  game.playerBody.setLinearVelocity({ x: 0, y: 2.1 });
  game.moveEnemies(dt);
  expect(game.state.zombies).toEqual([brute]);
  expect(brute.hp).toBeLessThan(brute.maxHp);
  expect(game.ramContacts).toContain(brute.id);
  game.exitVehicle();
  advance(game, dt);
  expect(game.ramContacts.size).toBe(0);
});

test("a lured walker stays at the decoy, out of the hero's sight, until it ends", () => {
  const game = createHordeStreet();
  const [{ x, z, d }] = game.graphics.obstacles;
  placeHero(game, { x, z: z + d / 2 + 1 });
  const decoy = { x, z: z - d / 2 - 1 };
  const walker = standEnemy(game, "walker", { x: x - 3, z: decoy.z });
  game.state.distraction = { ...decoy, remaining: 1, age: decoyConfig.flight, fromX: x, fromZ: z, ids: [walker.id] };
  for (const seconds of [2, 3, 2.9]) {
    advance(game, seconds);
    expect(planarDistance(walker, decoy)).toBeLessThan(0.7);
  }
  advance(game, 2);
  expect(planarDistance(walker, decoy)).toBeGreaterThan(2);
});

test("whoever gets to a lure or to a corner stands there, and doesn't run on the spot", () => {
  const game = createHordeStreet();
  const [{ x, z, d }] = game.graphics.obstacles;
  placeHero(game, { x, z: z + d / 2 + 1 });
  const walker = standEnemy(game, "walker", { x, z: z - d / 2 - 1 });
  const { detour: cache } = game.state;
  if (!cache) throw new Error("Riverside has no salvage cache");
  Object.assign(cache, { phase: "opening", alarm: 3, ids: [walker.id], x: x + 1, z: walker.z });
  const stepsBack = (seconds: number) => {
    let count = 0;
    for (let last = { x: 0, z: 0 }, time = 0; time < seconds; time += dt) {
      const from = { x: walker.x, z: walker.z };
      advance(game, dt);
      const way = { x: walker.x - from.x, z: walker.z - from.z };
      if (way.x * last.x + way.z * last.z < -1e-6) count++;
      last = way;
    }
    return count;
  };
  expect([stepsBack(2.9), planarDistance(walker, cache)]).toEqual([0, expect.closeTo(0)]);
  expect([stepsBack(6), planarDistance(walker, cache) > 3]).toEqual([0, true]);
});

test.each([
  [0, 0, 5],
  [0, -30, -30],
  [3, 30, 2],
])("in district %i all of 100 walkers find a hero who stands still near %i, %i", (district, x, z) => {
  const game = createHordeStreet({ district });
  const run = game.state;
  run.fuelDrums = undefined;
  game.buildPhysics();
  game.playerInvulnerable = 1;
  placeHero(game, game.supplyAccess.place(x, z) ?? run.player);
  game.playerBody.setStatic();
  while (run.zombies.length < 100) game.spawnEnemy("walker", 22 + 8 * random());
  const stragglers = () => run.zombies.filter((walker) => planarDistance(walker, run.player) > 8);
  for (let time = 0; time < 60 && stragglers().length > 0; time += 2 * dt) {
    game.moveEnemies(2 * dt);
    advanceBodies(game, 2 * dt);
  }
  expect(stragglers()).toEqual([]);
});
