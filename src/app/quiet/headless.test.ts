import { expect, test, vi } from "vitest";
import { random } from "../../core/random";
import { isOnScreen } from "../../core/street/street-view";
import { advance, createHeadlessGame, steer } from "./headless";

test("every frame makes one step, also after a pause", () => {
  const game = createHeadlessGame();
  for (let frame = 1; frame <= 120; frame++) {
    advance(game, 1 / 60);
    expect(game.state.time).toBeCloseTo(frame / 60, 6);
  }
  game.pause();
  advance(game, 1);
  game.resume();
  advance(game, 1);
  expect(game.state.time).toBeCloseTo(3, 6);
});

test("the options reach the run, and a seed repeats its chance", () => {
  const options = { district: 2, difficulty: "story", seed: 7, settings: { controlMode: "advanced" } } as const;
  const game = createHeadlessGame(options);
  const draw = random();
  expect(game.state).toMatchObject({ phase: "playing", district: 2, difficulty: "story" });
  expect(game.settings.controlMode).toBe("advanced");
  expect(game.graphics.obstacles).toHaveLength(35);
  createHeadlessGame(options);
  expect(random()).toBe(draw);
});

test("the hero walks where he is steered, and the camera stays on him", () => {
  const game = createHeadlessGame();
  const { graphics, state } = game;
  steer(game, { x: 1, z: 0 });
  advance(game, 1);
  const { x, z } = state.player;
  expect(x).toBeGreaterThan(3);
  expect(graphics.screenPoint(x, z).x).toBeCloseTo(640);
  expect([x, x + 60].map((east) => isOnScreen(graphics.camera, east, z))).toEqual([true, false]);
  expect([x, x + 14].map((east) => graphics.companionVisible({ x: east, z }))).toEqual([true, false]);
  const pixel = graphics.screenPoint(x + 3, z - 4);
  expect(graphics.groundPoint(pixel.x, pixel.y)).toEqual({ x: expect.closeTo(x + 3), z: expect.closeTo(z - 4) });
});

test("watched members replace the quiet ones, getters too", () => {
  const showPhase = vi.fn();
  const game = createHeadlessGame({ watch: { ui: { showPhase }, graphics: { alleyView: true } } });
  expect(showPhase.mock.lastCall?.[0]).toBe(game.state);
  expect(game.graphics.alleyView).toBe(true);
});

test("advance throws what a frame threw", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const game = createHeadlessGame();
  game.graphics.update = () => {
    throw new Error("broken");
  };
  expect(() => advance(game, 1)).toThrow("broken");
  log.mockRestore();
});
