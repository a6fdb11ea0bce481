import { expect, test, vi } from "vitest";
import { createHordeStreet, enemyAt, placeHero, playUntil, standEnemy, vitality } from "../../../tests/empty-street";
import type { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import type { FuelDrum } from "../hazards/fuel-drums";
import { FuelContactTrace } from "./charge";
import type { Enemy } from "./enemy";
import { isWallStunned, startIntent } from "./intents";

function drumAt(x: number, z: number, id = 0): FuelDrum {
  return { id, x, z, hp: 55, phase: "sealed", fuse: 0 };
}

function provokeCharger(game: WrackfenGame, at: Point): Enemy {
  const charger = standEnemy(game, "charger", at);
  charger.attack = 0;
  playUntil(game, () => charger.intent);
  return charger;
}

function rifleHit(game: WrackfenGame, enemy: Enemy): number {
  const before = enemy.hp;
  game.damageWithWeapon(enemy, 36);
  return before - enemy.hp;
}

test("a charge winds up for 1.15 s, runs 9.4 m, and leaves a charger that missed open for 0.95 s", () => {
  const game = createHordeStreet();
  const charger = provokeCharger(game, { x: 0, z: -2 });
  placeHero(game, { x: 3, z: 5 });
  expect(rifleHit(game, charger)).toBe(36);
  expect(playUntil(game, () => charger.intent?.phase === "active")).toBeCloseTo(1.15, 1);
  expect(playUntil(game, () => charger.intent?.phase === "recover")).toBeCloseTo(0.72, 1);
  expect(charger.z + 2).toBeCloseTo(9.4, 1);
  expect(rifleHit(game, charger)).toBe(45);
  expect(playUntil(game, () => !charger.intent)).toBeCloseTo(0.95, 1);
  expect(rifleHit(game, charger)).toBe(36);
  expect(vitality(game)).toBe(150);
});

test("a hero who stays in the lane is hit once", () => {
  const game = createHordeStreet();
  const charger = provokeCharger(game, { x: 0, z: -2 });
  playUntil(game, () => charger.intent?.phase === "recover");
  expect(charger.intent).toMatchObject({ hit: true, missed: false });
  playUntil(game, () => charger.intent && charger.intent.time < 0.05);
  expect(vitality(game)).toBe(120);
});

test("sidestepped before a wall, the charger is stunned for 1.45 s", () => {
  const game = createHordeStreet();
  placeHero(game, { x: 0, z: 46 });
  const charger = provokeCharger(game, { x: 0, z: 41 });
  placeHero(game, { x: 3, z: 46 });
  playUntil(game, () => isWallStunned(charger));
  expect(playUntil(game, () => !charger.intent)).toBeCloseTo(1.45, 1);
});

test("a drum in the lane is warned of once, and stops the charge", () => {
  const game = createHordeStreet();
  const toast = vi.fn();
  game.ui.toast = toast;
  game.state.fuelDrums = [drumAt(0, 2)];
  game.buildPhysics();
  const charger = provokeCharger(game, { x: 0, z: -3 });
  expect([...game.fuelThreats]).toEqual([0]);
  playUntil(game, () => isWallStunned(charger));
  expect(charger.z).toBeLessThan(1);
  expect(toast.mock.calls.filter(([text]) => text.startsWith("SKARN"))).toHaveLength(1);
});

const radius = 0.37 * 1.65;

test.each([
  ["its side", 0, [drumAt(0.3, 5)], 5 - 0.45 - radius],
  ["a corner", Math.PI / 4, [drumAt(4, 4)], (4 - 0.45) * Math.SQRT2 - radius],
  ["the nearer of two", 0, [drumAt(0, 8), drumAt(0, 4, 1)], 4 - 0.45 - radius],
  ["one that it touches already", 0, [drumAt(0, 1)], 0],
  ["none beside the lane", 0, [drumAt(1.1, 5)], undefined],
  ["none behind it or beyond its reach", 0, [drumAt(0, -1), drumAt(0, 10.5)], undefined],
])("the sweep against drums meets %s", (_name, heading, drums, travel) => {
  const charger = enemyAt("charger", 0, 0);
  startIntent(charger, { x: 10 * Math.sin(heading), z: 10 * Math.cos(heading) }, true);
  const contact = new FuelContactTrace().trace(charger, drums, () => true);
  expect(contact?.travel.toFixed(3)).toBe(travel?.toFixed(3));
});
