import { expect, test, vi } from "vitest";
import { createHordeStreet, enemyAt, placeHero, playUntil, standEnemy } from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { createRun, equipWeapon, killQuota, type RunState } from "../../core/run-state";
import { defaultSettings, type GameSettings } from "../../core/saves/settings";
import type { WeaponKind } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";
import { startIntent } from "../enemies/intents";
import { CombatBeats, heldByCombatBeat, isCinematicCombat } from "./finishers";

const alley = [-4, 4].map((x) => ({ x, z: 5, w: 4, d: 20, height: 6 }));
const seen = () => true;

function killInAlley(change?: (run: RunState, victim: Enemy) => void) {
  const run: RunState = { ...createRun(), phase: "playing", time: 25 };
  const victim = enemyAt("walker", 0, 10, { hp: 0 });
  change?.(run, victim);
  const beats = new CombatBeats();
  return { run, beats, began: beats.begin(run, victim, alley, true, seen, "saber") };
}

test.each<[string, (run: RunState, victim: Enemy) => void]>([
  ["in a run's first 25 s", (run) => Object.assign(run, { time: 24.9 })],
  ["from a ride", (run) => Object.assign(run.player, { vehicle: { kind: "car", armor: 1, time: 1 } })],
  ["on the boss", (_run, victim) => Object.assign(victim, { kind: "boss" })],
  ["on the living", (_run, victim) => Object.assign(victim, { hp: 1 })],
  ["beyond 5 m", (_run, victim) => Object.assign(victim, { z: 10.01 })],
  ["outside an alley", (run, victim) => [run.player, victim].map((one) => Object.assign(one, { z: 30 }))],
])("no finisher %s", (_name, change) => {
  expect(killInAlley(change).began).toBe(false);
});

test("only the simple controls with their camera show finishers, and the player can do without", () => {
  const simple: GameSettings = { ...defaultSettings, controlMode: "simple", reducedMotion: false };
  expect(isCinematicCombat(simple)).toBe(true);
  const without: Partial<GameSettings>[] = [
    { cinematicCombat: false },
    { automaticCamera: false },
    { controlMode: "advanced" },
    { reducedMotion: true },
  ];
  expect(without.some((change) => isCinematicCombat({ ...simple, ...change }))).toBe(false);
});

test("a finisher holds those near it or aiming near it, ends on a change of weapon, and rests for 65 s", () => {
  const { run, beats } = killInAlley();
  const held = (enemy: Enemy) => {
    startIntent(enemy, run.player, true);
    return heldByCombatBeat(beats.validate(run.player, true, false), run.player, enemy);
  };
  expect([enemyAt("walker", 0, 18), enemyAt("charger", 0, -7)].map(held)).toEqual([true, true]);
  expect([enemyAt("walker", 0, 19), enemyAt("howler", 0, -7), enemyAt("founder", 0, 6)].some(held)).toBe(false);
  run.player.weapon = "axe";
  expect(beats.validate(run.player, true, false)).toBeUndefined();
  expect([beats.available(89.9), beats.available(90)]).toEqual([false, true]);
});

function walkIntoAlley(weapon: WeaponKind): WrackfenGame {
  const game = createHordeStreet({ settings: { controlMode: "simple" } });
  const run = game.state;
  equipWeapon(run.player, weapon);
  run.time = 35;
  const offersAmbush = () => game.graphics.alleyAmbushPoint(run, ({ x, z }) => game.isFree(x, z, 0.45), seen);
  for (const cell of game.supplyAccess.cells) if (!offersAmbush()) placeHero(game, cell);
  return game;
}

test.each([
  ["shotgun", "chainsaw", 3.4],
  ["saber", "saber", 2.8],
] as const)("with the %s in hand an ambush ends by %s, and time stands for %d s", (inHand, weapon, seconds) => {
  const game = walkIntoAlley(inHand);
  const run = game.state;
  const alleyFinish = vi.fn();
  game.audio.alleyFinish = alleyFinish;
  const scene = vi.spyOn(game.dialogue, "scene");
  playUntil(game, () => game.graphics.finisherProtection(run));
  expect(playUntil(game, () => !game.graphics.finisherProtection(run))).toBeCloseTo(seconds, 1);
  expect(run).toMatchObject({ time: 35, kills: 1, zombies: [], alleyEncounters: { count: 1, nextAt: 130 } });
  expect(alleyFinish.mock.calls).toEqual([[weapon, false]]);
  expect(scene).toHaveBeenCalledWith("doorway-quip", run);
});

test("the wave's last victim is finished before the upgrades are offered", () => {
  const game = walkIntoAlley("chainsaw");
  const run = game.state;
  run.alleyEncounters = { count: 2, nextAt: 0 };
  run.waveKills = killQuota(run.district, run.wave) - 1;
  standEnemy(game, "walker", { x: run.player.x, z: run.player.z + 1 }).hp = 1;
  playUntil(game, () => run.waveKills === killQuota(run.district, run.wave));
  expect([run.phase, game.graphics.finisherProtection(run)?.weapon]).toEqual(["playing", "chainsaw"]);
  expect(playUntil(game, () => run.phase === "upgrade")).toBeCloseTo(3.4, 1);
});

test("the second ambush waits 95 s, and there is no third", () => {
  const game = walkIntoAlley("rifle");
  const countAt = (time: number) => {
    game.state.time = time;
    advance(game, 4);
    return game.state.alleyEncounters?.count;
  };
  expect([30, 35, 125, 131, 900].map(countAt)).toEqual([undefined, 1, 1, 2, 2]);
});
