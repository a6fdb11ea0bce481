import { expect, test, vi } from "vitest";
import { createEmptyStreet, enemyAt, layPickup, standEnemy, standRow } from "../../../tests/empty-street";
import { advance, steer } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { createRun, equipWeapon } from "../../core/run-state";
import { grantWeapon } from "./loadout";
import { shouldAutoTransition } from "./transitioner";

function armedGame(controlMode: "simple" | "advanced" = "advanced"): WrackfenGame {
  const game = createEmptyStreet({ settings: { controlMode } });
  grantWeapon(game.state, "machinegun", 100);
  equipWeapon(game.state.player, "transitioner");
  return game;
}

test("five gears held for 8 s cost a cell and give the old weapon back", () => {
  const game = armedGame();
  const { player } = game.state;
  const banner = vi.fn();
  game.ui.banner = banner;
  steer(game, { x: 0, z: 0 }, true);
  advance(game, 7.95);
  expect(player).toMatchObject({ weapon: "transitioner", cells: 3 });
  expect(game.transitionShots).toBeGreaterThan(40);
  advance(game, 0.1);
  expect(player).toMatchObject({ weapon: "machinegun", ammo: 100, cells: 2, transition: 0 });
  expect(player.transitionCooldown).toBeCloseTo(5, 1);
  expect(equipWeapon(player, "transitioner")).toBe(false);
  expect(banner.mock.calls.map(([text]) => text)).toEqual([
    "SPEED 2 / SHREDDER",
    "SPEED 3 / RAIL",
    "SPEED 4 / CHAIN STORM",
    "FIFTH GEAR\nFULL DE-TRANSITION",
  ]);
});

test("simple controls charge by themselves and rotate on after the pulse", () => {
  const game = armedGame("simple");
  grantWeapon(game.state, "rocket", 5);
  advance(game, 8.1);
  expect(game.state.player).toMatchObject({ weapon: "rocket", ammo: 5, cells: 2 });
  expect(game.state.weaponRack?.machinegun).toBe(100);
});

test.each([
  [0, 280, 14],
  [2, 285, 14],
  [4, 440, 14],
  [6, 190, 12],
])("at %d s of charge a shot takes %d and hurts %d of a file of 14", (transition, taken, hurt) => {
  const game = armedGame();
  Object.assign(game.state.player, { transition, angle: 0, z: 0 });
  game.wallSight.setWalls([]);
  const file = Array.from({ length: 14 }, (_, place) => standEnemy(game, "armored", { x: 0, z: 2 + place }));
  game.fire();
  expect(file[0].maxHp - file[0].hp).toBe(taken);
  expect(file.map(({ hp, maxHp }) => hp < maxHp)).toEqual(file.map((_, place) => place < hurt));
});

test("the chain storm leaves the gun towards whom it points at, and goes on to the nearest", () => {
  const beam = vi.fn();
  const game = createEmptyStreet({ watch: { graphics: { beam } } });
  const { player } = game.state;
  game.wallSight.setWalls([]);
  Object.assign(player, { x: 0, z: 0, angle: 0, weapon: "transitioner", transition: 6 });
  for (const z of [-3, -2, 9, 12]) standEnemy(game, "armored", { x: 0, z });
  game.fire();
  expect(beam.mock.calls.map(([, fromZ, , toZ]) => [fromZ, toZ])).toEqual([
    [0, 9],
    [9, -2],
    [-2, -3],
    [-3, 12],
  ]);
});

test("the pulse kills all round and far ahead, through walls; the boss only bleeds", () => {
  const game = armedGame();
  Object.assign(game.state.player, { angle: 0, z: 0 });
  game.wallSight.setWalls([{ x: 0, z: 5, w: 9, d: 1 }]);
  standEnemy(game, "armored", { x: 0, z: 30 });
  standEnemy(game, "brute", { x: 0, z: -11 });
  standEnemy(game, "walker", { x: 13 * Math.sin(1), z: 13 * Math.cos(1) });
  standEnemy(game, "boss", { x: 5, z: 0 });
  game.hyperlash();
  expect(game.state.zombies).toMatchObject([
    { kind: "walker", hp: 1e4 },
    { kind: "boss", hp: 6500 },
  ]);
});

test.each([
  { charge: 0, held: false, cells: 3, transitionCooldown: 0 },
  { charge: 0.9, held: false, cells: 3, transitionCooldown: 5 },
  { charge: 0.9, held: true, cells: 2, transitionCooldown: 5 },
  { charge: 3, held: false, cells: 2, transitionCooldown: 5 },
])("whichever way he lays it down, the charge has its price: %j", ({ charge, held, ...price }) => {
  const ways = { "cycle-weapon": "machinegun", rifle: "rifle", secondary: "chainsaw", vehicle: "machinegun" } as const;
  for (const [name, weapon] of Object.entries(ways)) {
    const game = armedGame();
    game.state.player.transition = charge;
    game.nearbyVehicle = layPickup(game, "car", game.state.player);
    steer(game, { x: 0, z: 0 }, held);
    game.action(name as keyof typeof ways);
    expect(game.state.player).toMatchObject({ weapon, transition: 0, ...price });
    expect(game.state.weaponRack?.machinegun).toBe(100);
  }
});

test.each([
  { cells: 3, hp: 100, walkers: 6, raised: true },
  { cells: 3, hp: 100, walkers: 5, raised: false },
  { cells: 3, hp: 30, walkers: 3, raised: true },
  { cells: 1, hp: 100, walkers: 6, raised: false },
  { cells: 1, hp: 30, walkers: 6, raised: true },
  { cells: 0, hp: 30, walkers: 6, raised: false },
])("the automatic raise saves the last cell: %j", ({ cells, hp, walkers, raised }) => {
  const run = createRun();
  run.phase = "playing";
  Object.assign(run.player, { cells, hp });
  const threats = Array.from({ length: walkers }, () => enemyAt("walker", 0, 0));
  expect(shouldAutoTransition(run, threats)).toBe(raised);
});

test("the automatic raise leaves a weapon that the player has just chosen in his hands", () => {
  const game = createEmptyStreet({ settings: { controlMode: "simple", autoRotateWeapons: false } });
  standRow(game, 6, { x: 0, z: game.state.player.z + 6 });
  game.action("rifle");
  advance(game, 11.9);
  expect(game.state.player.weapon).toBe("rifle");
  advance(game, 0.5);
  expect(game.state.player.weapon).toBe("transitioner");
});
