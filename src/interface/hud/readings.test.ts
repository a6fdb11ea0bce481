import { expect, test } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import { createRun, type PlayerState, type RunState } from "../../core/run-state";
import { clockText, divineStatus, hudMeters, meterReading } from "./meters";
import { edgePointer } from "./pointers";
import { bossReading } from "./refresh";
import { objectiveCategory } from "./tracker";
import { weaponLines } from "./weapon-panel";

function runWith(player: Partial<PlayerState>): RunState {
  const run = createRun();
  Object.assign(run.player, player);
  return run;
}

test.each([
  [12.2, 75, false, { value: "13 / 75", low: true }],
  [15.1, 75, false, { value: "16 / 75", low: false }],
  [65.4, 120, true, { value: "01:06", current: 66, maximum: 120 }],
  [130, 100, false, { value: "100 / 100", fraction: 1 }],
  [Number.NaN, 100, false, { value: "0 / 100", fraction: 0 }],
  [40, Number.POSITIVE_INFINITY, false, { value: "0 / 0", fraction: 0 }],
])("a meter at %d of %d", (value, maximum, clock, reading) => {
  expect(meterReading("HP", value, maximum, clock)).toMatchObject(reading);
});

test("the run's clock counts whole seconds and outgrows two digits", () => {
  expect([425.9, 6000].map(clockText)).toEqual(["07:05", "100:00"]);
});

test("a rider's meters are armor and fuel, and only the motorcycle has a rescue", () => {
  const tank = runWith({ vehicle: { kind: "tank", armor: 50, time: 9.5 } });
  expect(hudMeters(tank)).toMatchObject({
    primary: { label: "TANK ARMOR", current: 50 },
    secondary: { label: "FUEL", value: "00:10" },
  });
  expect(divineStatus(tank)).toBeNull();
  const bike = runWith({ vehicle: { kind: "motorcycle", armor: 50, time: 9, divineUsed: true } });
  expect(divineStatus(bike)?.text).toBe("0/1");
});

test.each<[Partial<PlayerState>, object]>([
  [{}, { name: "ASSAULT RIFLE", ammo: "UNLIMITED", detail: "SINGLE TARGET / 24m" }],
  [
    { weapon: "transitioner", transition: 4.2 },
    { name: "5-SPEED\nDE-TRANSITIONER", ammo: "3 CELLS", detail: "3 / RAIL" },
  ],
  [
    { weapon: "plasma", ammo: 900 },
    { rarity: "FIELD ACQUIRED", ammo: "900 AMMO" },
  ],
  [{ vehicle: { kind: "tank", armor: 9, time: 9 } }, { rarity: "HEAVY SUPPORT", ammo: "FUEL POWERED" }],
  [{ vehicle: { kind: "motorcycle", armor: 9, time: 9 } }, { detail: "LIGHT RAYS / PULSE 9s" }],
])("the weapon panel of %j", (player, lines) => {
  expect(weaponLines(runWith(player), false)).toMatchObject(lines);
});

test("the launcher's blast is as wide as its warhead makes it", () => {
  const run = runWith({ weapon: "rocket", ammo: 9 });
  expect(weaponLines(run, false).detail).toBe("5m BLAST / 30m");
  run.weaponKits = ["rocket-wide"];
  expect(weaponLines(run, false)).toMatchObject({ rarity: "FRAGMENTATION", detail: "6.25m BLAST / 30m" });
});

test("the boss bar counts his arrival down, then his health", () => {
  const run = createRun();
  expect(bossReading(run)).toBeUndefined();
  run.zombies.push(enemyAt("boss", 0, 0, { hp: 299.2, maxHp: 900 }));
  expect(bossReading(run)).toMatchObject({ stage: "last-stand", value: "300" });
  run.bossArrival = { x: 0, z: 0, time: 1.2 };
  expect(bossReading(run)).toEqual({ stage: "arrival", fraction: expect.closeTo(0.6), value: "2s" });
  run.bossArrival.time = 0;
  expect(bossReading(run)).toEqual({ stage: "arrival", fraction: 1, value: "" });
});

test.each([
  [2640, 360, { x: 1220, y: 360, angle: 0, inside: false }],
  [640, 360, { x: 640, y: 360, inside: true }],
  [640, 1360, { x: 640, y: 580, angle: Math.PI / 2, inside: false }],
])("the pointer to (%d, %d)", (x, y, pointer) => {
  expect(edgePointer(x, y, 1280, 720)).toMatchObject(pointer);
});

test.each([
  ["ammo", "350 score", "RESUPPLY"],
  ["relay", "350 score", "REQUIRED / RELAY"],
  ["evac", "350 score", "REQUIRED / RESCUE"],
  ["memory", "", "BEFORE THE OUTBREAK / OPTIONAL RECORD"],
  ["relay", "", "REQUIRED RESCUE"],
] as const)("the category of %s with the reward %j", (marker, reward, category) => {
  expect(objectiveCategory(marker, reward)).toBe(category);
});
