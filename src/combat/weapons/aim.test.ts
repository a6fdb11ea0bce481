import { expect, test } from "vitest";
import { createEmptyStreet, enemyAt, standEnemy } from "../../../tests/empty-street";
import { bearingTo } from "../../core/geometry";
import { projectToView } from "../../core/street/street-view";
import { movementVector } from "../../scene/camera/follow-camera";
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

test("a stick that points at an enemy in the picture aims at him", () => {
  const settings = { controlMode: "advanced", autoAim: false } as const;
  const game = createEmptyStreet({ settings, watch: { graphics: { movementVector } } });
  const { graphics, input, state, aimPoint } = game;
  game.wallSight.setWalls([]);
  const { x, z } = standEnemy(game, "walker", { x: 8, z: 1 });
  const from = graphics.screenPoint(state.player.x, state.player.z);
  const to = graphics.screenPoint(x, z);
  Object.assign(input.aim, { x: (to.x - from.x) / 1000, z: (to.y - from.y) / 1000, active: true });
  game.findAim();
  expect(bearingTo(state.player, aimPoint)).toBeCloseTo(bearingTo(state.player, { x, z }));
});

test("without aim assist a rocket bursts at the first enemy on its way, not 30 m behind him", () => {
  const game = createEmptyStreet({ settings: { controlMode: "advanced", autoAim: false } });
  game.wallSight.setWalls([]);
  for (const z of [20, 9]) standEnemy(game, "walker", { x: 0.5, z });
  Object.assign(game.state.player, { x: 0, z: 5, angle: 0 });
  game.findAim();
  expect(game.aimPoint).toEqual({ x: 0, z: 9 });
  game.state.player.angle = Math.PI;
  Object.assign(game.input.aim, { x: 0, z: 0.4, active: true });
  game.findAim();
  expect(game.aimPoint).toEqual({ x: 0, z: 9 });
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
  const graphics = { groundPoint: () => ({ x: 3, z: 4 }) };
  const game = createEmptyStreet({ settings: { controlMode: "advanced" }, watch: { graphics } });
  standEnemy(game, "walker", { x: 0, z: 0 });
  game.input.mouse.active = true;
  game.findAim();
  expect(game.aimPoint).toEqual({ x: 0, z: 0 });
  game.input.mouse.down = true;
  game.findAim();
  expect(game.aimPoint).toEqual({ x: 3, z: 4 });
  Object.assign(game.input.aim, { x: 0, z: 0.4, active: true });
  game.findAim();
  expect([game.aimTarget, game.aimPoint]).toEqual([null, { x: 0, z: 29 }]);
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
