import { afterEach, expect, test, vi } from "vitest";
import { createEmptyStreet, createHordeStreet, mountRide, standEnemy } from "../../tests/empty-street";
import { advance, createHeadlessGame, runFrame, steer } from "../app/quiet/headless";
import { PresentationFrames } from "./frame";
import type { WrackfenGame } from "./game";
import type { RunState } from "./run-state";
import type { PreparationStep } from "./services/graphics";

afterEach(() => vi.restoreAllMocks());

test("a gap of two seconds makes three steps and is never caught up", () => {
  const game = createEmptyStreet();
  const step = vi.spyOn(game, "step");
  runFrame(game, 2000);
  expect(step).toHaveBeenCalledTimes(3);
  runFrame(game, 16);
  expect(step).toHaveBeenCalledTimes(4);
});

test.each([
  ["in tenths of a millisecond", [16.6, 16.7, 16.7]],
  ["in whole milliseconds", [16, 17, 17]],
  ["of 59.94 Hz", [16.683]],
  ["of 60.5 Hz", [16.529]],
])("a clock %s soon makes each picture show one more step, and just that, after a first frame of 5 ms", (_, gaps) => {
  const game = createEmptyStreet();
  const step = vi.spyOn(game, "step");
  const nextFrame = (frame: number) => runFrame(game, gaps[frame % gaps.length]);
  runFrame(game, 5);
  for (let frame = 0; frame < 15; frame++) nextFrame(frame);
  step.mockClear();
  for (let frame = 0; frame < 60; frame++) {
    nextFrame(frame);
    expect([step.mock.calls.length, game.accumulator]).toEqual([frame + 1, 0]);
  }
});

/** For a third of a second a walker follows the hero. Answers the run, and their speeds from picture to picture. */
function watchChase(hz: number): { run: RunState; speeds: number[][] } {
  const game = createHordeStreet();
  const { state: run } = game;
  const pair = [run.player, standEnemy(game, "walker", { x: 0, z: -10 })];
  steer(game, { x: 0, z: 1 });
  advance(game, 0.5);
  let before = pair.map(({ z }) => z);
  const speeds: number[][] = [];
  vi.spyOn(game.graphics, "update").mockImplementation(() => {
    speeds.push(pair.map(({ z }, who) => Math.round(100 * hz * (z - before[who])) / 100));
    before = pair.map(({ z }) => z);
  });
  for (let picture = 0; picture < hz / 3; picture++) runFrame(game, 1000 / hz);
  return { run, speeds };
}

test.each([30, 75, 120, 144])("at %i Hz every picture shows all on their way, by the same steps as at 60 Hz", (hz) => {
  const { run, speeds } = watchChase(hz);
  const usual = watchChase(60);
  expect(speeds).toEqual(Array.from({ length: hz / 3 }, () => usual.speeds[0]));
  expect([run.player, run.zombies]).toEqual([usual.run.player, usual.run.zombies]);
});

function holdTime(game: WrackfenGame): void {
  game.divineMoment = { elapsed: 0.6, struck: false };
  vi.spyOn(game, "step").mockReturnValue();
}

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
  const fit = vi.spyOn(game.graphics, "fitWindow");
  advance(game, 1);
  expect(game.state.time).toBe(0);
  expect(draw).not.toHaveBeenCalled();
  expect(fit).not.toHaveBeenCalled(); // it would blank the picture
});

test("an engine falls silent while play waits for what comes late", () => {
  let preparing = false;
  const graphics = {
    get preparing() {
      return preparing;
    },
  };
  const game = createHeadlessGame({ watch: { graphics } });
  mountRide(game, "motorcycle");
  const engine = vi.spyOn(game.audio, "engine");
  for (const isHeld of [false, true, false]) {
    preparing = isHeld;
    runFrame(game, 16);
    expect(engine.mock.lastCall?.[0]).toBe(!isHeld);
  }
});

test.each([
  ["in a pause", (game: WrackfenGame) => game.pause()],
  ["while a divine rescue holds time still", (game: WrackfenGame) => void holdTime(game)],
])("a window that changes %s is followed in each frame, by a new picture", (_, arrange) => {
  const game = createHeadlessGame({ watch: { graphics: { isOutgrown: true } } });
  arrange(game);
  const calls: string[] = [];
  vi.spyOn(game.graphics, "fitWindow").mockImplementation(() => void calls.push("fitted"));
  vi.spyOn(game.graphics, "update").mockImplementation(() => void calls.push("drawn"));
  for (let frame = 0; frame < 3; frame++) runFrame(game, 5);
  expect(calls).toEqual(["fitted", "drawn", "fitted", "drawn", "fitted", "drawn"]);
});

test("the music leaves the line to the street's models", () => {
  let preparationStage: PreparationStep = "models";
  const graphics = {
    get preparationStage() {
      return preparationStage;
    },
  };
  const game = createHeadlessGame({ watch: { graphics } });
  const loadMusic = vi.spyOn(game.audio, "loadMusic");
  runFrame(game, 16);
  expect(loadMusic).not.toHaveBeenCalled();
  preparationStage = "equipment";
  runFrame(game, 16);
  expect(loadMusic).toHaveBeenCalled();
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
