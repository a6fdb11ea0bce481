import { expect, test, vi } from "vitest";
import { createStillStreet, enemyAt, playStorable, standEnemy, standRow } from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import { type Point, pointAlong } from "../../core/geometry";
import { createRun } from "../../core/run-state";
import { districtLayout, type Roof } from "../../core/street/district-layout";
import { districtTable } from "../../core/tables";
import { airStrikeAim, bombLine, gunshipPose, gunshipTargets, strikePlanePose } from "./air-support";
import { chooseAutoSupport, pickGrenadeTarget } from "./auto-support";

const origin = { x: 0, z: 0 };
const crowd = (count: number, z: number) => Array.from({ length: count }, () => enemyAt("walker", 0, z));

test("a gunship fires some sixty volleys, heavy kinds first", () => {
  const { game } = createStillStreet();
  const walker = standEnemy(game, "walker", { x: 0, z: -10 });
  game.action("helicopter");
  playStorable(game, 0.75);
  expect(walker.hp).toBe(walker.maxHp);
  playStorable(game, 11.3);
  expect([(walker.maxHp - walker.hp) / 80, game.heliTime]).toEqual([60, 0]);
  const enemies = [...crowd(3, 2), enemyAt("armored", 0, 29), enemyAt("boss", 0, 30), enemyAt("founder", 0, 1)];
  expect(gunshipTargets(enemies, origin).map((enemy) => enemy.kind)).toEqual(["armored", "walker", "walker"]);
});

test("a strike lies across the line of fire on the thickest crowd, within 22 m and within the street", () => {
  const target = airStrikeAim(origin, [...crowd(2, -5), ...crowd(5, 23)], { x: 9, z: 0 });
  expect(target).toEqual({ x: 0, z: 22, angle: Math.PI / 2 });
  expect(bombLine(target).map(({ x }) => x)).toEqual([-8, -4, 0, 4, 8]);
  const cornered = airStrikeAim({ x: 44, z: 30 }, [], { x: 44, z: 60 });
  expect(bombLine(cornered).at(-1)).toMatchObject({ x: 46, z: 44, time: expect.closeTo(1.72) });
});

test("gunship and striker fly low over the street, and over every house", () => {
  const lowest = (at: Point, roofs: readonly Roof[]) => [
    gunshipPose(pointAlong(at, Math.PI / 2, 5), 6, roofs).y,
    strikePlanePose({ ...at, angle: 1 }, 1.5, roofs).y,
  ];
  for (const { roofs } of districtTable.map((_, index) => districtLayout(index))) {
    expect(lowest(origin, roofs)).toEqual([7, 8.2]);
    for (const roof of roofs) for (const height of lowest(roof, roofs)) expect(height).toBeGreaterThan(roof.y + 2);
  }
  const northwards = { x: 0, z: -30, angle: Math.PI };
  expect(strikePlanePose(northwards, 0.3, []).y).toBeGreaterThan(25); // where the distant city stands
});

test.each([
  { enemies: crowd(6, 4), airReady: true, choice: "bomb" },
  { enemies: crowd(18, 20), airReady: true, choice: "plane" },
  { enemies: crowd(17, 20), airReady: true, choice: "helicopter" },
  { enemies: [enemyAt("brute", 0, 23)], airReady: true, choice: "helicopter" },
  { enemies: crowd(6, 6), airReady: false, choice: "grenade" },
  { enemies: crowd(5, 6), airReady: true, choice: undefined },
  { enemies: [...crowd(5, 6), ...crowd(1, -6)], airReady: false, choice: undefined },
])("automatic support chooses $choice", ({ enemies, airReady, choice }) => {
  const run = createRun();
  Object.assign(run, { phase: "playing", zombies: enemies });
  Object.assign(run.player, origin);
  expect(chooseAutoSupport(run, enemies, true, airReady, pickGrenadeTarget(origin, enemies))).toBe(choice);
});

test("with simple controls a crowd gets a grenade every five seconds and the gunship after eight", () => {
  const { game, toasts } = createStillStreet({ settings: { controlMode: "simple" } });
  game.state.player.cells = 0;
  vi.spyOn(game, "damageEnemy").mockReturnValue(); // so that the crowd stays put
  standRow(game, 6, { x: 1, z: -5 });
  advance(game, 1.9);
  expect(toasts).toEqual([]);
  advance(game, 0.5);
  expect(game.blasts).toMatchObject([{ kind: "grenade", x: expect.closeTo(1) }]);
  advance(game, 6.2);
  const grenade = "AUTO DEFENSE / GRENADE OUT";
  expect(toasts.filter((text) => /AUTO|GUNSHIP/.test(text))).toEqual([
    grenade,
    grenade,
    "GUNSHIP INBOUND / 12 SECONDS",
  ]);
});
