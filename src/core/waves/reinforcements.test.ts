import { expect, test, vi } from "vitest";
import { createEmptyStreet, enemyAt } from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import type { WrackfenGame } from "../game";
import type { RunState } from "../run-state";
import { isCommonKind } from "../tables";
import { type PacingState, pacingFor } from "./pacing";

const dt = 1 / 60;

/** An empty Riverside whose next pack is due. */
function dueStreet(fields: Partial<RunState> = {}, pacing: Partial<PacingState> = {}) {
  const toast = vi.fn();
  const radioCall = vi.fn();
  const game = createEmptyStreet({ watch: { ui: { toast }, audio: { radioCall } } });
  vi.mocked(game.updateReinforcements).mockRestore();
  Object.assign(completeMissions(game.state), fields);
  Object.assign(pacingFor(game.state), { scanIn: 0.5 }, pacing);
  game.spawnTimer = 0;
  return { game, run: game.state, toast, radioCall };
}

/** How many special kinds each of many packs brings, with the special gap waited out between them. */
function specialsPerPack(game: WrackfenGame): number[] {
  return Array.from({ length: 12 }, () => {
    game.state.zombies = [];
    game.spawnTimer = pacingFor(game.state).specialIn = 0;
    game.updateReinforcements(dt);
    return game.state.zombies.filter(({ kind }) => !isCommonKind(kind)).length;
  });
}

test("a thin horde gets a larger pack, and the next only when the timer has run down", () => {
  const { game, run } = dueStreet();
  game.updateReinforcements(dt);
  expect(run.zombies).toHaveLength(7);
  expect(game.spawnTimer).toBeCloseTo(0.9 * 0.6475);
  for (let stalls = 0; stalls < 5; stalls++) game.updateReinforcements(60); // each counts as 0.1 s
  expect(run.zombies).toHaveLength(7);
  game.updateReinforcements(0.1);
  expect(run.zombies).toHaveLength(14);
});

test("a pack stops at the wave's cap", () => {
  const { game, run } = dueStreet({ zombies: Array.from({ length: 160 }, () => enemyAt("walker", 40, 40)) });
  game.updateReinforcements(dt);
  expect(run.zombies).toHaveLength(162);
});

test.each<[string, Partial<RunState>]>([
  ["a pause", { phase: "paused" }],
  ["a divine rescue", { divinePending: { x: 0, z: 0, radius: 9, targetIds: [] } }],
  ["a secured district", { bossSpawned: true, bossDefeated: true }],
])("nobody joins the horde in %s", (_name, fields) => {
  const { game, run } = dueStreet(fields);
  game.updateReinforcements(dt);
  expect(run.zombies).toEqual([]);
});

test("a pack holds no special kind while the wave builds, one at its peak, and any number beside the boss", () => {
  expect(Math.max(...specialsPerPack(dueStreet().game))).toBe(0);
  expect(Math.max(...specialsPerPack(dueStreet({}, { phase: "peak" }).game))).toBe(1);
  expect(Math.max(...specialsPerPack(dueStreet({ bossSpawned: true }).game))).toBeGreaterThan(1);
});

test("the Oskid comes once, shouting before the radio warns, as his pack's only special kind", () => {
  const { game, run, toast, radioCall } = dueStreet({ wave: 2, time: 50 }, { phase: "peak" });
  game.updateReinforcements(dt);
  expect(run.zombies.map(({ kind }) => kind).filter((kind) => !isCommonKind(kind))).toEqual(["oskid"]);
  expect(run.pacing?.specialIn).toBe(2.5);
  expect(radioCall.mock.calls.map(([line]) => line)).toEqual(["shelf-kick", "oskid-warning"]);
  const stillWanted = radioCall.mock.calls[0][2];
  expect(stillWanted()).toBe(true);

  specialsPerPack(game);
  expect(toast.mock.calls).toEqual([["HEAVY CONTACT / OSKID"]]);
  expect(stillWanted()).toBe(false);
});

test.each([
  [0.8, [["REINFORCEMENTS EASING / KEEP MOVING"]], 4],
  [0, [], 7],
])("a recovery after recent damage of %s toasts %j and sends %i", (recentDamage, toasts, pack) => {
  const { game, run, toast } = dueStreet({}, { phase: "fade", elapsed: 6, tension: 0.8, recentDamage });
  game.updateReinforcements(dt);
  expect(toast.mock.calls).toEqual(toasts);
  expect(run.zombies).toHaveLength(pack);
});
