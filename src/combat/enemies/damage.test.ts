/*
 * Pins down what a hit does, from the damage taken to the kill with its rewards and drops. Enemies
 * stand in an empty street and are struck, then the run state, a body or a mocked service is
 * checked. turnToward, killDrop and isValidMilestones are called directly, since they return their
 * answer.
 */
import { expect, test, vi } from "vitest";
import { createEmptyStreet, enemyAt, standEnemy } from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import { createRun } from "../../core/run-state";
import { isValidMilestones } from "../supplies/milestones";
import { killDrop, turnToward } from "./damage";

// The shield halves 36 to 18 within 1.2 rad of the front. From 1.3 the enemy can turn back at most
// 1.25 * 0.05 = 0.0625 rad during the step, which leaves it outside, at 1.2375.
test.each([
  ["rifle", 0, 18],
  ["rifle", 1.3, 36],
  ["plasma", 0, 80],
  ["axe", 0, 100],
] as const)("a %s hit %d rad off an armoured front takes %d", (weapon, offFront, taken) => {
  const game = createEmptyStreet();
  Object.assign(game.state.player, { weapon, ammo: weapon === "rifle" ? -1 : 10 });
  const armored = standEnemy(game, "armored", { x: 0, z: 2 });
  armored.angle = offFront;
  advance(game, 0.05);
  expect(armored.maxHp - armored.hp).toBe(taken);
});

test("a charger that missed takes a quarter more from weapons, and only from them", () => {
  const game = createEmptyStreet();
  const charger = standEnemy(game, "charger", { x: 0, z: 0 });
  charger.intent = { kind: "charge", phase: "recover", time: 0.5, heading: 0, x: 0, z: 0, hit: false, missed: true };
  // The weapon path looks for an opening itself, so 36 becomes 45; the plain 100 stays as it is,
  // which makes 145.
  game.damageWithWeapon(charger, 36);
  game.damageEnemy(charger, 100);
  expect(charger.maxHp - charger.hp).toBe(145);
});

test("the armoured kind turns slowly and the short way round; others turn at once", () => {
  const behindTheSeam = { x: Math.sin(-2), z: Math.cos(-2) };
  // From 3.1 to -2 the short way is up across the seam at pi. The step allows 1.25 * 0.1 = 0.125
  // rad, which gives 3.225 and wraps to about -3.058.
  expect(turnToward(enemyAt("armored", 0, 0, { angle: 3.1 }), behindTheSeam, 0.1)).toBeCloseTo(3.225 - 2 * Math.PI);
  expect(turnToward(enemyAt("walker", 0, 0, { angle: 3.1 }), behindTheSeam, 0.1)).toBeCloseTo(-2);
  expect(turnToward(enemyAt("walker", 0, 0, { angle: 3.1 }), behindTheSeam, Number.NaN)).toBe(3.1);
});

test("a kill counts once and takes body and record away; the Warden can't be hurt", () => {
  const game = createEmptyStreet();
  const [boss, kept, warden] = (["boss", "walker", "founder"] as const).map((kind, x) =>
    standEnemy(game, kind, { x, z: 0 }),
  );
  for (const enemy of [boss, boss, warden]) game.damageEnemy(enemy, 1e5);
  // keepRecord spares the list entry but not the body, so this walker is still among the zombies
  // and missing from enemyBodies.
  game.damageEnemy(kept, 1e5, { silent: true, keepRecord: true });
  expect(game.state).toMatchObject({
    kills: 2,
    waveKills: 2,
    score: 2510,
    bossDefeated: true,
    zombies: [kept, warden],
  });
  expect([...game.enemyBodies.keys()]).toEqual([warden.id]);
  expect(warden.hp).toBe(warden.maxHp);
});

test("knockback pushes a survivor away from the hero", () => {
  const game = createEmptyStreet();
  const walker = standEnemy(game, "walker", { x: 3, z: 5 });
  // One point leaves the walker alive, as the dead are not pushed. Its z equals the hero's, so the
  // push is all along x.
  game.damageEnemy(walker, 1, { knockback: true });
  const velocity = game.enemyBodies.get(walker.id)?.getLinearVelocity();
  expect(velocity?.x).toBeGreaterThan(4);
  expect(velocity?.y).toBe(0);
});

test("a weapon's kill may end in a finisher, with knockback too, but never an energy hit's", () => {
  const combatBeat = vi.fn(() => false);
  const game = createEmptyStreet({ watch: { graphics: { combatBeat } } });
  game.damageWithWeapon(standEnemy(game, "walker", { x: 0, z: 3 }), 1e5, { knockback: true, energy: true });
  expect(combatBeat).not.toHaveBeenCalled();
  game.damageWithWeapon(standEnemy(game, "walker", { x: 0, z: 3 }), 1e5, { knockback: true });
  expect(combatBeat).toHaveBeenCalledOnce();
});

test("each milestone is granted once", () => {
  const killReward = vi.fn();
  const game = createEmptyStreet({ watch: { ui: { killReward } } });
  // Starting one short, the first kill of three reaches the milestone, and the other two must not
  // grant it again.
  for (const kills of [3999, 4999]) {
    game.state.kills = kills;
    for (const x of [1, 2, 3]) game.damageEnemy(standEnemy(game, "walker", { x, z: 0 }), 1e5);
  }
  expect(killReward.mock.calls.map(([, count]) => count)).toEqual([4000, 5000]);
  expect(game.state).toMatchObject({ upgrades: { damage: 1.12, fireRate: 1.1 }, player: { shield: 75 } });
});

test.each([
  [[750, 4000], 4200, true],
  [[4000], 3999, false],
  [[4000, 4000], 4200, false],
  [[2000], 4200, false],
])("stored milestones %j at %d kills: %s", (list, kills, valid) => {
  expect(isValidMilestones(list, kills)).toBe(valid);
});

// A roll must be below the chance: 0 is not below the boss's 0, nor 0.012 below the walker's
// 0.012.
test("the boss, the Warden and an unlucky roll drop nothing", () => {
  const run = createRun();
  run.player.grenade = run.player.cells = 0;
  const drops = [killDrop(run, "boss", 0, 0), killDrop(run, "founder", 0, 0), killDrop(run, "walker", 0.012, 0)];
  expect(drops).toEqual([undefined, undefined, undefined]);
});

test("kills drop nothing in the first 8 s, then one supply in every 8 s", () => {
  const game = createEmptyStreet();
  const run = game.state;
  // The drop at 8 s blocks the next until 16 s, so 15.9 is too early and 16 exactly is enough.
  const drops = [3, 8, 15.9, 16].map((time) => {
    run.time = time;
    run.pickups = [];
    run.player.grenade = 0;
    // With a chance of 0.06 for each brute, 150 kills almost surely bring a winning roll, so a 0
    // means that the gap held the drop back.
    for (let kill = 0; kill < 150; kill++) game.damageEnemy(standEnemy(game, "brute", { x: 0, z: 0 }), 1e5);
    return run.pickups.length;
  });
  expect(drops).toEqual([0, 1, 0, 1]);
});
