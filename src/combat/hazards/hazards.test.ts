import { expect, test, vi } from "vitest";
import { createStillStreet, enemyAt, placeHero, playStorable, standEnemy } from "../../../tests/empty-street";
import { pointAlong } from "../../core/geometry";
import { createRun } from "../../core/run-state";
import { burnGround, igniteGround, isValidGroundFire } from "./ground-fire";
import { alarmTarget, damageHazard, hazardOnRay, isValidScenery, updateSceneryHazards } from "./hazards";

const clear = () => true;

test("a wreck burns for its fuse, hurts everybody near and sets off a cabinet beside it", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  const [wreck, , cabinet] = game.hazardSites;
  Object.assign(cabinet, { x: wreck.x + 5, z: wreck.z - 1 });
  const walker = standEnemy(game, "walker", { x: wreck.x + 5.5, z: wreck.z });
  placeHero(game, { x: wreck.x + 4, z: wreck.z - 2 });
  for (const damage of [100, 40, 100]) game.damageStreetHazard(wreck, damage);
  playStorable(game, 1.15);
  expect(walker.hp).toBe(walker.maxHp);
  playStorable(game, 0.1);
  expect([walker.maxHp - walker.hp, run.player.shield, run.groundFire?.patches.length]).toEqual([320, 38, 3]);
  playStorable(game, 0.7);
  expect([walker.maxHp - walker.hp, walker.stagger]).toEqual([500, 0.6]);
  expect(toasts).toEqual(["WRECK FUEL IGNITED / KEEP CLEAR", "ELECTRICAL CABINET / DISCHARGE IMMINENT"]);
});

test("a shot that ends at the wall sets off the alarm on it, which lures the idle for six seconds", () => {
  const { game } = createStillStreet();
  const { state: run, hazardSites } = game;
  const alarm = hazardSites[5];
  const out = (distance: number) => pointAlong(alarm, alarm.angle, distance);
  const shoot = () => hazardOnRay(run, hazardSites, out(4), alarm.angle + Math.PI, 3.9, 0);
  expect(shoot()).toEqual({ hazard: alarm, along: 3.9 });
  const enemies = [standEnemy(game, "walker", out(2)), standEnemy(game, "armored", out(4))];
  const lured = () => enemies.map((enemy) => alarmTarget(run, enemy, hazardSites));
  game.damageStreetHazard(alarm, 45);
  playStorable(game, 6.1);
  expect([lured(), shoot()]).toEqual([[alarm, undefined], undefined]);
  playStorable(game, 0.3);
  expect(lured()).toEqual([undefined, undefined]);
});

test("of three hazards due together, one waits a step", () => {
  const { state: run, hazardSites } = createStillStreet().game;
  for (const id of [2, 3, 4]) damageHazard(run, id, 999);
  for (const prop of run.scenery?.props ?? []) prop.fuse = 0;
  const step = () => updateSceneryHazards(run, hazardSites, 0.02, clear).map((site) => site.id);
  expect([step(), step(), step()]).toEqual([[2, 3], [4], []]);
});

test("only the hottest patch burns; new fire feeds a near patch or replaces the dying one", () => {
  const run = createRun();
  run.zombies = [enemyAt("walker", 1, 0)];
  const first = igniteGround(run, { x: 0, z: 0 }, "barrel", clear);
  run.district = 1;
  igniteGround(run, { x: 2, z: 0 }, "barrel", clear);
  const hit = vi.fn();
  for (let step = 0; step < 12; step++) burnGround(run, 1 / 60, clear, hit);
  expect(hit.mock.calls.map(([, amount]) => amount)).toEqual([expect.closeTo(11.52)]);
  expect(igniteGround(run, { x: -1, z: 0 }, "barrel", clear)).toBe(first);
  for (let place = 0; place < 23; place++) igniteGround(run, { x: 2 * place - 20, z: 9 }, "barrel", clear);
  expect(run.groundFire?.patches).toHaveLength(24);
  expect(run.groundFire?.patches.filter((patch) => patch.z === 0)).toEqual([first]);
  expect(igniteGround(run, { x: 50, z: 0 }, "flame", clear)).toBeUndefined();
});

const prop = { id: 4, hp: 0, fuse: 0, spent: true };
const patch = { x: 0, z: 0, radius: 1.25, remaining: 1, dps: 36, source: "flame" };

test.each([
  null,
  { props: [prop, prop] },
  { props: [{ ...prop, hp: 1 }] },
  { props: [{ ...prop, spent: false, fuse: 0.3 }] },
  { props: [{ ...prop, spent: false, hp: 1, fuse: 0.1 }] },
  { props: [{ ...prop, id: 3 }], alarm: { id: 3, remaining: 1, targets: [] } },
  { props: [prop], alarm: { id: 4, remaining: 1, targets: [7, 7] } },
])("refuses the scenery %j", (value) => {
  expect(isValidScenery(value)).toBe(false);
});

test.each([
  { patches: [patch], tick: 0.2 },
  { patches: [{ ...patch, remaining: 4 }], tick: 0 },
  { patches: [{ ...patch, radius: 2.1 }], tick: 0 },
  { patches: [{ ...patch, source: "constructor" }], tick: 0 },
])("refuses the fire %j", (value) => {
  expect(isValidGroundFire(value)).toBe(false);
});
