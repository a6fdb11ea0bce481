import { expect, test } from "vitest";
import { createHordeStreet, enemyAt, playUntil, standEnemy } from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import { planarDistance } from "../../core/geometry";
import { createRun, type RunState } from "../../core/run-state";
import { flankTarget, issueFlankOrders, settleWardenVisit, tryWardenVisit, wardenVisitDue } from "./entourage";

const open = () => true;
const campaign = { version: 2, signal: false, prototype: false, located: false, cured: false } as const;

test.each<[Partial<RunState>, boolean, boolean]>([
  [{ district: 0, wave: 2, time: 150 }, false, false],
  [{ district: 0, wave: 3, time: 149 }, false, false],
  [{ district: 0, wave: 3, time: 150 }, false, true],
  [{ district: 2, wave: 4, time: 150 }, false, false],
  [{ district: 2, wave: 2, time: 150 }, true, true],
  [{ district: 1, wave: 3, time: 209, wardenCampaign: campaign }, false, false],
  [{ district: 3, wave: 3, time: 210, wardenCampaign: campaign }, false, true],
  [{ district: 2, wave: 4, time: 900, wardenCampaign: campaign }, true, false],
])("a visit in %j, treatment prepared %s: %s", (fields, prepared, due) => {
  expect(wardenVisitDue({ ...createRun(), ...fields }, prepared)).toBe(due);
});

test("the Warden comes once, and takes his body and his orders with him after 18 s", () => {
  const game = createHordeStreet({ profile: { kills: 1 } });
  const run = Object.assign(game.state, { wave: 3, time: 150 });
  tryWardenVisit(game);
  expect(run).toMatchObject({ zombies: [{ kind: "founder" }], wardenLeaveAt: 168 });
  const walker = standEnemy(game, "walker", { x: 0, z: -20 });
  walker.order = { commander: run.zombies[0].id, x: 5, z: 5, time: 5.9 };
  run.time = 167.9;
  playUntil(game, () => run.wardenLeaveAt === undefined, 0.2);
  tryWardenVisit(game);
  expect(run.zombies).toEqual([walker]);
  expect(walker.order).toBeUndefined();
  expect([...game.enemyBodies.keys()]).toEqual([walker.id]);
});

test("an older Blackwater run gets its visit back, once", () => {
  const run: RunState = { ...createRun(2), wardenSingleVisit: undefined, founderSpawned: true, wardenNextAt: 9 };
  settleWardenVisit(run);
  expect(run).toMatchObject({ founderSpawned: false, wardenNextAt: undefined });
  run.founderSpawned = true;
  settleWardenVisit(run);
  expect(run.founderSpawned).toBe(true);
});

test("six are sent to the flanks, each on its own side, after a moment's lead and until they engage", () => {
  const hero = { x: 0, z: 0 };
  const warden = enemyAt("founder", 0, -12, { id: 99 });
  const horde = [-12, -11, -10, -9, 9, 10, 11, 12].map((x, id) => enemyAt("walker", x, 0, { id }));
  expect(issueFlankOrders(warden, horde, hero, open, open)).toBe(6);
  expect(horde.map(({ order }) => order && Math.round(order.x))).toEqual([undefined, -5, -5, -5, 5, 5, 5, undefined]);
  expect(issueFlankOrders(warden, horde, hero, open, open)).toBe(0);
  const [, flanker, orphan] = horde;
  expect(flankTarget(flanker, hero, 0.8, warden.id)).toBe(hero);
  expect(flankTarget(flanker, hero, 0.2, warden.id)).toBe(flanker.order);
  flanker.x = -2.7;
  flankTarget(flanker, hero, 0.1, warden.id);
  flankTarget(orphan, hero, 0.1, undefined);
  expect([flanker.order, orphan.order]).toEqual([undefined, undefined]);
});

test("six walkers take posts round the Warden, and the seventh goes for the hero", () => {
  const game = createHordeStreet();
  const warden = standEnemy(game, "founder", { x: 0, z: -12 });
  const walkers = [-3, -2, -1, 0, 1, 2, 3].map((x) => standEnemy(game, "walker", { x, z: -7 }));
  advance(game, 6);
  expect(walkers.filter((walker) => Math.abs(planarDistance(walker, warden) - 2.8) < 0.4)).toHaveLength(6);
  expect(walkers.filter((walker) => planarDistance(walker, game.state.player) < 2)).toHaveLength(1);
  game.withdrawWarden();
  advance(game, 0.1);
  expect(game.wardenEntourage.size).toBe(0);
});

test("he stops and turns to the dog that knows him, but only in a calm street", () => {
  const game = createHordeStreet();
  const warden = standEnemy(game, "founder", { x: 0, z: -3 });
  const reaction = { kind: "recognize", time: 2, x: 0, z: -3, target: warden.id };
  Object.assign(game.state, { companion: { phase: "active", x: 3, z: -3, personality: { reaction } } });
  game.moveEnemies(1 / 60);
  expect(warden.angle).toBeCloseTo(Math.PI / 2);
  expect(game.enemyBodies.get(warden.id)?.getLinearVelocity().length()).toBe(0);
  standEnemy(game, "walker", { x: 0, z: 11 });
  game.moveEnemies(1 / 60);
  expect(warden.angle).toBeCloseTo(0);
});
