import { expect, test, vi } from "vitest";
import { createEmptyStreet } from "../../tests/empty-street";
import { advance } from "../app/quiet/headless";
import { killQuota } from "./run-state";

const oneStep = 1 / 60;

test("the wave's kills open the upgrade screen, but not while a rescue is pending", () => {
  const game = createEmptyStreet();
  game.state.waveKills = killQuota(0, 0);
  game.state.divinePending = { x: 0, z: 5, radius: 10, targetIds: [] };
  advance(game, oneStep);
  expect(game.state.phase).toBe("playing");
  game.state.divinePending = undefined;
  const save = vi.spyOn(game, "saveCheckpoint");
  advance(game, oneStep);
  expect(game.state.phase).toBe("upgrade");
  expect(save).toHaveBeenCalled();
});

test("regeneration heals the living and doesn't put off a defeat", () => {
  const game = createEmptyStreet();
  game.state.upgrades.regen = 2;
  game.state.player.hp = 50;
  advance(game, 1);
  expect(game.state.player.hp).toBeCloseTo(52);
  game.state.player.hp = 0;
  advance(game, oneStep);
  expect(game.state.phase).toBe("dead");
});

test("while the controls are locked, blasts go on and pickups and missions wait", () => {
  const game = createEmptyStreet();
  vi.spyOn(game, "advanceDivine").mockReturnValue();
  const blasts = vi.spyOn(game, "updateBlasts");
  const waiting = (["collectPickups", "rotateLoadout", "updateRelay"] as const).map((rule) => vi.spyOn(game, rule));
  game.divineMoment = { elapsed: 1.4, struck: true };
  game.playerInvulnerable = 0;
  game.step(oneStep);
  expect(blasts).toHaveBeenCalledOnce();
  for (const rule of waiting) expect(rule).not.toHaveBeenCalled();
  expect(game.playerInvulnerable).toBeGreaterThan(1.9);
});

test("the transitioner announces each gear once and lashes out in the fifth", () => {
  const game = createEmptyStreet({ settings: { controlMode: "simple", autoRotateWeapons: false } });
  const banner = vi.spyOn(game.ui, "banner");
  const hyperlash = vi.spyOn(game, "hyperlash").mockReturnValue();
  game.state.player.weapon = "transitioner";
  advance(game, 7.9);
  expect(hyperlash).not.toHaveBeenCalled();
  advance(game, 0.2);
  expect(hyperlash).toHaveBeenCalled();
  expect(banner.mock.calls.map(([text]) => text)).toEqual([
    "SPEED 2 / SHREDDER",
    "SPEED 3 / RAIL",
    "SPEED 4 / CHAIN STORM",
  ]);
});

test.each([
  ["destroyed", { armor: 0 }],
  ["empty", { time: 0.01 }],
])("a tank is left as %s", (reason, wear) => {
  const game = createEmptyStreet();
  const exit = vi.spyOn(game, "exitVehicle");
  game.state.player.vehicle = { kind: "tank", armor: 100, time: 10, ...wear };
  advance(game, oneStep);
  expect(exit.mock.calls).toEqual([[reason]]);
});
