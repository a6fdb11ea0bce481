import { isDeepStrictEqual } from "node:util";
import { afterEach, expect, test, vi } from "vitest";
import { Bot } from "../../tests/bot";
import { advance, createHeadlessGame } from "../app/quiet/headless";
import type { WrackfenGame } from "./game";
import { seedRandom } from "./random";
import { memoryStorage } from "./saves/storage";

afterEach(() => vi.restoreAllMocks());

/** The fields that a reset may leave alone. */
const outliving: Record<string, readonly (keyof WrackfenGame)[]> = {
  services: ["page", "saves", "haptics", "graphics", "ui", "audio"],
  pageState: ["contextLost", "deploymentBusy", "deployingTo", "breachOpening", "previousFrame", "presentationFrames"],
  engineObjects: ["physics", "playerBody", "enemyBodies", "shortcutBody", "kickRackBody"],
  setWithTheirMoment: ["dodgeVector", "lessonSuccess", "divineRenderElapsed", "divineVisualElapsed", "divineDirty"],
  scratch: [
    "betweenSteps",
    "impactSpeed",
    "impactCourse",
    "shotTargets",
    "shotSurface",
    "transitionShots",
    "supplyCleanupTimer",
  ],
  searches: ["heroSearch", "supplyGuidanceRoutes", "obstacleDetours"],
};

function moveCountersAndFlags(game: WrackfenGame): void {
  for (const [field, value] of Object.entries(game)) {
    if (typeof value === "number") Object.assign(game, { [field]: value + 1 });
    if (typeof value === "boolean") Object.assign(game, { [field]: !value });
  }
}

test("a reset leaves nothing of the last run", async () => {
  const storage = memoryStorage();
  const game = createHeadlessGame({ storage });
  await new Bot(game, { busy: true }).play(10);
  game.queueBlast(0, 0, 5, 4, 50, "grenade");
  game.end(true);
  moveCountersAndFlags(game); // those too that the bot had no use for
  const [played, fresh] = [game, createHeadlessGame({ storage, started: false })].map((each) => {
    seedRandom(1);
    expect(each.reset(2, false, "story")).toBe(false);
    return { ...each, bodies: [each.physics.getBodyCount(), each.enemyBodies.size] };
  });
  expect(played.state).toMatchObject({ phase: "ready", district: 2, difficulty: "story", time: 0 });
  const left = Object.entries(fresh).filter(([field, value]) => !isDeepStrictEqual(Reflect.get(played, field), value));
  const allowed: string[] = Object.values(outliving).flat();
  expect(left.map(([field]) => field).filter((field) => !allowed.includes(field))).toEqual([]);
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

test("whoever resumes, deploys or continues asks for what an outage kept away", async () => {
  const game = createHeadlessGame();
  const recall = vi.spyOn(game.graphics, "recallMissing");
  game.pause();
  for (const begin of [
    () => game.resume(),
    () => game.continueRun(),
    () => game.startDeployment(() => game.reset(0, true), 0),
  ]) {
    recall.mockClear();
    await begin();
    expect(recall).toHaveBeenCalledOnce();
  }
});

test("the phone's back key, pressed twice, closes a panel and leaves the app open", () => {
  const exitApp = vi.fn(async () => {});
  const page = { isPhoneApp: true, exitApp };
  const game = createHeadlessGame({ started: false, watch: { page, ui: { panelOpen: () => true } } });
  game.action("pause");
  game.action("exit-game");
  expect(exitApp).not.toHaveBeenCalled();
  advance(game, 0.6);
  game.action("exit-game");
  expect(exitApp).toHaveBeenCalledOnce();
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

test("a victory's screen waits for the Cycler to fall, and until then nobody vanishes from the street", () => {
  const game = createHeadlessGame();
  const showPhase = vi.spyOn(game.ui, "showPhase");
  const renderCompanion = vi.spyOn(game.graphics, "renderCompanion");
  const renderDecoy = vi.spyOn(game.graphics, "renderDecoy");
  const drawnCompanion = () => renderCompanion.mock.lastCall?.[0];
  game.action("lure");
  expect(game.state.distraction).toBeDefined();
  game.end(true);
  advance(game, 0.6);
  expect(showPhase).not.toHaveBeenCalled();
  expect(drawnCompanion()).toBe(game.state.companion);
  expect(renderDecoy.mock.lastCall?.[0]).toBe(game.state.distraction);
  advance(game, 0.4);
  expect(showPhase).toHaveBeenCalledOnce();
  expect(drawnCompanion()).toBeUndefined();
});

test("a panel that is opened while the Cycler falls stays open", () => {
  const game = createHeadlessGame({ watch: { ui: { panelOpen: () => true } } });
  const showPhase = vi.spyOn(game.ui, "showPhase");
  game.end(true);
  advance(game, 1);
  expect(showPhase).not.toHaveBeenCalled();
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

test.each([
  [false, "streets"],
  [true, "models"], // the first ones are still on their way
])(
  "the preparation screen names the next district while its street is built (loading: %s)",
  async (preparing, step) => {
    const game = createHeadlessGame({ watch: { graphics: { preparing, preparationStage: "models" } } });
    const fieldPreparation = vi.spyOn(game.ui, "fieldPreparation");
    const deployment = game.startDeployment(() => game.reset(1, true), 1);
    game.frame(game.page.now()); // the picture that stands meanwhile
    expect(fieldPreparation).toHaveBeenLastCalledWith(true, step, "Ironworks");
    await deployment;
  },
);

test("who looks away while the field is prepared sees the first wave's banner when he resumes", async () => {
  const game = createHeadlessGame({ started: false });
  vi.spyOn(game.graphics, "prepareBattlefield").mockImplementation(async () => game.pause());
  const banner = vi.spyOn(game.ui, "banner");
  await game.startDeployment(() => game.reset(0, true), 0);
  expect(banner).not.toHaveBeenCalled();
  game.resume();
  expect(banner).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/^WAVE 01 /));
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
