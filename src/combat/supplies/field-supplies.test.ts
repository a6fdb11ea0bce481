import { expect, test } from "vitest";
import { createStillStreet, enemyAt, layPickup, mountRide, playStorable } from "../../../tests/empty-street";
import type { WrackfenGame } from "../../core/game";
import { planarDistance, ringPoints } from "../../core/geometry";
import { createRun } from "../../core/run-state";
import { brokenRule } from "../../core/saves/valid-run";
import { AccessGrid } from "../../core/street/access-grid";
import { isOnScreen } from "../../core/street/street-view";
import { holdWeapon } from "../weapons/loadout";
import { grantBossReserves, stageFinaleAid } from "./field-supplies";
import { ammoObjective, medicalObjective } from "./supply-hints";
import { findSupplySpot, isSupplyReachable, threatAt } from "./supply-spots";

const fullRack = { machinegun: 360, plasma: 240, rocket: 24, flamethrower: 350 };
const openStreet = { grid: new AccessGrid([]), visible: () => true };

/** Lets only the director's time pass; with `clear`, what it lays is gone at once. Answers the toasts by second. */
function direct(game: WrackfenGame, toasts: string[], seconds: number, clear = false): [number, string][] {
  const log: [number, string][] = [];
  for (let left = seconds; left > 0; left -= 0.5) {
    game.state.time += 0.5;
    game.dropTimer += 0.5;
    game.updateFieldSupplies(0.5);
    expect(brokenRule(game.state)).toBeUndefined();
    for (const toast of toasts.splice(0))
      log.push([game.state.time, toast.replace(/^FIELD SUPPLIES . | . MARKED$/g, "")]);
    if (clear) game.state.pickups = [];
  }
  return log;
}

test("a hurt hero gets a medkit on screen once its clock has run, and no second while he can reach it", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  run.weaponRack = { ...fullRack };
  run.player.hp = 50;
  expect(direct(game, toasts, 47)).toEqual([]);
  game.state.pickups = [];
  playStorable(game, 4);
  expect(toasts.splice(0)).toContain("FIELD SUPPLIES / MEDKIT / MARKED");
  const [medkit] = run.pickups;
  expect(planarDistance(medkit, run.player)).toBeCloseTo(5);
  expect(isOnScreen(game.graphics.camera, medkit.x, medkit.z, 0.6)).toBe(true);
  expect(medicalObjective(run)).toMatchObject({ marker: "ammo", target: medkit, distance: 5 });
  expect(direct(game, toasts, 100)).toEqual([]);
});

test.each([
  { district: 0, wave: 0, rack: {}, kinds: ["PLASMA", "ROCKET LAUNCHER", "FLAMETHROWER", "PLASMA"] },
  { district: 0, wave: 0, rack: { plasma: 10, rocket: 2 }, kinds: ["FLAMETHROWER", "FLAMETHROWER"] },
  { district: 2, wave: 2, rack: {}, kinds: ["PLASMA", "PLASMA", "ROCKET LAUNCHER", "PLASMA"] },
])("heavy ammunition rotates: %j", ({ district, wave, rack, kinds }) => {
  const { game, toasts } = createStillStreet({ district });
  Object.assign(game.state, { wave, pacing: undefined, weaponRack: { machinegun: 360, ...rack } });
  const log = direct(game, toasts, 115, true);
  expect(log.map(([, items]) => items).slice(0, kinds.length)).toEqual(kinds);
  expect(log[0][0]).toBeGreaterThanOrEqual(36);
});

test("cell and shield keep their cooldowns; a rider gets nothing", () => {
  const { game, toasts } = createStillStreet({ district: 1 });
  Object.assign(game.state, { wave: 1, pacing: undefined });
  Object.assign(game.state.player, { cells: 0, shield: 0 });
  const log = direct(game, toasts, 320, true);
  const times = (item: string) => log.filter(([, items]) => items.includes(item)).map(([time]) => time);
  for (const [item, first, gap] of [
    ["CELL", 150, 150],
    ["SHIELD", 120, 96],
  ] as const) {
    const [one, two] = times(item);
    expect(one - first).toBeGreaterThanOrEqual(0);
    expect(one - first).toBeLessThanOrEqual(3);
    expect(two - one - gap).toBeGreaterThanOrEqual(0);
    expect(two - one - gap).toBeLessThanOrEqual(3);
  }
  mountRide(game, "car");
  expect(direct(game, toasts, 60, true)).toEqual([]);
});

test.each([
  { weaponAt: 0, cells: 3, crateAt: 0, laid: ["PLASMA"] },
  { weaponAt: 200, cells: 0, crateAt: 0, laid: ["1 DE-TRANSITIONER CELL"] },
  { weaponAt: 200, cells: 3, crateAt: 160, laid: [] },
  { weaponAt: 200, cells: 3, crateAt: 140, laid: ["MG AMMO"] },
])("the crate waits for all other ammunition, and for 60 s: %j", ({ weaponAt, cells, crateAt, laid }) => {
  const { game, toasts } = createStillStreet({ district: 1 });
  const fieldSupplies = { weaponAt, medicalAt: 0, cellAt: 0, rotation: 0 };
  Object.assign(game.state, { time: 200, ammoResupplyAt: crateAt, fieldSupplies });
  game.state.player.cells = cells;
  game.dropTimer = 24;
  expect(direct(game, toasts, 0.5).map(([, items]) => items)).toEqual(laid);
});

test("a needed supply out of reach is brought nearer, not doubled", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  Object.assign(run, { time: 40, weaponRack: { machinegun: 360 } });
  const rockets = layPickup(game, "rocket", { x: 0, z: 25 }, { supplyAmmo: 12 });
  expect(direct(game, toasts, 1)).toEqual([[40.5, "ROCKET LAUNCHER"]]);
  expect(run.pickups).toEqual([rockets]);
  expect(ammoObjective(run)).toMatchObject({
    distance: 6,
    detail: "Recover 12 rounds of judgment rocket launcher. Walk over the marked supply.",
  });
});

test("in the relief stage strays come to the hero without waiting for a clock", () => {
  const { game, toasts } = createStillStreet({ district: 1 });
  const run = game.state;
  Object.assign(run, { wave: 1, pacing: undefined });
  Object.assign(run.player, { hp: 64, cells: 0 });
  const strays = [layPickup(game, "health", { x: 0, z: 30 }), layPickup(game, "transitioner", { x: 30, z: 0 })];
  expect(direct(game, toasts, 1)).toEqual([[0.5, "MEDKIT + DE-TRANSITIONER / RECOVERY ROUTE MARKED"]]);
  expect(planarDistance(strays[0], strays[1])).toBeCloseTo(10);
});

test("threat counts nearness, weight, attacks and the way there", () => {
  const run = createRun();
  const slam = { kind: "slam", phase: "windup", time: 1, heading: 0, x: 20, z: 0, hit: false } as const;
  run.zombies = [enemyAt("walker", 0, 20), enemyAt("founder", 0, 20), enemyAt("brute", 20, 3, { intent: slam })];
  expect(threatAt(run, { x: 1.75, z: 20 })).toBeCloseTo(0.25);
  expect(threatAt(run, { x: 20, z: 0 })).toBeCloseTo(0.25 * 4 * 2 + 8);
  run.zombies = [enemyAt("boss", 0, 13), enemyAt("walker", 1, 13)];
  expect(isSupplyReachable(run, { x: 0, z: 21 }, openStreet)).toBe(false);
  expect(isSupplyReachable(run, { x: 0, z: -11 }, openStreet)).toBe(true);
});

test("a spot is sought away from the horde, then farther out, then not at all", () => {
  const run = createRun();
  const search = { radii: [6], offset: 0 };
  const distanceOfSpot = () => planarDistance(findSupplySpot(run, openStreet, search) ?? run.player, run.player);
  run.zombies = [enemyAt("brute", 0, -1)];
  expect(findSupplySpot(run, openStreet, search)?.z).toBeGreaterThan(4);
  run.zombies = ringPoints(run.player, [6]).map(({ x, z }) => enemyAt("walker", x, z));
  run.zombies.push(...run.zombies);
  expect(distanceOfSpot()).toBeGreaterThanOrEqual(12);
  run.zombies = ringPoints(run.player, [6, 14]).map(({ x, z }) => enemyAt("brute", x, z));
  expect(distanceOfSpot()).toBe(0);
});

test("two supplies don't both take the safest spot", () => {
  const run = createRun();
  run.zombies = [enemyAt("walker", run.player.x, run.player.z + 1)];
  const safest = findSupplySpot(run, openStreet, { radii: [8], offset: 0 });
  if (!safest) throw new Error("There is no spot");
  run.pickups = [{ id: 1, kind: "shield", ...safest, age: 0 }];
  const next = findSupplySpot(run, openStreet, { radii: [8], offset: 8 });
  expect(next && planarDistance(next, safest)).toBeGreaterThan(1.2);
});

test("the finale tops up the rack and lays its aid even off screen", () => {
  const { game } = createStillStreet();
  const run = game.state;
  run.weaponRack = { rocket: 20 };
  holdWeapon(run, "machinegun", 100);
  expect(grantBossReserves(run)).toEqual({ machinegun: 280, rocket: 24 });
  expect([run.player.weapon, run.player.ammo, run.weaponRack.machinegun]).toEqual(["rocket", 24, 280]);
  layPickup(game, "plasma", { x: 0, z: 40 });
  const aid = stageFinaleAid(
    run,
    game.supplyAccess,
    () => game.nextId++,
    () => false,
  );
  expect(aid).toEqual({ kit: true, weapon: "plasma" });
  expect(run.pickups.map((pickup) => Math.round(planarDistance(pickup, run.player)))).toEqual([9, 7]);
  expect(brokenRule(run)).toBeUndefined();
});

test("the ammunition hint goes out of its way for a cell, but only along the street", () => {
  const { game } = createStillStreet();
  const run = game.state;
  const crate = layPickup(game, "machinegun", { x: 0, z: 8 }, { ammoSupply: true });
  const cell = layPickup(game, "transitioner", { x: 0, z: 20 }, { supplyAmmo: 1 });
  expect(ammoObjective(run)?.target).toBe(crate);
  run.player.cells = 0;
  expect(ammoObjective(run)?.target).toBe(cell);
  expect(ammoObjective(run, undefined, (pickup) => (pickup === cell ? 19 : 3))?.target).toBe(crate);
});
