import { expect, test } from "vitest";
import { fullRun } from "../../../tests/full-run";
import { isRecord } from "./fields";
import { brokenRule, isValidRun } from "./valid-run";

function runWith(path: string, value: unknown): unknown {
  const run = fullRun();
  const steps = path.split(".");
  const holder = steps.slice(0, -1).reduce((at, step) => Object(at)[step], run);
  Object.assign(holder, { [steps[steps.length - 1]]: value });
  return run;
}

function pathsOf(value: unknown, prefix = ""): string[] {
  if (!isRecord(value) && !Array.isArray(value)) return [];
  return Object.entries(value).flatMap(([key, field]) => [prefix + key, ...pathsOf(field, `${prefix}${key}.`)]);
}

test("a busy run is sound, also as stored text, up to 350 enemies", () => {
  expect(brokenRule(fullRun())).toBeUndefined();
  expect(brokenRule(JSON.parse(JSON.stringify(fullRun(350))))).toBeUndefined();
  expect(brokenRule(fullRun(351))).toBe("zombies");
});

test.each<[string, unknown]>([
  ["phase", "ready"],
  ["phase", "dead"],
  ["phase", "upgrade"], // after the last wave there is none
  ["district", 5],
  ["difficulty", null],
  ["difficulty", "constructor"],
  ["player", undefined],
  ["player.hp", 0],
  ["player.hp", 101],
  ["player.previousWeapon", "transitioner"],
  ["player.vehicle", { kind: "car", time: 5, armor: 5, divineUsed: true }],
  ["player.vehicle", { kind: "car", time: 5, armor: 5, reinforced: true }],
  ["upgrades.speed", 5.1],
  ["weaponRack.rifle", 0],
  ["weaponRack.transitioner", 1],
  ["weaponRack.plasma", 241],
  ["zombies.7.id", 0],
  ["zombies.7.id", 2.5],
  ["zombies.7.x", Number.NaN],
  ["zombies.0.kind", "brute"], // leaves an order without its Warden
  ["zombies.1.suppression.cooldown", 0.4],
  ["zombies.2.kind", "walker"],
  ["zombies.2.intent.phase", "active"],
  ["zombies.2.intent.phase", "recover"], // only the wind-up may last 2.3 s
  ["zombies.3.intent.hit", true],
  ["zombies.3.intent.time", 1.5],
  ["zombies.4.intent.kind", "charge"],
  ["zombies.4.intent.interrupted", undefined],
  ["zombies.4.intent.disruption", 89],
  ["zombies.5.kind", "cycler"],
  ["pickups.0.id", 7],
  ["pickups.0.supplyAmmo", 1],
  ["pickups.1.supplyAmmo", 25],
  ["pickups.1", { id: 99, kind: "machinegun", x: 0, z: 0, age: 0, ammoSupply: true }],
  ["pickups", Array.from({ length: 81 }, (_, index) => ({ id: 99 + index, kind: "health", x: 0, z: 0, age: 0 }))],
  ["runtime.airTarget.x", 47],
  ["runtime.blasts.0.time", 0.5],
  ["runtime.blasts.1.focused", true],
  ["runtime.blasts.1", { x: 0, z: 0, time: 1, radius: 1, damage: 1, kind: "grenade", fromX: 0 }],
  ["missionMemories", ["quarro-bench"]],
  ["fieldSupplies.weaponAt", 101],
  ["bossReservesGranted", true],
  ["fuelDrums.1.id", 0],
  ["fuelDrums.1.hp", 1],
  ["divinePending.targetIds", [8]],
  ["divinePending.stage", 2],
  ["divinePending.angelIds", undefined],
  ["relay.remaining", 44],
  ["rescue.wobbinWork", 2.1],
  ["rescue.task.kind", "shutter"],
  ["rescue.task.workshop", true],
  ["rescue.phase", "waiting"],
  ["wardenCampaignNotice", true],
])("refuses %s of %j, and names the field", (path, value) => {
  expect(brokenRule(runWith(path, value))).toBe(path.split(".")[0]);
});

test.each<[string, unknown, string]>([
  ["waveKills", 419, "bossArrival"],
  ["player.vehicle", { kind: "motorcycle", time: 5, armor: 5, divineUsed: true }, "divinePending"],
])("%s of %j does not go with %s", (path, value, field) => {
  expect(brokenRule(runWith(path, value))).toBe(field);
});

test("an upgrade is never chosen in the middle of a divine rescue", () => {
  const run = { ...fullRun(), phase: "upgrade", wave: 3, pacing: undefined, bossArrival: undefined };
  expect(brokenRule(run)).toBe("divinePending");
  expect(brokenRule({ ...run, divinePending: undefined })).toBeUndefined();
});

test("nonsense in any place is refused without an error", () => {
  for (const value of [null, 7, "run", [], {}]) expect(isValidRun(value)).toBe(false);
  const unprintable = { valueOf: 1, toString: 1 };
  for (const path of pathsOf(fullRun())) {
    for (const value of ["nonsense", unprintable, [unprintable]])
      expect(isValidRun(runWith(path, value)), path).toBe(false);
    expect(isValidRun(runWith(path, null)), path).toBe(path === "player.vehicle");
  }
});
