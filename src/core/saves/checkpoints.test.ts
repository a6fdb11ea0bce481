import { readFileSync } from "node:fs";
import { gunzipSync } from "node:zlib";
import { afterEach, expect, test, vi } from "vitest";
import { fullRun } from "../../../tests/full-run";
import { advance, createHeadlessGame, steer } from "../../app/quiet/headless";
import { pageStorage } from "../../app/storage";
import { createCampaign } from "../../missions/warden/campaign";
import { makeWay } from "../commands/run";
import type { WrackfenGame } from "../game";
import type { RunState } from "../run-state";
import { saveOnLeaving } from "./checkpoints";
import { SaveStore } from "./save-store";
import { memoryStorage, storageKeys } from "./storage";
import { brokenRule } from "./valid-run";

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

function fail(): never {
  throw new Error("The device is full");
}

function restored(fields: Partial<RunState> = {}) {
  const game = createHeadlessGame({ started: false });
  game.restoreRun({ ...fullRun(), ...fields });
  return game;
}

test("a paused run goes on in a new page where it stood, or from its backup", () => {
  const storage = memoryStorage();
  const first = createHeadlessGame({ storage, district: 1 });
  steer(first, { x: 0, z: 1 });
  advance(first, 1);
  first.heliTime = 4;
  first.pause();

  const toast = vi.fn();
  const game = createHeadlessGame({ storage, started: false, watch: { ui: { toast } } });
  game.continueRun();
  const { player, zombies, pickups } = first.state;
  expect(game.state).toMatchObject(
    JSON.parse(JSON.stringify({ phase: "playing", district: 1, player, zombies, pickups })),
  );
  expect([game.heliTime, game.enemyBodies.size, game.playerBody.getPosition().y]).toEqual([
    4,
    zombies.length,
    player.z,
  ]);

  const backedUpAt = game.state.time;
  advance(game, 1 / 60);
  game.saveCheckpoint();
  vi.spyOn(console, "error").mockReturnValue();
  storage.setItem(storageKeys.run, "{");
  game.continueRun();
  expect(game.state.time).toBe(backedUpAt);
  game.saves.clear();
  game.continueRun();
  expect(toast.mock.calls.flat()).toEqual(["SIGNAL RESTORED", "BACKUP CHECKPOINT RESTORED", "NO SAVED RUN AVAILABLE"]);
});

/** As players have them. Where a changed number refuses one, let the rule of the named field take the old number, too. */
test("runs that were stored before still go on", () => {
  const runs = gunzipSync(readFileSync("tests/stored-runs.jsonl.gz")).toString().trimEnd().split("\n");
  for (const run of runs.map((text) => JSON.parse(text))) {
    expect(brokenRule(run)).toBeUndefined();
    const game = createHeadlessGame({ started: false });
    game.restoreRun(run);
    advance(game, 1); // throws where it misses a field that is new
  }
});

test.each<Partial<RunState>>([
  { plasmaCombo: { target: 900, until: 0, readyAt: 0 } },
  { distraction: { remaining: 1, age: 1, x: 0, z: 0, fromX: 0, fromZ: 0, ids: [900] } },
  { lookout: { rounds: 1, roof: null, target: 900, aim: 0, cooldown: 0 } },
  { divinePending: { x: 0, z: 0, radius: 9, targetIds: [3], angelIds: [[], [900]] } },
])("no newcomer gets an id that %j still names", (fields) => {
  expect(restored(fields).nextId).toBe(901);
});

test("blasts warn again and a rescue that has struck flies on", () => {
  const graphics = { ring: vi.fn(), restoreDivineFlyover: vi.fn(), divineArrival: vi.fn() };
  const game = createHeadlessGame({ started: false, watch: { graphics } });
  game.restoreRun(fullRun());
  expect(graphics.ring).toHaveBeenLastCalledWith(2, 2, 2.5, 0xb6d05b, 0.05);
  expect(graphics.restoreDivineFlyover).toHaveBeenCalledWith(0, 5, 24, expect.closeTo(0.35));
  expect([game.divineMoment, graphics.divineArrival.mock.calls]).toEqual([{ elapsed: 1, struck: true }, []]);
});

test("a run restored at the street's edge without its runtime can be saved again", () => {
  const game = restored({ runtime: undefined, player: { ...fullRun().player, x: 48 } });
  expect([game.airTarget.x, game.secondaryWeapon, game.saveCheckpoint()]).toEqual([46, "chainsaw", true]);
});

test.each([
  ["axe", 70],
  ["rifle", -1],
] as const)(
  "a run stored with too many rounds, also for the %s, beyond the rim can be saved again",
  (reserve, rounds) => {
    const { player, runtime } = fullRun();
    const game = restored({
      player: { ...player, x: 48.9, weapon: "shotgun", ammo: 900, previousWeapon: "rifle", previousAmmo: -1 },
      runtime: runtime && { ...runtime, secondaryWeapon: reserve, secondaryAmmo: 900 },
      weaponRack: undefined,
    });
    expect([game.state.player.x, game.state.player.ammo, game.secondaryAmmo]).toEqual([48.1, 60, rounds]);
    expect(game.saveCheckpoint()).toBe(true);
  },
);

test("a forgotten tab leaves a newer save alone, unless its own was never written", () => {
  const storage = memoryStorage();
  const forgotten = createHeadlessGame({ storage });
  forgotten.pause();
  createHeadlessGame({ storage, district: 3 }).saveCheckpoint();
  saveOnLeaving(forgotten);
  expect(forgotten.saves.load()?.district).toBe(3);

  forgotten.resume();
  const fullDevice = vi.spyOn(storage, "setItem").mockImplementation(fail);
  forgotten.pause();
  fullDevice.mockRestore();
  forgotten.action("setting", "volume:0.5");
  makeWay(forgotten);
  saveOnLeaving(forgotten);
  expect([forgotten.state.phase, forgotten.saves.load()?.district]).toEqual(["paused", 0]);
});

test.each<[string, (game: WrackfenGame) => void]>([
  ["paused", (game) => game.pause()],
  ["before an upgrade", (game) => Object.assign(game.state, { phase: "upgrade" })],
  ["behind a lesson", (game) => game.startPractice()],
])("a run that waits %s makes way for one that another tab has saved since, and for that alone", (_, wait) => {
  const storage = memoryStorage();
  const game = createHeadlessGame({ storage });
  wait(game);
  const { phase } = game.state;
  makeWay(game);
  expect(game.state.phase).toBe(phase);
  createHeadlessGame({ storage, district: 3 });
  makeWay(game);
  expect([game.practice, game.state.phase, game.checkpoint?.district]).toEqual([null, "ready", 3]);
});

test.each<[string, (game: WrackfenGame) => void]>([
  ["goes on", () => {}],
  ["has gone on and ended", (game) => game.end(false)], // while the first tab slept
])("a run that %s in another tab waits no longer in the first", (_, play) => {
  const storage = memoryStorage();
  const first = createHeadlessGame({ storage });
  first.pause();
  const second = createHeadlessGame({ storage, started: false });
  second.continueRun();
  play(second);
  makeWay(first);
  expect(first.state.phase).toBe("ready");
});

test("a run that can't be stored makes way for none", () => {
  vi.spyOn(console, "error").mockReturnValue();
  const storage = memoryStorage();
  const game = createHeadlessGame({ storage });
  game.state.score = -1;
  game.pause();
  createHeadlessGame({ storage, district: 3 });
  makeWay(game);
  expect(game.state.phase).toBe("paused");
});

test("a lesson's end brings no story back into a profile that another tab has wiped meanwhile", () => {
  const storage = memoryStorage();
  const wardenCampaign = { ...createCampaign(), signal: true };
  const game = createHeadlessGame({ storage, started: false, profile: { wardenCampaign } });
  game.startPractice();
  new SaveStore(storage).startFresh();
  game.exitPractice();
  expect(game.saves.profile()).toEqual({ best: 0, kills: 0, unlocked: 0 });
});

test.each(["restart", "next-district"] as const)(
  "after a victory, %s asks before it replaces another tab's run",
  async (order) => {
    const storage = memoryStorage();
    const deployConfirm = vi.fn();
    const game = createHeadlessGame({ storage, watch: { ui: { deployConfirm } } });
    game.end(true);
    createHeadlessGame({ storage, district: 3 });
    game.action(order);
    expect(deployConfirm).toHaveBeenCalledExactlyOnceWith(order);
    expect([game.deploymentBusy, game.saves.load()?.district]).toEqual([false, 3]);
    game.action(order, "confirmed");
    await vi.waitFor(() => expect(game.deploymentBusy).toBe(false), { interval: 1 });
    expect(game.saves.load()?.district).toBe(order === "restart" ? 0 : 1);
  },
);

test.each<[string, (game: WrackfenGame) => unknown, number | undefined, boolean]>([
  ["leaving the page", saveOnLeaving, undefined, true],
  ["going home", (game) => game.action("home"), undefined, false],
  ["the next run", (game) => game.reset(1, true), 1, false],
])("a victory that the device refused is recorded by %s", (_, leave, nextDistrict, notice) => {
  const storage = memoryStorage();
  const saveStatus = vi.fn();
  const game = createHeadlessGame({ storage, watch: { ui: { saveStatus } } });
  const fullDevice = vi.spyOn(storage, "setItem").mockImplementation(fail);
  game.end(true);
  fullDevice.mockRestore();
  leave(game);
  expect([game.saves.profile().unlocked, game.checkpoint, game.saves.load()?.district]).toEqual([
    1,
    null,
    nextDistrict,
  ]);
  expect(saveStatus).toHaveBeenLastCalledWith(notice);
});

test("a refused victory's run isn't offered again, and a new game asks before it wipes the result", () => {
  const storage = memoryStorage();
  const newGameConfirm = vi.fn();
  const game = createHeadlessGame({ storage, watch: { ui: { newGameConfirm } } });
  const fullDevice = vi.spyOn(storage, "setItem").mockImplementation(fail);
  game.end(true);
  game.action("home");
  game.action("new-game");
  expect([game.checkpoint, newGameConfirm.mock.calls.length]).toEqual([null, 1]);
  fullDevice.mockRestore();
  game.action("difficulty", "story");
  expect(game.saves.profile().unlocked).toBe(1);
});

test("research that the profile has finished is finished in a restored run", () => {
  const game = createHeadlessGame({ started: false, profile: { wardenArchive: "decoded" } });
  const point = { x: 0, z: 0 };
  game.restoreRun({
    ...fullRun(),
    research: { phase: "cache", cache: point, terminal: point, progress: 1, blocked: "path" },
  });
  expect(game.state.research).toMatchObject({ phase: "complete", progress: 8, blocked: "" });
  expect([game.tracked.research, game.treatmentLead]).toEqual([true, true]);
});

test("a failed write shows the notice; a fallen hero doesn't", () => {
  const game = createHeadlessGame();
  const status = vi.spyOn(game.ui, "saveStatus");
  vi.spyOn(game.saves, "save").mockReturnValueOnce(false);
  expect([game.saveCheckpoint(), game.saveCheckpoint()]).toEqual([false, true]);
  game.state.player.hp = 0;
  expect(game.saveCheckpoint()).toBe(false);
  expect(status.mock.calls).toEqual([[true], [false]]);
});

test("where storage is blocked the game still saves for the page's life, under a standing notice", () => {
  vi.stubGlobal("localStorage", null);
  const saveStatus = vi.fn();
  const game = createHeadlessGame({ storage: pageStorage(), district: 2, watch: { ui: { saveStatus } } });
  expect([game.saveCheckpoint(), game.saves.load()?.district, game.saves.startFresh()]).toEqual([true, 2, true]);
  game.end(false);
  expect(new Set(saveStatus.mock.calls.flat())).toEqual(new Set([true]));
});

test("a device that is full shows it when a setting is lost, and a practice doesn't take the notice back", () => {
  const storage = memoryStorage();
  const saveStatus = vi.fn();
  const game = createHeadlessGame({ storage, watch: { ui: { saveStatus } } });
  const store = storage.setItem;
  let room = 0;
  vi.spyOn(storage, "setItem").mockImplementation((key, text) => (text.length > room ? fail() : store(key, text)));
  game.action("setting", "volume:0.5");
  expect(saveStatus).toHaveBeenLastCalledWith(true);

  room = 1000; // for the settings, but not for a run
  game.pause();
  game.action("setting", "volume:0.6");
  game.startPractice();
  game.exitPractice();
  expect(saveStatus).toHaveBeenLastCalledWith(true);
});

test("practice hands the run back untouched, and leaves the saves alone", () => {
  const game = createHeadlessGame({ district: 2 });
  advance(game, 1);
  game.heliTime = 4;
  game.pause();
  const before = structuredClone(game.state);

  game.startPractice();
  steer(game, { x: 1, z: 0 });
  advance(game, 1.5);
  expect(game.practice?.lesson.id).toBe("enter");
  game.pause();
  game.exitPractice();
  expect([game.state, game.saves.load(), game.heliTime]).toEqual([before, before, 4]);
  expect(game.enemyBodies.size).toBe(before.zombies.length);
});
