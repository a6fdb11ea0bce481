import { expect, test } from "vitest";
import { createEmptyStreet, enemyAt, standEnemy } from "../../../tests/empty-street";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { projectToView } from "../../core/street/street-view";
import { pickAimTarget, plasmaBossFocus, rocketBossFocus } from "./aim";

const hero = { x: 0, z: 0 };
const always = () => true;

test.each([
  [19, true],
  [21, false],
])("an enemy %d degrees off the stick is chosen: %s", (degrees, chosen) => {
  const turn = (degrees * Math.PI) / 180;
  const enemies = [enemyAt("walker", 9 * Math.sin(turn), 9 * Math.cos(turn))];
  expect(pickAimTarget(hero, enemies, 24, null, always, { x: 0, z: 0.5 }) !== undefined).toBe(chosen);
});

test("the aim stays with its target until another is much nearer or attacks", () => {
  const current = enemyAt("walker", 0, 10, { id: 1 });
  const rival = enemyAt("spitter", 7.3, 0, { id: 2 });
  const pick = () => pickAimTarget(hero, [enemyAt("founder", 1, 0, { id: 3 }), rival, current], 24, 1, always);
  expect(pick()).toBe(current);
  rival.x = 7.1;
  expect(pick()).toBe(rival);
  rival.x = 8.5;
  rival.intent = { kind: "acid", phase: "windup", time: 1, heading: 0, x: 0, z: 0, hit: false };
  expect(pick()).toBe(rival);
});

test.each([
  { at: { x: 0, z: 3 }, rocket: true, plasma: true },
  { at: { x: 2, z: 2.6 }, rocket: true, plasma: false },
  { at: { x: 0, z: 1 }, rocket: false, plasma: true },
  { at: { x: 0, z: -2 }, rocket: false, plasma: false },
  { at: { x: 0, z: -4 }, rocket: true, plasma: true },
])("the aim stays on the boss only while the shot covers a walker close by: %j", ({ at, rocket, plasma }) => {
  const boss = enemyAt("boss", 0, 7);
  const enemies = [enemyAt("walker", at.x, at.z), boss];
  expect(rocketBossFocus(hero, enemies, 30, always) === boss).toBe(rocket);
  expect(plasmaBossFocus(hero, enemies, 30, always, 1.7) === boss).toBe(plasma);
});

/** Pushes the aim stick the way in which the player sees a point from the hero. */
function pushStickTo({ graphics, input, state: { player } }: WrackfenGame, { x, z }: Point): void {
  const from = graphics.screenPoint(player.x, player.z);
  const to = graphics.screenPoint(x, z);
  Object.assign(input.aim, { x: (to.x - from.x) / 1000, z: (to.y - from.y) / 1000, active: true });
}

test("without aim assist rockets, grenades and air strikes go to the first enemy on the way, not far behind him", () => {
  const game = createEmptyStreet({ settings: { controlMode: "advanced", autoAim: false } });
  const { aimPoint, state } = game;
  game.wallSight.setWalls([]);
  for (const z of [20, 9]) standEnemy(game, "walker", { x: 0.5, z });
  const aside = standEnemy(game, "walker", { x: 8, z: 1 });
  Object.assign(state.player, { x: 0, z: 5, angle: 0, weapon: "axe" }); // whose own range ends before him
  game.findAim();
  expect(aimPoint).toEqual({ x: 0, z: 9 });
  for (const { x, z } of [aside, { x: 0, z: 9 }]) {
    pushStickTo(game, { x, z });
    game.findAim();
    expect(planarDistance(aimPoint, { x, z })).toBeCloseTo(0);
  }
});

test("auto-aim passes over an enemy behind a wall", () => {
  const game = createEmptyStreet();
  game.wallSight.setWalls([{ x: 0, z: 3, w: 2, d: 1 }]);
  standEnemy(game, "walker", { x: 0, z: 1 });
  const open = standEnemy(game, "walker", { x: 6, z: 5 });
  game.findAim();
  expect([game.aimTarget, game.aimPoint]).toEqual([open.id, { x: 6, z: 5 }]);
});

test("with advanced controls a held mouse beats auto-aim, and the stick beats both", () => {
  const game = createEmptyStreet({ settings: { controlMode: "advanced" } });
  const { x, y } = game.graphics.screenPoint(3, 4);
  standEnemy(game, "walker", { x: 0, z: 0 });
  Object.assign(game.input.mouse, { x, y, active: true });
  game.findAim();
  expect(game.aimPoint).toEqual({ x: 0, z: 0 });
  game.input.mouse.down = true;
  game.findAim();
  expect(planarDistance(game.aimPoint, { x: 3, z: 4 })).toBeCloseTo(0);
  pushStickTo(game, { x: 0, z: 29 });
  game.findAim();
  expect(game.aimTarget).toBeNull();
  expect(planarDistance(game.aimPoint, { x: 0, z: 29 })).toBeCloseTo(0);
});

test("the mouse points at the foremost body under it, not at the ground behind", () => {
  const game = createEmptyStreet({ settings: { controlMode: "advanced", autoAim: false } });
  const { camera } = game.graphics;
  const { width, height } = game.page;
  const pointAt = (x: number, z: number, above: number) => {
    const seen = projectToView(camera, x, z, above);
    Object.assign(game.input.mouse, { x: ((seen.x + 1) * width) / 2, y: ((1 - seen.y) * height) / 2, active: true });
    game.findAim();
    return game.aimPoint;
  };
  standEnemy(game, "walker", { x: 0, z: -8 });
  standEnemy(game, "brute", { x: 0, z: -6 });
  game.state.fuelDrums = [{ id: 0, x: 6, z: -3, hp: 55, phase: "sealed", fuse: 0 }];
  expect(pointAt(0, -6, 3.9)).toEqual({ x: 0, z: -6 });
  expect(pointAt(6, -3, 0.9)).toEqual({ x: 6, z: -3 });

  const tank = game.hazardSites[0];
  const behind = { x: tank.x - 0.5, z: tank.z - 0.9 };
  standEnemy(game, "walker", behind);
  expect(pointAt(behind.x, behind.z, 1.2)).toEqual(behind);
  expect(pointAt(tank.x, tank.z, 0.5)).toEqual({ x: tank.x, z: tank.z });
});

test("simple controls aim at a drum in a crowd until an enemy is upon the hero", () => {
  const game = createEmptyStreet();
  game.wallSight.setWalls([]);
  game.state.fuelDrums = [{ id: 0, x: 0, z: -7, hp: 55, phase: "sealed", fuse: 0 }];
  for (let x = -4; x <= 4; x++) standEnemy(game, "walker", { x, z: -9 });
  game.findAim();
  expect([game.aimTarget, game.aimPoint]).toEqual([null, { x: 0, z: -7 }]);
  const runner = standEnemy(game, "runner", { x: 4, z: 5 });
  game.findAim();
  expect([game.aimTarget, game.fuelAim]).toEqual([runner.id, null]);
});
