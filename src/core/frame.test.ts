import { afterEach, expect, test, vi } from "vitest";
import { createEmptyStreet } from "../../tests/empty-street";
import { advance, createHeadlessGame, runFrame } from "../app/quiet/headless";
import { PresentationFrames } from "./frame";

afterEach(() => vi.restoreAllMocks());

test("a gap of two seconds makes three steps and is never caught up", () => {
  const game = createEmptyStreet();
  const step = vi.spyOn(game, "step");
  runFrame(game, 2000);
  expect(step).toHaveBeenCalledTimes(3);
  runFrame(game, 1);
  expect(step).toHaveBeenCalledTimes(3);
  expect(game.state.time).toBeCloseTo(0.05);
});

test("a step that changes the phase is the frame's last", () => {
  const game = createEmptyStreet();
  const step = vi.spyOn(game, "step").mockImplementation(() => game.pause());
  runFrame(game, 2000);
  runFrame(game, 2000);
  expect(step).toHaveBeenCalledOnce();
  expect(game.accumulator).toBe(0);
});

test("a divine moment gets one step a frame, with real time for its timeline", () => {
  const game = createEmptyStreet();
  const step = vi.spyOn(game, "step").mockImplementation(() => {
    game.divineMoment = { elapsed: 0, struck: false };
  });
  runFrame(game, 2000);
  runFrame(game, 2000);
  expect(step.mock.calls).toEqual([[1 / 60], [0.05, 0.25]]);
});

test.each([
  ["the garage is open", { ui: { garageOpen: true } }],
  ["the page is hidden", { page: { hidden: true } }],
  ["a film shows", { page: { filmShowing: true } }],
  ["the field is being prepared", { graphics: { preparing: true } }],
])("nothing is stepped or drawn while %s", (_, watch) => {
  const game = createHeadlessGame({ watch });
  const draw = vi.spyOn(game.graphics, "update");
  advance(game, 1);
  expect(game.state.time).toBe(0);
  expect(draw).not.toHaveBeenCalled();
});

test("behind a menu the street is drawn 15 times a second, and at once after a change", () => {
  const frames = new PresentationFrames();
  expect([0.04, 0.04, 0.04, 0.04].map((dt) => frames.take("ready", dt))).toEqual([true, false, true, false]);
  frames.invalidate();
  expect(frames.take("ready", 0)).toBe(true);
  expect(frames.take("paused", 0)).toBe(true);
  expect([frames.take("playing", 0), frames.take("playing", 0)]).toEqual([true, true]);
});

test("frames that throw pause the game, log each new error once and still ask for the next", () => {
  const game = createEmptyStreet();
  const log = vi.spyOn(console, "error").mockReturnValue();
  const requestFrame = vi.spyOn(game.page, "requestFrame");
  const texts = ["broken layer 1", "broken layer 2", "broken radio", "broken layer 3"];
  vi.spyOn(game, "updateBrotherhood").mockImplementation(() => {
    throw new Error(texts.shift());
  });
  while (texts.length > 0) expect(() => runFrame(game, 100)).toThrow("broken layer");
  expect(game.state.phase).toBe("paused");
  expect(log.mock.calls.map(([, error]) => error.message)).toEqual(["broken layer 1", "broken radio"]);
  expect(requestFrame).toHaveBeenCalledTimes(4);
});
