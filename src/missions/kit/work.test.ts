import { expect, test } from "vitest";
import { createEmptyStreet } from "../../../tests/empty-street";
import { addEnemy, quietRun, seatIn } from "../../../tests/radio-fixtures";
import { advanceWork, escortSight, isScanDue, workBlocker } from "./work";

test("a planner tries at once and then once a period", () => {
  const game = createEmptyStreet();
  expect([1, 1, 1, 1].map((dt) => isScanDue(game, "relay", 2, dt))).toEqual([true, false, true, false]);
});

test("the first reason that stops the work is the one told", () => {
  const run = quietRun();
  const reason = (x: number, inSight: boolean) =>
    workBlocker(run, { x, z: 0 }, { radius: 3, threat: 3 }, () => inSight);
  expect(reason(2, true)).toBe("");
  addEnemy(run, "cycler", 3);
  expect([reason(2, true), reason(2, false), reason(4, false)]).toEqual(["threat", "path", "distance"]);
  seatIn(run, "motorcycle");
  expect(reason(4, false)).toBe("vehicle");
});

test("work ends exactly on its length, and a long frame or a blocked one is no short cut", () => {
  const work = { progress: 0, blocked: "threat" };
  expect([advanceWork(work, 5, 1), work.progress]).toEqual([false, 0]);
  work.blocked = "";
  expect(Array.from({ length: 10 }, () => advanceWork(work, 5, 1)).indexOf(true)).toBe(9);
  expect(work.progress).toBe(1);
});

test("a person sees along the street but not into a building", () => {
  const game = createEmptyStreet();
  const clear = escortSight(game);
  const hero = game.state.player;
  expect([clear(hero, { x: hero.x, z: hero.z - 3 }), clear(hero, game.navigationObstacles[0])]).toEqual([true, false]);
});
