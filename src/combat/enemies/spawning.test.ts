import { PerspectiveCamera } from "three";
import { expect, test } from "vitest";
import { createEmptyStreet } from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import { bearingTo, planarDistance } from "../../core/geometry";
import { isBodySeen, projectToView } from "../../core/street/street-view";
import type { EnemyKind } from "../../core/tables";
import { CombatCamera } from "../../scene/camera/follow-camera";
import { findOnScreenSpot } from "./spawning";

test.each<[EnemyKind, number, number, number]>([
  ["walker", 0, 0, 76.16],
  ["howler", 0, 0, 780],
  ["founder", 0, 0, 2600],
  ["boss", 2, 4, 24640],
  ["boss", 4, 4, 24640],
])("a %s in district %i, wave index %i has %d health", (kind, district, wave, health) => {
  const game = createEmptyStreet({ district });
  game.state.wave = wave;
  const enemy = game.spawnEnemy(kind);
  expect(enemy?.hp).toBeCloseTo(health);
  expect(enemy?.maxHp).toBe(enemy?.hp);
});

test("the horde stands on free ground, away from the hero, and leaves the last place to the boss", () => {
  const game = createEmptyStreet();
  const { zombies, player } = game.state;
  while (game.spawnEnemy("walker"));
  expect(zombies).toHaveLength(299);
  expect(zombies.every((enemy) => game.isFree(enemy.x, enemy.z, 0.4) && planarDistance(enemy, player) > 12)).toBe(true);
  expect(game.spawnEnemy("boss")).not.toBeNull();
  expect(game.spawnEnemy("boss")).toBeNull();
  expect(game.enemyBodies.size).toBe(300);
});

test("nobody of the horde appears before the player's eyes, and it still comes from all sides and as soon", () => {
  const game = createEmptyStreet();
  const { state, graphics } = game;
  advance(game, 0.1);
  for (let count = 0; count < 200; count++) game.spawnEnemy("walker", 25);
  const { camera, roofs } = graphics;
  const body = { height: 2, radius: 0.4 };
  expect(state.zombies.filter((enemy) => isBodySeen(camera, roofs, enemy, body))).toEqual([]);
  const distances = state.zombies.map((enemy) => planarDistance(state.player, enemy));
  expect(distances.reduce((sum, distance) => sum + distance) / distances.length).toBeLessThan(26);
  const quarters = state.zombies.map((enemy) => Math.floor(bearingTo(state.player, enemy) / (Math.PI / 2)));
  for (const quarter of [-2, -1, 0, 1]) expect(quarters.filter((it) => it === quarter).length).toBeGreaterThan(20);
});

test.each<[EnemyKind, number, boolean]>([
  ["walker", 1.1, false],
  ["walker", 3.2, true],
  ["walker", 3.3, false],
  ["runner", 4.5, false],
  ["armored", 4.6, true],
  ["boss", 9.9, false],
  ["boss", 10, true],
])("a %s given a point %d m from the hero: %s", (kind, distance, accepted) => {
  const game = createEmptyStreet();
  game.state.player.z = 0;
  const point = { x: 0, z: distance };
  const enemy = game.spawnEnemy(kind, 25, point);
  expect(game.state.zombies).toMatchObject(accepted ? [point] : []);
  if (enemy) expect(enemy.angle).toBe(kind === "armored" ? bearingTo(point, game.state.player) : 0);
});

test.each([
  [0, 1],
  [1, -1],
])("in district %i the Oskid ignores a point and comes in on his side of the picture", (district, side) => {
  const game = createEmptyStreet({ district });
  const oskid = game.spawnEnemy("oskid", 25, { x: 40, z: 40 });
  const across = oskid ? side * projectToView(game.graphics.camera, oskid.x, oskid.z, 3.4).x : 0;
  expect(across).toBeGreaterThan(0.1);
  expect(across).toBeLessThan(0.72);
});

test.each(["close", "standard", "wide"] as const)("the Warden finds a way into the %s picture", (cameraDistance) => {
  expect(createEmptyStreet({ settings: { cameraDistance } }).spawnEnemy("founder")).not.toBeNull();
});

test.each([
  [640, 360],
  [720, 360],
])("the Warden finds a way into the resting picture of a phone of %i x %i", (width, height) => {
  const camera = new PerspectiveCamera();
  const follower = new CombatCamera();
  const game = createEmptyStreet({ district: 4, watch: { graphics: { camera } } });
  const { x, z } = game.state.player;
  follower.resize(camera, width, height, "close", true);
  const street = { automatic: false, zombies: [], obstacles: [], divine: false, health: 100, vehicleStable: true };
  follower.update(camera, x, z, 0, false, false, false, street);
  expect(game.spawnEnemy("founder")).not.toBeNull();
});

test("no place, no enemy", () => {
  const game = createEmptyStreet();
  const anywhere = () => true;
  expect(findOnScreenSpot(game.graphics.camera, game.state.player, anywhere, anywhere, [200])).toBeUndefined();
  expect(game.spawnEnemy("walker", 11)).toBeNull();
  expect(game.state.zombies).toEqual([]);
});
