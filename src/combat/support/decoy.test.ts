import { expect, test, vi } from "vitest";
import { createStillStreet, placeHero, playStorable, reopen, standEnemy, standRow } from "../../../tests/empty-street";
import { planarDistance } from "../../core/geometry";
import { memoryStorage } from "../../core/saves/storage";
import { decoyTarget, isValidDecoy } from "./decoy";

test("two decoys a run, one at a time, each for the eight nearest idle walkers", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  const walkers = standRow(game, 12, { x: 0, z: -13 });
  standEnemy(game, "charger", { x: 2, z: -3 });
  standEnemy(game, "runner", { x: 0, z: 2.5 });
  const lureAndWait = (seconds: number) => {
    Object.assign(run.player, { angle: Math.PI });
    game.action("lure");
    playStorable(game, seconds);
    return run.zombies.filter((enemy) => decoyTarget(run, enemy));
  };
  expect(lureAndWait(0.6)).toEqual([]);
  expect(lureAndWait(8)).toEqual(walkers.slice(4));
  expect(lureAndWait(0.1)).toEqual([]);
  expect(lureAndWait(8.7)).toEqual([]);
  lureAndWait(0);
  const thrown = "NOISE DECOY / MOVE AWAY FROM THE SIGNAL";
  const refused = "DECOY ALREADY ACTIVE";
  expect(toasts.filter((text) => text.includes("DECOY"))).toEqual([thrown, refused, refused, thrown, "NO DECOYS LEFT"]);
});

test("a lured walker out of the hero's sight stays at the decoy until it ends", () => {
  const { game } = createStillStreet();
  const run = game.state;
  vi.mocked(game.moveEnemies).mockRestore();
  const walker = standEnemy(game, "walker", { x: 0, z: -8 });
  const decoy = { x: 0, z: -3 };
  game.action("lure");
  playStorable(game, 0.7);
  placeHero(game, { x: 23, z: 30.7 });
  playStorable(game, 2.5);
  expect(game.fuelSight(walker, run.player)).toBe(false);
  for (let second = 0; second < 5; second++) {
    playStorable(game, 1);
    expect(planarDistance(walker, decoy)).toBeLessThan(1);
  }
  playStorable(game, 2.5);
  expect(planarDistance(walker, decoy)).toBeGreaterThan(2);
});

test("a charger's wind-up, a rocket, a burning drum and a lure go on after a reload with their time left", () => {
  const storage = memoryStorage();
  const { game: before } = createStillStreet({ storage });
  standRow(before, 6, { x: 1, z: -12 });
  before.action("lure");
  playStorable(before, 2);
  const charger = standEnemy(before, "charger", { x: 0, z: 14 });
  charger.intent = { kind: "charge", phase: "windup", time: 0.5, heading: Math.PI / 2, x: 9, z: 14, hit: false };
  before.state.fuelDrums = [{ id: 0, x: -2, z: -9, hp: 0, phase: "burning", fuse: 0.9 }];
  before.queueBlast(-20, 2, 0.7, 5, 840, "rocket", before.state.player);
  before.pause();

  const game = reopen(storage);
  const run = game.state;
  const running = {
    windup: () => run.zombies.some((enemy) => enemy.intent?.phase === "windup" && enemy.id === charger.id),
    rocket: () => game.blasts.length > 0,
    drum: () => run.fuelDrums?.[0].phase === "burning",
    lure: () => run.zombies.some((enemy) => decoyTarget(run, enemy)),
  };
  const start = run.time;
  const endings = Object.values(running).map((goesOn) => {
    while (goesOn() && run.time < start + 9) playStorable(game, 1 / 60);
    return run.time - start;
  });
  expect(endings).toEqual([0.5, 0.7, 0.9, 6.65].map((seconds) => expect.closeTo(seconds, 1)));
  expect(run.fuelDrums?.[0].phase).toBe("spent");
});

test.each([{ age: 0.3 }, { remaining: 2 }, { age: 8.7 }, { fromZ: 50 }, { ids: [3, 3] }])("refuses %j", (fault) => {
  const decoy = { remaining: 1, age: 1, x: 0, z: 0, fromX: 0, fromZ: 5, ids: [3] };
  expect([isValidDecoy(decoy), isValidDecoy({ ...decoy, ...fault })]).toEqual([true, false]);
});
