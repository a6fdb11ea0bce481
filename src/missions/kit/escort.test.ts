import { expect, test } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import { addEnemy, person, quietRun, seatIn } from "../../../tests/radio-fixtures";
import { clampNumber, planarDistance, pointAlong } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { crossesBox } from "../../core/street/access-grid";
import type { Sight } from "../../core/street/sight";
import type { RescueTask } from "../rescues/rescue-task";
import {
  advanceEscort,
  createFollower,
  type EscortOptions,
  escortPoints,
  rescueConfig,
  threatensEscort,
} from "./escort";
import { isValidFollower } from "./valid-rescue";

const open: Sight = () => true;

/** Seconds until the person is safe; undefined when that takes more than 15. */
function secondsToSafety(run: RunState, options?: EscortOptions): number | undefined {
  for (let step = 1; step <= 900; step++) if (advanceEscort(run, 1 / 60, open, options) === "saved") return step / 60;
}

function atExit(task?: RescueTask): RunState {
  return { ...quietRun(), rescue: { ...person("escort"), exit: { x: 0, z: 0 }, task } };
}

test("a person joins only a hero on foot, in safety, near and in sight", () => {
  const run = quietRun();
  const patient = person("waiting", 12.5);
  const reason = () => advanceEscort(run, 0.1, () => false, { patient }) ?? patient.blocked;
  expect(reason()).toBe("distance");
  patient.x = 2.5;
  expect(reason()).toBe("path");
  addEnemy(run, "cycler", 5);
  expect([advanceEscort(run, 0.1, open, { patient }), patient.blocked]).toEqual([undefined, "threat"]);
  run.zombies = [];
  expect(advanceEscort(run, Number.NaN, open, { patient })).toBeUndefined();
  expect(advanceEscort(run, 0.1, open, { patient })).toBe("joined");
  seatIn(run, "motorcycle");
  expect(reason()).toBe("vehicle");
});

test("a follower takes the hero's way round a corner, and can be saved at every step", () => {
  const house = { x: 5, z: 5, w: 8, d: 8 };
  const clear: Sight = (from, to) => !crossesBox(house, from, to, 0.3);
  const run = quietRun();
  const patient = createFollower(-2, 0, { x: 10, z: 10 });
  let longestTrail = 0;
  for (let step = 0; step < 900; step++) {
    advanceEscort(run, 1 / 60, clear, { patient });
    if (run.player.x < 10) run.player.x += 0.1;
    else if (run.player.z < 10) run.player.z += 0.1;
    longestTrail = Math.max(longestTrail, patient.path.length);
    expect(clear(patient, patient) && isValidFollower(JSON.parse(JSON.stringify(patient)))).toBe(true);
  }
  expect(longestTrail).toBeGreaterThan(2);
  expect(patient.phase).toBe("complete");
  expect(planarDistance(patient, run.player)).toBeCloseTo(1.8);
  expect(isValidFollower({ ...patient, task: { kind: "power" } })).toBe(false);
});

test("nobody is left behind a hero who brushes round the end of a wall", () => {
  const wall = { x: 5, z: 1.6, w: 8, d: 1.2 };
  const clear: Sight = (from, to) => !crossesBox(wall, from, to, 0.3);
  const [stride, shoulder] = [0.07, 0.48]; // m
  const turnAt = (metres: number) => clampNumber(metres / shoulder, 0, Math.PI / 2);
  const secondCorner = wall.d + (shoulder * Math.PI) / 2;
  for (let start = -6; start < -5.3; start += 0.05) {
    const run = quietRun();
    const hero = Object.assign(run.player, { x: 9 + start, z: 1 - shoulder });
    const patient = Object.assign(createFollower(hero.x - 1.8, hero.z, { x: 30, z: 30 }), { phase: "escort" });
    for (let metres = start; metres < 10; metres += stride) {
      Object.assign(hero, pointAlong(hero, Math.PI / 2 - turnAt(metres) - turnAt(metres - secondCorner), stride));
      advanceEscort(run, 1 / 60, clear, { patient });
      expect(patient.blocked).toBe("");
    }
  }
});

test.each([-2.5, -1.8, 2.5])("whoever is led comes into the ring beside a hero who stops in it at %f m", (x) => {
  const run = atExit();
  const patient = Object.assign(run.rescue ?? person("escort"), { x: -6 });
  run.player.x = x;
  expect(secondsToSafety(run)).toBeLessThan(6);
  expect(planarDistance(patient, run.player)).toBeGreaterThan(0.8);
});

test.each<[RescueTask | undefined, number]>([
  [undefined, 4],
  [{ kind: "shutter" }, 5],
  [{ kind: "power" }, 6],
  [{ kind: "power", workshop: true }, 12],
])("the hold for %j takes %i s and pays once", (task, seconds) => {
  const run = { ...atExit(task), district: 2 };
  run.player.hp = run.upgrades.maxHp - 5;
  expect(secondsToSafety(run, { finish: false })).toBeUndefined();
  expect([secondsToSafety(run), secondsToSafety(run)]).toEqual([seconds, undefined]);
  expect([run.score, run.player.hp]).toEqual([1500, run.upgrades.maxHp]);
});

test("an enemy near the shutter pauses the repair, which is kept", () => {
  const run = atExit({ kind: "shutter" });
  for (let step = 0; step < 20; step++) advanceEscort(run, 1, open);
  const enemy = addEnemy(run, "cycler", -4.3);
  expect(secondsToSafety(run)).toBeUndefined();
  enemy.hp = 0;
  expect(secondsToSafety(run)).toBe(3);
});

test("the medic doesn't leave without his kit", () => {
  const kit = { x: -5, z: 0 };
  const run = atExit({ kind: "medical", kit, collected: false });
  expect(secondsToSafety(run)).toBeUndefined();
  kit.x = -1.5;
  expect(advanceEscort(run, 0.1, open)).toBe("supplied");
  expect(secondsToSafety(run)).toBe(rescueConfig.seconds);
});

test.each([
  [7, ""],
  [5, "threat"],
])("under cover, an enemy at %i m leaves a person at 6 m blocked by %j", (x, blocked) => {
  const run = quietRun();
  const patient = person("escort", 6);
  addEnemy(run, "cycler", x);
  advanceEscort(run, 0.1, open, { patient, coveredAdvance: true });
  expect([patient.blocked, patient.x < 6]).toEqual([blocked, !blocked]);
});

test("only those under way are guarded, a transport more widely", () => {
  const family = { phase: "escort", members: [person("waiting", 20), person("escort", 0)] };
  const run = Object.assign(quietRun(), { rescue: person("complete"), family, convoy: person("escort", 40) });
  const escorts = escortPoints(run);
  const threats = [3.4, 3.5, 20, 45.4].map((x) => threatensEscort(enemyAt("cycler", x, 0), escorts));
  expect(threats).toEqual([true, false, false, true]);
  expect(threatensEscort(enemyAt("founder", 1, 0), escorts)).toBe(false);
  expect(threatensEscort(enemyAt("cycler", 1, 0), escorts, () => false)).toBe(false);
});
