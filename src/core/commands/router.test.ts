import { expect, test, vi } from "vitest";
import { createEmptyStreet, mountRide } from "../../../tests/empty-street";
import { advance, createHeadlessGame, type HeadlessOptions, runFrame, steer } from "../../app/quiet/headless";
import type { WrackfenGame } from "../game";
import { createRun, killQuota, type PlayerState } from "../run-state";
import { memoryStorage, storageKeys } from "../saves/storage";
import type { BreachViewService } from "../services/breach-view";
import { contextAction } from "./context-action";

function street(options: HeadlessOptions = {}) {
  const asked = { newGameConfirm: vi.fn(), deployConfirm: vi.fn() };
  const ui = { toast: vi.fn(), banner: vi.fn(), saveNotice: vi.fn(), saveStatus: vi.fn(), ...asked };
  const game = createEmptyStreet({ ...options, watch: { ...options.watch, ui: { ...ui, ...options.watch?.ui } } });
  return { game, ui, hero: game.state.player };
}

function deployed(game: WrackfenGame): Promise<void> {
  return vi.waitFor(() => expect(game.deploymentBusy).toBe(false), { interval: 1 });
}

function buildingAtHero({ state: run }: WrackfenGame, phase: "available" | "inside"): void {
  Object.assign(run, { breach: { phase, district: 0, door: { x: run.player.x, z: run.player.z } } });
}

test.each<[string, (game: WrackfenGame) => unknown]>([
  ["a film", (game) => Object.assign(game.page, { filmShowing: true })],
  ["a lost context", (game) => Object.assign(game, { contextLost: true })],
  ["a deployment", (game) => Object.assign(game, { deploymentBusy: true })],
  ["an opening building", (game) => Object.assign(game, { breachOpening: true })],
])("%s holds every command", (_, block) => {
  const { game, hero } = street();
  block(game);
  game.action("grenade");
  game.action("pause");
  expect([hero.grenade, game.state.phase]).toEqual([4, "playing"]);
});

test("a frozen finisher holds the throws but not the pause", () => {
  const finisherProtection = vi.fn();
  const { game, hero } = street({ watch: { graphics: { finisherProtection } } });
  finisherProtection.mockReturnValue({ freeze: true });
  game.action("bomb");
  game.action("pause");
  expect([hero.bombs, game.state.phase]).toEqual([2, "paused"]);
});

test("while the Warden meets Wobbin again the hero takes no orders", () => {
  const { game, ui, hero } = street();
  Object.assign(game.state, { wardenFinale: { phase: "complete", reunion: 2 } });
  for (const name of ["context", "helicopter", "secondary", "dodge"] as const) game.action(name);
  expect([hero.weapon, game.heliTime, hero.dodge, ui.toast.mock.calls]).toEqual(["rifle", 0, 0, []]);
});

test("inside a building only pausing and saving reach the view", () => {
  const { game, hero } = street();
  const view: Partial<BreachViewService> = { action: vi.fn() };
  Object.assign(game, { breachView: view });
  buildingAtHero(game, "inside");
  game.action("grenade");
  game.action("save-game");
  expect(view.action).toHaveBeenCalledExactlyOnceWith("save");
  expect(hero.grenade).toBe(4);
});

test("a door opens for a key or a press that meant it, never for a stale press", () => {
  const { game, hero } = street();
  const open = vi.spyOn(game, "openBreach").mockResolvedValue();
  const stale = contextAction(game.state, null).name;
  buildingAtHero(game, "available");
  game.action("context", stale);
  expect(open).not.toHaveBeenCalled();
  expect(hero.weapon).toBe("rifle");
  game.action("context", contextAction(game.state, null).name);
  game.action("context");
  game.action("vehicle");
  expect(open).toHaveBeenCalledTimes(3);
});

test.each<[Partial<PlayerState>, string | null, string, string, boolean]>([
  [{}, null, "5-SPEED", "Zap", false],
  [{ cells: 0 }, null, "EMPTY", "Zap", true],
  [{ cells: 0, transitionCooldown: 0.2 }, null, "1s", "Zap", true],
  [{ transitionCooldown: 5 }, "HOLY MOTORCYCLE", "RIDE", "Bike", false],
  [{ weapon: "transitioner", transition: 3.2 }, "TANK", "40%", "Zap", true],
  [{ vehicle: { kind: "tank", armor: 1, time: 1 } }, null, "EXIT", "LogOut", false],
])("with %j beside %s the context button reads %s", (fields, vehicle, label, icon, disabled) => {
  const run = createRun();
  Object.assign(run.player, fields);
  expect(contextAction(run, vehicle)).toMatchObject({ label, icon, disabled });
});

test("the context key arms the transitioner, mounts a ride in reach and leaves it, but not if a hand presses twice", () => {
  const { game, hero } = street({ settings: { controlMode: "advanced" } });
  game.action("context");
  expect(hero.weapon).toBe("transitioner");
  const parked = { x: hero.x + 1.5, z: hero.z };
  game.nearbyVehicle = { id: 900, kind: "motorcycle", ...parked, age: 0 };
  game.state.pickups.push(game.nearbyVehicle);
  game.action("vehicle");
  expect(hero).toMatchObject({ ...parked, angle: 0, weapon: "rifle", vehicle: { kind: "motorcycle", armor: 420 } });
  expect([game.state.pickups, game.nearbyVehicle]).toEqual([[], null]);
  runFrame(game, 2000); // the ride's first picture may take long
  game.action("context");
  expect(hero.vehicle).not.toBeNull();
  advance(game, 0.6);
  game.action("context");
  game.action("context");
  expect([hero.vehicle, hero.weapon]).toEqual([null, "rifle"]);
});

test("the reserve swaps with the hand, and an empty one gives the rifle", () => {
  const { game, hero } = street();
  game.action("secondary");
  expect([hero.weapon, hero.ammo, game.secondaryWeapon, game.secondaryAmmo]).toEqual(["chainsaw", 300, "rifle", -1]);
  hero.ammo = 0;
  game.action("secondary");
  game.action("secondary");
  expect([hero.weapon, hero.ammo]).toEqual(["rifle", -1]);
  expect(game.manualWeaponUntil).toBe(game.state.time + 12);
});

test.each(["transitioner", "rifle", "secondary"] as const)("whoever rides is told to get off for it: %s", (key) => {
  const { game, ui, hero } = street();
  hero.weapon = "axe";
  mountRide(game, "car");
  game.action(key);
  expect([hero.weapon, ui.toast.mock.lastCall]).toEqual(["axe", ["EXIT VEHICLE TO EQUIP"]]);
});

test("with the reserve already in hand its key takes the next weapon; the armoury's button leaves it there", () => {
  const { game, hero } = street();
  game.secondaryWeapon = "rifle";
  game.action("pause");
  game.action("equip-reserve");
  expect([game.state.phase, hero.weapon]).toEqual(["playing", "rifle"]);
  game.action("secondary");
  expect([hero.weapon, game.secondaryWeapon]).toEqual(["transitioner", "rifle"]);
});

test("a dodge carries the hero where the stick points, once per cooldown", () => {
  const { game, hero } = street();
  steer(game, { x: 0.5, z: 0 });
  game.action("dodge");
  steer(game, { x: 0, z: 0 });
  advance(game, 0.3);
  expect(hero.x).toBeGreaterThan(3.5);
  game.action("dodge");
  expect(game.dodgeDuration).toBeLessThanOrEqual(0);
});

test("a dodge shelters the hero, and never for less than he had", () => {
  const { game, hero } = street();
  const shelterAfterDodge = (before: number) => {
    game.playerInvulnerable = before;
    hero.dodge = 0;
    game.action("dodge");
    return game.playerInvulnerable;
  };
  expect([0, 2.5].map(shelterAfterDodge)).toEqual([0.34, 2.5]);
});

test("a grenade flies at most 11 m: ahead on foot, to the aim point from a ride", () => {
  const { game, hero } = street();
  hero.grenade = 2;
  game.aimPoint = { x: hero.x + 30, z: hero.z };
  game.action("grenade");
  mountRide(game, "car", Math.PI);
  game.action("grenade");
  game.action("grenade");
  const landings = game.blasts.map(({ x, z }) => [Math.round(x - hero.x), Math.round(z - hero.z)]);
  expect(landings).toEqual([
    [0, -11],
    [11, 0],
  ]);
});

test("one aircraft at a time, and none without a call left", () => {
  const { game, ui, hero } = street();
  game.action("plane");
  game.action("helicopter");
  expect(ui.toast).toHaveBeenLastCalledWith("AIR SUPPORT ALREADY ACTIVE");
  game.planeTime = 0;
  game.action("plane");
  expect(ui.toast).toHaveBeenLastCalledWith("NO AIR SUPPORT AVAILABLE");
  game.action("pause");
  game.action("support-menu", "plane");
  expect(game.state.phase).toBe("paused");
  game.action("support-menu", "helicopter");
  expect([game.state.phase, game.heliTime, hero.helicopters, hero.planes]).toEqual(["playing", 12, 1, 0]);
});

test("nobody is warned of an air strike whose bombs have fallen", () => {
  const { game } = street();
  const speak = vi.spyOn(game, "speak");
  game.action("plane");
  const isWanted = speak.mock.lastCall?.[1] ?? expect.unreachable();
  expect(isWanted()).toBe(true);
  advance(game, 2);
  expect([isWanted(), game.planeTime > 0]).toEqual([false, true]);
});

test("a decoy needs room, and a hero on foot", () => {
  const { game, ui, hero } = street();
  mountRide(game, "car", Math.PI);
  game.action("lure");
  expect(ui.toast).toHaveBeenLastCalledWith("DECOY / THROW ON FOOT");
  hero.z = -46;
  game.action("lure");
  expect(ui.toast).toHaveBeenLastCalledWith("DECOY / NEEDS A CLEAR THROW");
});

test("a decoy that would end beside something, where nobody can walk, falls short of it", () => {
  const { game, hero } = street();
  Object.assign(hero, { x: 8, z: 9, angle: 0 });
  expect(game.supplyAccess.contains(8, 17)).toBe(false);
  game.action("lure");
  expect(game.state.distraction).toMatchObject({ x: 8, remaining: 1 });
});

test("only a real choice between waves starts the next", () => {
  const { game, ui, hero } = street();
  game.action("upgrade", "speed");
  game.state.phase = "upgrade";
  for (const choice of [undefined, "toString", "vehicle:boat", "kit:rocket"]) game.action("upgrade", choice);
  expect(game.state).toMatchObject({ phase: "upgrade", wave: 0, upgrades: { speed: 1 } });
  game.action("upgrade", "health");
  expect(game.state).toMatchObject({ phase: "playing", wave: 1, waveKills: 0 });
  expect(hero.hp).toBe(130);
  expect(ui.banner).toHaveBeenLastCalledWith(`WAVE 02 / ${killQuota(0, 1)} TO CLEAR`);
});

test.each([
  ["1", 1],
  ["2", 3],
  ["0.5", 3],
  ["", 3],
  [undefined, 3],
])("with one district unlocked, selecting %j shows district %i", (value, shown) => {
  const { game } = street({ district: 3, started: false });
  vi.spyOn(game.saves, "profile").mockReturnValue({ best: 0, kills: 0, unlocked: 1 });
  game.action("select-district", value);
  expect(game.state.district).toBe(shown);
});

test("the chosen difficulty is deployed and carried into the next district", async () => {
  const { game } = street({ started: false });
  game.action("difficulty", "overrun");
  game.action("deploy");
  await deployed(game);
  game.action("next-district");
  game.end(true);
  game.action("next-district");
  await deployed(game);
  expect(game.state).toMatchObject({ phase: "playing", district: 1, difficulty: "overrun" });
});

test("deploying asks before it replaces a saved run, even one of which only the backup is left", async () => {
  const storage = memoryStorage();
  createHeadlessGame({ storage }).saveCheckpoint();
  storage.removeItem(storageKeys.run);
  const { game, ui } = street({ storage, started: false });
  const saved = game.saves.load();
  game.action("difficulty", "overrun");
  game.action("deploy");
  await deployed(game);
  expect(ui.deployConfirm).toHaveBeenCalledOnce();
  expect(game.saves.load()).toEqual(saved);
  game.action("deploy", "confirmed");
  await deployed(game);
  expect(game.saves.load()).toMatchObject({ phase: "playing", difficulty: "overrun" });
});

test("the start screen opens at the saved run's district, whatever was looked at before", () => {
  const storage = memoryStorage();
  createHeadlessGame({ storage, district: 2 });
  const showPhase = vi.fn();
  const game = createHeadlessGame({ storage, started: false, watch: { ui: { showPhase } } });
  expect(showPhase.mock.calls[0][0]).toMatchObject({ phase: "ready", district: 2 });
  game.action("home");
  expect(game.state.district).toBe(2);
});

test("a new game asks before it wipes progress, and says so when the wipe fails", async () => {
  const { game, ui } = street({ district: 1, started: false });
  vi.spyOn(game.saves, "profile").mockReturnValue({ best: 0, kills: 0, unlocked: 1 });
  const wipe = vi.spyOn(game.saves, "startFresh").mockReturnValueOnce(false).mockReturnValueOnce(true);
  game.action("new-game");
  await deployed(game);
  expect(ui.newGameConfirm).toHaveBeenCalledOnce();
  expect(wipe).not.toHaveBeenCalled();
  game.action("new-game", "confirmed");
  await deployed(game);
  expect(ui.toast).toHaveBeenLastCalledWith("NEW GAME NOT STARTED / STORAGE UNAVAILABLE");
  expect(game.state).toMatchObject({ phase: "ready", district: 1 });
  game.action("new-game", "confirmed");
  await deployed(game);
  expect(game.state).toMatchObject({ phase: "playing", district: 0 });
});

test("with nothing to lose a new game starts at once", async () => {
  const { game } = street({ started: false });
  vi.spyOn(game.saves, "startFresh").mockReturnValue(true);
  game.action("new-game");
  await deployed(game);
  expect(game.state.phase).toBe("playing");
});

test.each(["save-exit", "exit-game"] as const)("%s leaves only a run that is stored or over", (name) => {
  const { game, ui } = street({ district: 1 });
  const save = vi.spyOn(game, "saveCheckpoint").mockReturnValue(false);
  game.state.phase = "upgrade";
  game.action(name);
  expect(game.state.phase).toBe("upgrade");
  save.mockReturnValueOnce(true);
  game.action(name);
  expect(game.state).toMatchObject({ phase: "ready", district: 1 });
  game.action(name);
  expect(ui.toast).toHaveBeenCalledExactlyOnceWith("NOT SAVED / PLEASE TRY AGAIN");
});

test("a run left through the pause menu continues where it stood", async () => {
  const { game, hero } = street({ district: 1 });
  steer(game, { x: 0, z: -1 });
  advance(game, 0.5);
  game.action("pause");
  game.action("save-exit");
  expect(game.state.phase).toBe("ready");
  game.action("continue");
  await deployed(game);
  expect(game.state).toMatchObject({ district: 1, player: { x: hero.x, z: hero.z } });
});

test.each([
  ["warden-finale", "playing", { "warden-finale": true }],
  ["survivor", "playing", { survivor: true }],
  ["convoy", "paused", { relay: true }],
])("tracking %s instead of the relay leaves the run %s", (marker, ...outcome) => {
  const { game } = street();
  Object.assign(game.state, {
    relay: { phase: "available" },
    rescue: { phase: "waiting" },
    wardenFinale: { phase: "breach" },
  });
  vi.spyOn(game, "saveCheckpoint").mockReturnValue(true); // these stumps of records can't be stored
  for (const tracked of ["relay", marker]) {
    game.action("pause");
    game.action("track-objective", tracked);
  }
  expect([game.state.phase, game.tracked]).toEqual(outcome);
});

test("a save that won't outlive the page is not called a success", () => {
  const { game, ui } = street();
  vi.spyOn(game, "saveCheckpoint").mockReturnValue(true);
  game.action("pause");
  game.action("save-game");
  Object.assign(game.saves.storage, { persistent: false });
  game.action("save-game");
  expect(ui.saveNotice.mock.calls).toEqual([[true], [false]]);
});

test("the pause key that is pressed twice pauses, or resumes", () => {
  const { game } = street();
  for (const phase of ["paused", "playing"]) {
    game.action("pause");
    advance(game, 0.2);
    game.action("pause");
    expect(game.state.phase).toBe(phase);
    advance(game, 0.6);
  }
});

test("pause closes an open panel before it resumes", () => {
  let open = false;
  const closePanel = () => {
    open = false;
    return "paused" as const;
  };
  const showSettings = () => {
    open = true;
  };
  const { game } = street({ watch: { ui: { panelOpen: () => open, closePanel, showSettings } } });
  game.action("settings");
  game.action("pause");
  game.action("pause"); // a hand that presses twice
  expect([open, game.state.phase]).toEqual([false, "paused"]);
  advance(game, 0.6);
  game.action("pause");
  expect(game.state.phase).toBe("playing");
});

test.each([
  ["volume:1.5", { volume: 1 }],
  ["volume:loud", {}],
  ["volume:", {}],
  ["controlScale:0", { controlScale: 0.9 }],
  ["autoAim:yes", { autoAim: false }],
  ["quality:low", { quality: "low" }],
  ["controlMode:advanced", { controlMode: "advanced" }],
  ["touchMode:other", {}],
  ["difficulty:story", {}],
  ["constructor:true", {}],
])("the setting %s changes %j and saves", (value, change) => {
  const { game } = street();
  const before = { ...game.settings };
  const save = vi.spyOn(game.saves, "saveSettings");
  game.action("setting", value);
  expect(save).toHaveBeenCalledExactlyOnceWith({ ...before, ...change });
});

test("practice keeps its control mode and its street, and any way home leaves it", () => {
  const { game } = street({ started: false });
  game.action("practice");
  game.action("setting", "controlMode:advanced");
  game.action("select-district", "0");
  game.action("practice-next");
  expect([game.simple, game.state.phase, game.practice?.index]).toEqual([true, "playing", 1]);
  game.action("restart");
  expect([game.practice, game.deploymentBusy]).toEqual([null, false]);
});

test("the street pauses only for a film that shows", () => {
  const film = { finish: vi.fn() };
  const playIntro = vi.fn().mockReturnValueOnce(undefined).mockReturnValue(film);
  const { game } = street({ watch: { page: { playIntro } } });
  game.action("replay-intro");
  game.action("replay-story", "unknown");
  expect(game.state.phase).toBe("playing");
  game.action("replay-story", "ride");
  expect(playIntro).toHaveBeenLastCalledWith(game, undefined, "ride", false);
  expect(game.state.phase).toBe("paused");
  game.finishIntro();
  expect(film.finish).toHaveBeenCalledOnce();
});

test("what the platform refuses is told in a toast", async () => {
  const refuse = () => Promise.reject(new Error("refused"));
  const page = { isPhoneApp: true, requestFullscreen: refuse, exitApp: refuse };
  const { game, ui } = street({ started: false, watch: { page, audio: { unlock: refuse } } });
  for (const name of ["fullscreen", "exit-game", "test-audio"] as const) game.action(name);
  await vi.waitFor(() => expect(ui.toast).toHaveBeenCalledTimes(3), { interval: 1 });
  expect(ui.toast.mock.calls.flat()).toEqual(["FULLSCREEN UNAVAILABLE", "EXIT UNAVAILABLE", "AUDIO UNAVAILABLE"]);
});

test.each([
  [5, 1, false],
  [9, 14, true],
  [9, 14.1, false],
  [20, 18.1, false],
])("a blast of %d m at %d m vibrates: %s", (radius, distance, felt) => {
  const pulse = vi.fn(() => true);
  const { game, hero } = street({ watch: { haptics: { pulse } } });
  game.impactVibration("blast", { x: hero.x + distance, z: hero.z }, radius);
  expect(pulse).toHaveBeenCalledTimes(felt ? 1 : 0);
});
