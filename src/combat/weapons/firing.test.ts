import { expect, test, vi } from "vitest";
import { createEmptyStreet, mountRide, standEnemy } from "../../../tests/empty-street";
import type { WrackfenGame } from "../../core/game";
import { type EnemyKind, type WeaponKind, weaponTable } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";
import { type KitId, pinSpeed } from "./kits";
import { plasmaComboTargets } from "./plasma-combo";

/** The hero faces +z from the origin of a street without walls or props. */
function firingRange(weapon: WeaponKind, kit?: KitId): WrackfenGame {
  const game = createEmptyStreet();
  Object.assign(game.state.player, { x: 0, z: 0, angle: 0, weapon, ammo: weaponTable[weapon].ammo });
  game.state.weaponKits = kit && [kit];
  game.aimPoint = { x: 0, z: 10 };
  game.hazardSites = [];
  game.wallSight.setWalls([]);
  return game;
}

function lineUp(game: WrackfenGame, distances: number[], kind: EnemyKind = "walker"): Enemy[] {
  return distances.map((z) => standEnemy(game, kind, { x: 0, z }));
}

function losses(enemies: Enemy[]): number[] {
  return enemies.map(({ hp, maxHp }) => Math.round((maxHp - hp) * 100) / 100);
}

test.each<[WeaponKind, KitId | undefined, number[]]>([
  ["rifle", undefined, [36, 0, 0]],
  ["rifle", "rifle", [36, 21.6, 0]],
  ["rifle", "rifle-heavy", [32.4, 0, 0]],
  ["rifle", "machinegun-pierce", [36, 0, 0]],
  ["machinegun", "machinegun-pierce", [35.7, 21.42, 0]],
  ["shotgun", undefined, [160, 0, 0]],
  ["plasma", undefined, [80, 80, 80]],
  ["flamethrower", undefined, [15, 15, 0]],
  ["saber", undefined, [950, 950, 0]],
  ["chainsaw", undefined, [50, 0, 0]],
])("%s with kit %s takes %j from a file of walkers, and nothing through a wall", (weapon, kit, taken) => {
  const game = firingRange(weapon, kit);
  const file = lineUp(game, [10, 5, 3]).reverse();
  const behind = lineUp(game, [-2]);
  game.fire();
  game.wallSight.setWalls([{ x: 0, z: 1.5, w: 9, d: 1 }]);
  game.fire();
  expect(losses([...file, ...behind])).toEqual([...taken, 0]);
  expect(game.state.player.ammo).toBe(weapon === "rifle" ? -1 : weaponTable[weapon].ammo - 2);
});

test.each(["saber", "flamethrower", "plasma"] as const)("one %s shot kills a whole crowd", (weapon) => {
  const game = firingRange(weapon);
  for (const walker of lineUp(game, [1, 2, 3, 4, 5])) walker.hp = 1;
  game.fire();
  expect(game.state.zombies).toEqual([]);
});

test.each([
  ["motorcycle", 230, 230],
  ["caddy", 170, 0],
  ["chevelle", 560, 0],
  ["corvette", 175, 175],
  ["bullitt", 450, 0],
  ["r8", 130, 130],
  ["mech", 50, 0],
] as const)("the %s's gun takes %d and %d from two brutes, and spends nothing", (kind, first, second) => {
  const game = firingRange("machinegun", "machinegun-pierce");
  mountRide(game, kind, 2);
  const brutes = lineUp(game, [3, 8], "brute");
  game.fire();
  expect(losses(brutes)).toEqual([first, second]);
  expect(game.state.player.ammo).toBe(360);
});

test("a rocket flies at least 1.2 m, bursts at a wall and carries its kit", () => {
  const game = firingRange("rocket", "rocket-wide");
  game.wallSight.setWalls([{ x: 0, z: 4.5, w: 9, d: 1 }]);
  game.fire();
  game.aimPoint.z = 0.5;
  game.state.weaponKits = ["rocket"];
  game.fire();
  expect(game.blasts).toMatchObject([
    { kind: "rocket", z: 4, time: 4 / 34, duration: 4 / 34, fromX: 0, fromZ: 0, radius: 6.25, damage: 840 * 0.78 },
    { z: 1.2, time: 0.08, radius: 5, damage: 840, focused: true },
  ]);
});

test("only a bullet that reaches a wall which takes marks leaves one", () => {
  const game = firingRange("rifle");
  const wallHit = vi.fn();
  game.graphics.wallHit = wallHit;
  for (const bulletMarks of [undefined, true] as const) {
    game.wallSight.setWalls([{ x: 0, z: 6, w: 9, d: 2, bulletMarks }]);
    game.fire();
  }
  lineUp(game, [3]);
  game.fire();
  expect(wallHit.mock.calls).toEqual([[expect.closeTo(0, 0), expect.closeTo(5), 0, -1]]);
});

test("the pinning belt slows a walker for 0.5 s in every 1.8 s, and never a brute", () => {
  const game = firingRange("machinegun", "machinegun");
  const [walker] = lineUp(game, [5]);
  const speeds = [0.4, 0.2, 1.1, 0.2, 0.1].map((dt) => {
    game.fire();
    return pinSpeed(walker, dt);
  });
  expect(speeds).toEqual([0.55, 1, 1, 1, 0.55]);
  const [brute] = lineUp(game, [3], "brute");
  game.fire();
  expect(pinSpeed(brute, 0.1)).toBe(1);
});

test("plasma marks one heavy enemy; the mark is spent once, then rests 12 s", () => {
  const game = firingRange("plasma");
  const run = game.state;
  const [near, , nearest] = lineUp(game, [4, 2.6, 7]);
  const [brute] = lineUp(game, [6, 20], "brute");
  game.fire();
  expect(run.plasmaCombo).toEqual({ target: brute.id, until: 4, readyAt: 0 });
  run.time = 3;
  expect(plasmaComboTargets(run, brute, () => true)).toEqual([brute, nearest, near]);
  expect(plasmaComboTargets(run, brute, () => true)).toEqual([]);
  const marks = [14.9, 15].map((time) => {
    run.time = time;
    game.fire();
    return run.plasmaCombo?.until;
  });
  expect(marks).toEqual([0, 19]);
});

test("flame cut short by a wall 4 m away lights the ground only at 3 m", () => {
  const game = firingRange("flamethrower");
  game.wallSight.setWalls([{ x: 0, z: 4.5, w: 20, d: 1 }]);
  game.fire();
  expect(game.state.groundFire?.patches).toMatchObject([{ x: 0, z: 3, source: "flame" }]);
});
