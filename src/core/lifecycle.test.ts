import { afterEach, expect, test, vi } from "vitest";
import { advance, createHeadlessGame } from "../app/quiet/headless";

afterEach(() => vi.restoreAllMocks());

test("a reset leaves nothing of the last run", () => {
  const game = createHeadlessGame();
  advance(game, 1);
  game.heliTime = 5;
  game.relayTracked = true;
  game.end(false);
  expect(game.reset(2, false, "story")).toBe(false);
  expect(game.state).toMatchObject({ phase: "ready", district: 2, difficulty: "story", time: 0 });
  expect([game.heliTime, game.relayTracked, game.completed]).toEqual([0, false, false]);
});

test("a pause saves once and stops time, which isn't made up for on resuming", () => {
  const game = createHeadlessGame();
  const save = vi.spyOn(game, "saveCheckpoint");
  game.pause();
  game.pause();
  advance(game, 1);
  expect(save).toHaveBeenCalledOnce();
  game.resume();
  advance(game, 0.5);
  expect(game.state.time).toBeCloseTo(0.5);
});

test("a run ends once, and says so when it could not be stored", () => {
  const game = createHeadlessGame();
  const finish = vi.spyOn(game.saves, "finish").mockReturnValue(false);
  const saveStatus = vi.spyOn(game.ui, "saveStatus");
  game.end(true);
  game.end(false);
  expect(game.state.phase).toBe("victory");
  expect(finish).toHaveBeenCalledOnce();
  expect(saveStatus).toHaveBeenLastCalledWith(true);
});

test("one deployment runs at a time, and its banner waits for the preparation screen to go", async () => {
  const game = createHeadlessGame({ started: false });
  const shown: string[] = [];
  vi.spyOn(game.ui, "fieldPreparation").mockImplementation((show) => shown.push(show ? "preparing" : "prepared"));
  vi.spyOn(game.ui, "banner").mockImplementation((text) => shown.push(text));
  await Promise.all([1, 2].map((district) => game.startDeployment(() => game.reset(district, true), district)));
  expect(game.state).toMatchObject({ phase: "playing", district: 1 });
  expect(shown).toEqual(["preparing", "prepared", expect.stringMatching(/^WAVE 01 \/ /)]);
});

test("a failed deployment pauses, says so and can be tried again", async () => {
  const game = createHeadlessGame({ started: false });
  vi.spyOn(console, "error").mockReturnValue();
  vi.spyOn(game.graphics, "prepareBattlefield").mockRejectedValue(new Error("no shaders"));
  const toast = vi.spyOn(game.ui, "toast");
  await game.startDeployment(() => game.reset(0, true), 0);
  expect([game.state.phase, game.deploymentBusy]).toEqual(["paused", false]);
  expect(toast).toHaveBeenLastCalledWith("COULD NOT PREPARE THE FIELD / TRY DEPLOY AGAIN");
});
