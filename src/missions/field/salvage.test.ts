import { expect, test } from "vitest";
import {
  createStillStreet,
  enemyAt,
  enterWave,
  mountRide,
  placeHero,
  playStorable,
  playUntil,
  standEnemy,
} from "../../../tests/empty-street";
import { quietRun } from "../../../tests/radio-fixtures";
import { createHeadlessGame } from "../../app/quiet/headless";
import { advanceSalvage, detourAlarmTarget, isValidSalvage, type SalvageCache, salvageObjective } from "./salvage";

test("each district hides its cache at another place of the long street", () => {
  const caches = [0, 1, 2, 3, 4].map((district) => createHeadlessGame({ district }).state.detour);
  expect(caches).toMatchObject([-34, 34, -28, 28, -34].map((z) => ({ x: 0, z, phase: "dormant" })));
});

test("the cache shows up in the fourth wave, sounds its alarm and pays what fits", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  const { detour: cache } = run;
  if (!cache) throw new Error("No cache");
  placeHero(game, cache);
  playStorable(game, 0.5);
  expect([cache.phase, salvageObjective(run)]).toEqual(["dormant", null]);

  enterWave(game, 3);
  run.weaponRack = { machinegun: 300 };
  mountRide(game, "motorcycle");
  playStorable(game, 0.5);
  expect([cache.phase, salvageObjective(run)]).toMatchObject(["available", { step: "vehicle", progress: null }]);
  run.player.vehicle = null;
  game.updatePlayerFixture();
  const near = standEnemy(game, "walker", { x: 0, z: cache.z + 3.3 });
  playStorable(game, 0.5);
  expect(cache.phase).toBe("available");
  near.z = cache.z + 15;
  game.enemyBodies.get(near.id)?.setPosition({ x: 0, y: near.z });
  playStorable(game, 0.1);
  expect(cache).toMatchObject({ phase: "opening", ids: [near.id] });

  const { score } = run;
  expect(playUntil(game, () => cache.phase === "complete")).toBeCloseTo(6, 0);
  expect([run.score - score, run.weaponRack]).toMatchObject([810, { machinegun: 360, rocket: 3 }]);
  expect(playUntil(game, () => cache.alarm === 0)).toBeCloseTo(4, 1);
  expect(cache.ids).toEqual([]);
  expect(toasts.filter((text) => /SALVAGE|CACHE/.test(text))).toEqual([
    "REQUIRED SALVAGE / 90 MG ROUNDS + 3 ROCKETS / ALARM RISK",
    "CACHE ALARM / CLEAR THE RING TO FINISH",
    "SALVAGE SECURED / 60 MG ROUNDS / 3 ROCKETS / 810 SCORE",
  ]);
});

const cacheHere = { x: 0, z: 0, phase: "available", tracked: true, progress: 0, alarm: 0, ids: [] } as const;

test("the alarm draws the first six who are idle", () => {
  const cache: SalvageCache = { ...cacheHere, ids: [] };
  const run = { ...quietRun(), wave: 3, detour: cache };
  run.zombies = [19, 18, 17, 16, 15, 14, 13, 12, 5].map((x, at) => enemyAt("runner", x, 0, { id: at + 1 }));
  run.zombies[0].stagger = 1;
  run.zombies[2].kind = "brute";
  expect(advanceSalvage(run, 0.1, () => true)).toBe("alarm");
  expect(cache.ids).toEqual([2, 4, 5, 6, 7, 8]);
  const [staggered, drawn] = run.zombies;
  expect([staggered, drawn].map((enemy) => detourAlarmTarget(run, enemy))).toEqual([undefined, cache]);
  drawn.x = 2.9;
  expect(detourAlarmTarget(run, drawn)).toBeUndefined();
});

test("nobody opens the cache with somebody in tow", () => {
  const run = { ...quietRun(), wave: 3, detour: { ...cacheHere, ids: [] } };
  const exit = { x: 30, z: 0 };
  run.rescue = { x: 1, z: 0, angle: 0, exit, phase: "escort", path: [], progress: 0, blocked: "" };
  expect(advanceSalvage(run, 0.1, () => true)).toBeUndefined();
});

const emptied = { ...cacheHere, phase: "complete", tracked: false, progress: 6 };

test.each<[boolean, object]>([
  [true, { ...cacheHere, phase: "opening", progress: 2, alarm: 8, ids: [3] }],
  [false, { ...cacheHere, phase: "opening", progress: 2, ids: [3] }],
  [false, { ...cacheHere, alarm: 1 }],
  [false, { ...cacheHere, phase: "dormant" }],
  [true, { ...emptied, reward: { machinegun: 60, rocket: 2, score: 850 } }],
  [false, { ...emptied, reward: { machinegun: 60, rocket: 2, score: 750 } }],
  [false, { ...emptied, reward: { machinegun: 60.5, rocket: 2, score: 849 } }],
  [false, emptied],
])("%s: %j can be stored", (valid, record) => {
  expect(isValidSalvage(record)).toBe(valid);
});
