import { expect, test } from "vitest";
import { angleDifference } from "./geometry";
import {
  applyUpgrade,
  createRun,
  damagePlayer,
  equipWeapon,
  grantWaveBonus,
  killQuota,
  restoreWeapon,
  transitionerStage,
} from "./run-state";

test("a new run lies in a real district and survives a save", () => {
  expect(createRun(7)).toMatchObject({ district: 4, difficulty: "survival", phase: "ready" });
  const run = createRun(-1, "story");
  expect(run).toMatchObject({ district: 0, difficulty: "story" });
  expect(JSON.parse(JSON.stringify(run))).toEqual(run);
});

test.each([
  ["damage", { damage: 1.25 }, {}],
  ["fireRate", { fireRate: 1.2 }, {}],
  ["shield", { shieldMax: 110 }, { shield: 110 }],
  ["health", { maxHp: 130 }, { hp: 130 }],
  ["speed", { speed: 1.12 }, {}],
  ["transitioner", {}, { cells: 5 }],
  ["air", {}, { helicopters: 3, planes: 2 }],
  ["regen", { regen: 1 }, {}],
  ["constructor", {}, {}],
])("the choice %s changes only what it promises, in its own run", (choice, upgrades, player) => {
  const fresh = structuredClone(createRun());
  const run = createRun();
  applyUpgrade(run, choice);
  expect(run.upgrades).toEqual({ ...fresh.upgrades, ...upgrades });
  expect(run.player).toEqual({ ...fresh.player, ...player });
  expect(createRun()).toEqual(fresh);
});

test("speed and the wave's healing have a ceiling", () => {
  const run = createRun();
  run.upgrades.speed = 1.6;
  applyUpgrade(run, "speed");
  expect(run.upgrades.speed).toBe(1.7);
  run.player.hp = 80;
  grantWaveBonus(run);
  expect(run.player).toMatchObject({ hp: 92, grenade: 5 });
  grantWaveBonus(run);
  expect(run.player.hp).toBe(100);
});

test.each([
  { damage: 5, lost: 0, shield: 15 },
  { damage: 30, lost: 10, shield: 0 },
  { damage: 500, lost: 100, shield: 0 },
  { damage: -5, lost: 0, shield: 20 },
  { damage: Number.NaN, lost: 0, shield: 20 },
  { damage: Infinity, lost: 0, shield: 20 },
])("$damage damage on 20 shield costs $lost health", ({ damage, lost, shield }) => {
  const player = { ...createRun().player, shield: 20 };
  expect(damagePlayer(player, damage)).toBe(lost);
  expect(player).toMatchObject({ shield, hp: 100 - lost });
});

test("the de-transitioner gives back the weapon held before it", () => {
  const { player } = createRun();
  equipWeapon(player, "shotgun");
  player.ammo -= 7;
  expect(equipWeapon(player, "transitioner")).toBe(true);
  expect(equipWeapon(player, "transitioner")).toBe(false);
  player.transition = 5;
  restoreWeapon(player);
  expect(player).toMatchObject({ weapon: "shotgun", ammo: 53, transition: 0 });
});

test("an empty weapon is not given back", () => {
  const { player } = createRun();
  equipWeapon(player, "axe");
  player.ammo = 0;
  equipWeapon(player, "transitioner");
  restoreWeapon(player);
  expect(player).toMatchObject({ weapon: "rifle", ammo: -1 });
});

test.each([{ cells: 0 }, { transitionCooldown: 0.1 }])("the de-transitioner is refused with %j", (lack) => {
  const player = { ...createRun().player, ...lack };
  expect(equipWeapon(player, "transitioner")).toBe(false);
  expect(player.weapon).toBe("rifle");
});

test("quotas, gears and turns stay within their ranges", () => {
  expect([killQuota(2, 2), killQuota(4, 9), killQuota(-1, -1)]).toEqual([360, 570, 95]);
  expect([-1, 7.99, 8, 20].map(transitionerStage)).toEqual([0, 3, 4, 4]);
  expect(angleDifference(3, -3)).toBeCloseTo(6 - 2 * Math.PI);
});

test("a ridden vehicle takes the whole blow", () => {
  const { player } = createRun();
  player.vehicle = { kind: "car", armor: 260, time: 35 };
  expect(damagePlayer(player, 30)).toBe(0);
  expect(player).toMatchObject({ hp: 100, shield: 50, vehicle: { armor: 230 } });
});
