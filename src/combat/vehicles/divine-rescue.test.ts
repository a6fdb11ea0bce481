import { expect, test, vi } from "vitest";
import {
  createStillStreet,
  enemyAt,
  layPickup,
  placeHero,
  playStorable,
  playUntil,
  reopen,
  standEnemy,
} from "../../../tests/empty-street";
import { advance, runFrame } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { createRun } from "../../core/run-state";
import { memoryStorage } from "../../core/saves/storage";
import { divineCueIntensity, divineTimeline, sideTargets, triggerDivineRescue } from "./divine-rescue";

/** A rescue that has just begun at the origin, with enemies in the strike, in each sweep and beyond them all. */
function beginRescue() {
  const storage = memoryStorage();
  const { game } = createStillStreet({ storage });
  placeHero(game, { x: 0, z: 0 });
  const cast = {
    near: standEnemy(game, "walker", { x: 0, z: 23.5 }),
    boss: standEnemy(game, "boss", { x: 0, z: -20 }),
    left: standEnemy(game, "walker", { x: -2, z: 28 }),
    right: standEnemy(game, "brute", { x: 2, z: 28 }),
    beyond: standEnemy(game, "walker", { x: 0, z: 45 }),
  };
  const saves = vi.spyOn(game, "saveCheckpoint");
  game.state.player.vehicle = { kind: "motorcycle", armor: 0, time: 9 };
  advance(game, 1 / 60);
  return { game, storage, saves, ...cast };
}

/** The rescue's own time at which something comes true. */
function secondOf(game: WrackfenGame, done: () => unknown): number | undefined {
  playUntil(game, done, 3);
  return game.divineMoment?.elapsed;
}

const inStepAfter = (seconds: number) => expect.toSatisfy((at: number) => at >= seconds && at < seconds + 0.017);
const livingIds = (game: WrackfenGame) => game.state.zombies.map(({ id }) => id);

test("strike, controls and sweeps come on time, and every save on the way succeeds", () => {
  const { game, saves, near, boss, left, right, beyond } = beginRescue();
  const voice = vi.spyOn(game.audio, "divineVoice").mockReturnValueOnce(false).mockReturnValue(true);
  expect(game.state.player.vehicle).toBeNull();
  playStorable(game, 0.55);
  const heldAt = game.state.time;
  expect(secondOf(game, () => near.hp <= 0)).toEqual(inStepAfter(0.65));
  expect(game.state.time).toBe(heldAt);
  expect(boss.hp).toBe(0);
  expect(livingIds(game)).toEqual([left.id, right.id, beyond.id]);
  expect(secondOf(game, () => !game.divineControlsLocked)).toEqual(inStepAfter(1.45));
  expect(secondOf(game, () => left.hp <= 0)).toEqual(inStepAfter(1.85));
  expect(secondOf(game, () => right.hp <= 0)).toEqual(inStepAfter(2.35));
  expect(game.state.divinePending).toBeUndefined();
  expect(playUntil(game, () => !game.divineMoment)).toBeCloseTo(0.35, 1);
  expect(game.playerInvulnerable).toBeGreaterThan(1.4);
  expect(livingIds(game)).toEqual([beyond.id]);
  expect([...game.enemyBodies.keys()]).toEqual([beyond.id]);
  expect(voice.mock.calls).toEqual([[0.24], []]);
  expect(saves.mock.results.length).toBeGreaterThanOrEqual(6);
  expect(saves.mock.results.every(({ value }) => value)).toBe(true);
});

test("the strike takes a newcomer in its circle and a marked enemy outside it, but never the Warden", () => {
  const { game, near, left, right, beyond } = beginRescue();
  game.enemyBodies.get(near.id)?.setPosition({ x: 0, y: 40 });
  standEnemy(game, "runner", { x: 0, z: 10 });
  const warden = standEnemy(game, "founder", { x: 0, z: -8 });
  advance(game, 0.7);
  expect(livingIds(game)).toEqual([left.id, right.id, beyond.id, warden.id]);
});

test("an enemy that changes sides stands in one sweep's list only", () => {
  const { game, left, right } = beginRescue();
  playStorable(game, 1.5);
  placeHero(game, { x: 4, z: 0 });
  playStorable(game, 0.2);
  expect(game.state.divinePending?.angelIds).toEqual([[right.id, left.id], []]);
  expect(game.saveCheckpoint()).toBe(true);
});

test("an enemy that has outlived the strike is named by its sweep alone", () => {
  const { game, beyond } = beginRescue();
  playStorable(game, 1.2);
  game.state.divinePending?.targetIds.push(beyond.id);
  beyond.z = 26;
  game.createEnemyBody(beyond);
  playStorable(game, 1.2);
  expect(beyond.hp).toBe(0);
});

test("a parked ride can't be mounted before the last sweep", () => {
  const { game } = beginRescue();
  layPickup(game, "car", { x: 1, z: 0 });
  playStorable(game, 1.6);
  game.action("vehicle");
  playStorable(game, 0.9);
  expect(game.state.player.vehicle).toBeNull();
  game.action("vehicle");
  expect(game.state.player.vehicle?.kind).toBe("car");
});

test.each([
  [0.3, 0],
  [1.7, 1],
  [2, 2],
])("a rescue reloaded at %f s goes on from stage %i and kills nobody twice", (seconds, stage) => {
  const { game, storage, beyond } = beginRescue();
  advance(game, seconds);
  expect(game.saveCheckpoint()).toBe(true);
  const later = reopen(storage);
  expect(later.state.divinePending?.stage).toBe(stage);
  expect(later.divineMoment).toEqual({ elapsed: expect.closeTo(seconds), struck: stage > 0 });
  expect(secondOf(later, () => !later.state.divinePending)).toEqual(inStepAfter(2.35));
  expect(livingIds(later)).toEqual([beyond.id]);
  expect(later.state.kills).toBe(4);
});

test("a pause holds the rescue, and slow frames don't stretch it", () => {
  const { game, beyond } = beginRescue();
  game.pause();
  advance(game, 1);
  expect(game.divineMoment?.elapsed).toBe(0);
  game.resume();
  for (let frame = 0; frame < 11; frame++) runFrame(game, 250);
  expect(game.divineMoment).toBeNull();
  expect(livingIds(game)).toEqual([beyond.id]);
});

test.each([
  [0, 0.36, 24],
  [0, 0.3, 26],
  [1, 1, 28],
  [4, 0.35, 34],
])("in district %i at %f of full health the rescue reaches %i m, once", (district, health, radius) => {
  const run = Object.assign(createRun(district), { phase: "playing" });
  run.player.hp = run.upgrades.maxHp * health;
  run.player.vehicle = { kind: "motorcycle", armor: 9, time: 0 };
  expect(triggerDivineRescue(run)?.radius).toBe(radius);
  expect(triggerDivineRescue(run)).toBeNull();
});

test("a sweep takes twenty of its side: the near, then the tough, then the nearest", () => {
  const run = createRun();
  Object.assign(run.player, { x: 0, z: 0 });
  const walkers = Array.from({ length: 25 }, (_, place) => enemyAt("walker", -30 + place / 10, 0));
  const runner = enemyAt("runner", -13, 0);
  const brute = enemyAt("brute", -32, 0);
  run.zombies = [...walkers, brute, runner, enemyAt("boss", 5, 0), enemyAt("boss", -33, 0)];
  expect(sideTargets(run, 24, 0)).toEqual([runner, brute, ...walkers.toReversed().slice(0, 18)]);
});

test.each([
  [Number.NaN, "slow", 1, 0],
  [0.275, "slow", 0.5, 0.5],
  [0.6, "hold", 0, 1],
  [0.65, "strike", 0, 1],
  [1.08, "return", 0.5, 0.053],
  [1.45, "guardians", 1, 0],
])("at %f s the phase is %s, time runs at %f and the cue shines at %f", (seconds, phase, scale, cue) => {
  const timeline = divineTimeline(seconds);
  expect(timeline).toMatchObject({ phase, scale: expect.closeTo(scale), done: false });
  expect(divineCueIntensity(timeline.progress, false)).toBeCloseTo(cue);
  expect(divineCueIntensity(timeline.progress, true)).toBe(0);
});
