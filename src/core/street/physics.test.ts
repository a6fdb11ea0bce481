import { expect, test } from "vitest";
import { createEmptyStreet, createStillStreet, mountRide, placeHero, standEnemy } from "../../../tests/empty-street";
import { advance, steer } from "../../app/quiet/headless";
import type { WrackfenGame } from "../game";
import { planarDistance, pointAlong } from "../geometry";
import { advanceBodies } from "./physics";

/** Lets the hero's body roll east from his start, towards the wreck, without any steering. */
function rollEast(game: WrackfenGame, speed: number): void {
  game.playerBody.setPosition({ x: 0, y: 5 });
  game.playerBody.setLinearVelocity({ x: speed, y: 0 });
  for (let steps = 0; steps < 240; steps++) advanceBodies(game, 1 / 60);
}

test("walking east from his start, the hero stops at the wreck", () => {
  const game = createEmptyStreet();
  steer(game, { x: 1, z: 0 });
  advance(game, 1);
  expect(game.state.player.x).toBeCloseTo(5.6);
  advance(game, 3);
  expect(game.state.player.x).toBeCloseTo(14.17, 1);
  expect(game.state.player.z).toBeCloseTo(5);
});

test.each([
  [4.9, 100],
  [10, 83.2],
  [30, 45],
])("a crash at %f m/s leaves %f armour, and a second one right after is free", (speed, armor) => {
  const game = createEmptyStreet();
  mountRide(game, "tank");
  rollEast(game, speed);
  expect(game.state.player.vehicle?.armor).toBeCloseTo(armor);
  rollEast(game, speed);
  expect(game.state.player.vehicle?.armor).toBeCloseTo(armor);
});

test("a ride that scrapes along a wall keeps its armour", () => {
  const { game } = createStillStreet();
  Object.assign(game.state.player, { x: 47, z: 40 });
  game.buildPhysics();
  mountRide(game, "car", Math.PI);
  steer(game, { x: 0.2, z: -0.98 });
  advance(game, 3);
  expect(game.state.player.z).toBeLessThan(15);
  expect(game.state.player.vehicle?.armor).toBe(100);
});

test("a motorcycle's box lies along its heading, and the hero is round again on foot", () => {
  const game = createEmptyStreet();
  const covers = (x: number, z: number) => game.playerBody.getFixtureList()?.testPoint({ x, y: 5 + z });
  mountRide(game, "motorcycle", Math.PI / 4);
  expect([covers(0.9, 0.9), covers(-0.9, 0.9)]).toEqual([true, false]);
  game.state.player.vehicle = null;
  game.updatePlayerFixture();
  expect([covers(0.3, 0.3), covers(0.9, 0.9)]).toEqual([true, false]);
});

test("a ride that comes down amid the horde at the street's edge stays there", () => {
  const game = createEmptyStreet();
  const spot = { x: 45.9, z: 30 };
  placeHero(game, spot);
  for (let place = 0; place < 24; place++) {
    standEnemy(game, "walker", pointAlong(spot, 2.4 * place, 0.8 + 0.6 * (place % 3)));
  }
  mountRide(game, "caddy", Math.PI / 2);
  advanceBodies(game, 1 / 60);
  expect(planarDistance(game.state.player, spot)).toBeLessThan(0.5);
});

test("the Warden passes through the hero and the horde, but not through a wall", () => {
  const game = createEmptyStreet();
  const walker = standEnemy(game, "walker", { x: 3, z: 5 });
  const warden = standEnemy(game, "founder", { x: -3, z: 5 });
  game.enemyBodies.get(warden.id)?.setLinearVelocity({ x: 30, y: 0 });
  for (let steps = 0; steps < 120; steps++) advanceBodies(game, 1 / 60);
  expect([game.state.player.x, walker.x]).toEqual([0, 3]);
  expect(warden.x).toBeGreaterThan(13);
  expect(warden.x).toBeLessThan(14.65);
});

test("walls and the street's edge block sight, and nothing beyond 46 m is free", () => {
  const game = createEmptyStreet();
  expect(game.wallDistance(0, 5, 30, 5)).toBeCloseTo(14.65);
  expect(game.wallDistance(47, 47, 60, 47)).toBeCloseTo(1.5);
  expect([game.fuelSight({ x: 0, z: 5 }, { x: 14, z: 5 }), game.fuelSight({ x: 0, z: 5 }, { x: 30, z: 5 })]).toEqual([
    true,
    false,
  ]);
  expect([game.isFree(14, 5), game.isFree(14, 5, 0.5), game.isFree(46, 0, 0)]).toEqual([false, true, false]);
});
