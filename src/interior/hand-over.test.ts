import { expect, test, vi } from "vitest";
import { advance, createHeadlessGame, type HeadlessOptions, runFrame } from "../app/quiet/headless";
import { defeatFeedback } from "../combat/hero/hurt";
import { makeWay } from "../core/commands/run";
import type { WrackfenGame } from "../core/game";
import { equipWeapon } from "../core/run-state";
import { saveOnLeaving } from "../core/saves/checkpoints";
import { memoryStorage, storageKeys } from "../core/saves/storage";
import { createFollower } from "../missions/kit/escort";
import { cardTo } from "../missions/kit/work";
import { createShopRescue, isValidShopRescue } from "../missions/rescues/shop-rescue";
import { createCampaign } from "../missions/warden/campaign";
import { equipInteriorWeapon } from "./combat";
import { breachAvailable, breachObjective, buildingName, findBreachDoor } from "./entrance";
import { interiorExit } from "./plan";
import { completeBuilding, createBreach, createInteriorEnemy, type InteriorState } from "./record";
import { applyBreachReward } from "./reward";
import { hurtPlayerInside } from "./step";

const streetDoor = { x: 0, z: 6 };
const exit = { x: 12, z: 5 };

/** A street whose hero stands at the marked door. */
function atDoor(options: HeadlessOptions = {}): WrackfenGame {
  const game = createHeadlessGame(options);
  game.state.breachCampaign = true;
  game.state.breach = createBreach(game.state.district, streetDoor);
  game.state.zombies = [];
  return game;
}

async function insideBuilding(options?: HeadlessOptions): Promise<{ game: WrackfenGame; interior: InteriorState }> {
  const game = atDoor(options);
  await game.openBreach();
  const interior = game.state.breach?.interior;
  if (!interior) throw new Error("The building stays shut");
  interior.enemies = [];
  return { game, interior };
}

test("a tap at the door opens the building at once, and the street stands still meanwhile", async () => {
  const game = atDoor();
  const { time } = game.state;
  game.action("vehicle");
  expect(game.breachOpening).toBe(true);
  advance(game, 0.5);
  await vi.waitFor(() => expect(game.breachView).toBeDefined());
  await vi.waitFor(() => expect(game.breachOpening).toBe(false));
  advance(game, 0.5);
  expect(game.state.time).toBe(time);
  expect(game.state.breach?.interior?.clock).toBeGreaterThan(0.4);
});

test("no door opens before a finisher has ended", async () => {
  const finisherProtection = vi.fn().mockReturnValue({ freeze: true });
  const game = atDoor({ watch: { graphics: { finisherProtection } } });
  await game.openBreach();
  expect(game.breachView).toBeUndefined();
  finisherProtection.mockReturnValue(undefined);
  await game.openBreach();
  expect(game.breachView).toBeDefined();
});

test("inside, too, the pause key that is pressed twice pauses, or resumes", async () => {
  const { game } = await insideBuilding();
  for (const phase of ["paused", "playing"]) {
    for (let press = 0; press < 2; press++) game.action("pause");
    expect(game.state.phase).toBe(phase);
    advance(game, 0.6);
  }
});

test("a walk-out pays nothing, shelters the hero and keeps the building as it was left, but for the raised scope", async () => {
  const toast = vi.fn();
  const { game, interior } = await insideBuilding({ watch: { ui: { toast } } });
  interior.items[0].taken = true;
  interior.scope = true;
  interior.clock = 3;
  game.breachView?.action("use");
  expect(game.breachView).toBeUndefined();
  expect(game.state).toMatchObject({ phase: "playing", breach: { phase: "available" } });
  expect(game.playerInvulnerable).toBe(3);
  expect(toast).not.toHaveBeenCalled();
  game.action("vehicle"); // the second half of a double press
  expect(game.breachOpening).toBe(false);
  await game.openBreach();
  expect(game.state.breach?.interior).toBe(interior);
  expect(interior.scope).toBe(false);
});

test("a fall in the street is not blamed on what struck the hero in a building", async () => {
  const { game, interior } = await insideBuilding();
  Object.assign(interior, { clock: 40, invulnerable: 0 });
  hurtPlayerInside(game.state, 20, "armored");
  game.breachView?.action("use");
  game.state.time += 41;
  expect(defeatFeedback(game.state).heading).toBe("RECENT DAMAGE UNAVAILABLE");
});

test("the chainsaw that the hero brought waits in reserve when he leaves with another weapon", async () => {
  const game = atDoor();
  game.action("secondary");
  await game.openBreach();
  equipInteriorWeapon(game.state, "rifle");
  game.leaveBreach(false);
  expect([game.state.player.weapon, game.secondaryWeapon]).toEqual(["rifle", "chainsaw"]);
});

test("the 5-speed stays outside with a hero who comes in with it, and its charge costs a cell", async () => {
  const game = atDoor();
  const { player } = game.state;
  equipWeapon(player, "transitioner");
  player.transition = 2;
  await game.openBreach();
  expect(game.breachView).toBeDefined();
  expect(player).toMatchObject({ weapon: "rifle", transition: 0, cells: 2 });
});

test("a fall is rolled back, and stored so, to the last entry or step: no kill counts twice", async () => {
  const { game, interior } = await insideBuilding();
  const run = game.state;
  Object.assign(interior, { clock: 3, kills: 4 });
  run.kills = 4;
  game.breachView?.action("use");
  run.upgrades.damage = 1.5;
  run.score = 900;
  await game.openBreach();

  Object.assign(interior, { kills: 6, invulnerable: 0 });
  run.kills = 6;
  Object.assign(run.player, { hp: 0.2, shield: 0 });
  interior.enemies = [createInteriorEnemy(1, "walker", interior.x + 1.2, interior.z)];
  expect(game.saveCheckpoint()).toBe(true);
  advance(game, 1);
  expect(interior.failed).toBe(true);
  const kept = { kills: 4, score: 900, player: { hp: 100 }, upgrades: { damage: 1.5 } };
  expect(game.saves.load()).toMatchObject({ ...kept, breach: { interior: { failed: false, kills: 4 } } });

  game.breachView?.action("resume");
  expect(run).toMatchObject({ ...kept, phase: "playing" });
  expect(run.breach?.interior).toMatchObject({ failed: false, kills: 4, invulnerable: 2 });
});

test("a building that can't be shown gives the run back, paused at the door", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const toast = vi.fn();
  const loadBreachView = vi.fn().mockRejectedValueOnce(new Error("offline"));
  const game = atDoor({ watch: { ui: { toast } } });
  const { loadBreachView: load } = game.page;
  Object.assign(game.page, { loadBreachView });
  await game.openBreach();
  expect(toast).toHaveBeenCalledWith("BUILDING NOT READY / PROGRESS RETAINED / TRY AGAIN");
  expect(game.breachError).toContain("offline");
  expect(game.state).toMatchObject({ phase: "paused", breach: { phase: "available" } });

  loadBreachView.mockImplementation(load);
  game.action("resume");
  await game.openBreach();
  expect(game.breachView).toBeDefined();
});

test("who can't get back into the building finds the chainsaw that he brought there in reserve", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const game = atDoor();
  game.action("secondary");
  await game.openBreach();
  equipInteriorWeapon(game.state, "rifle");
  game.saveCheckpoint();
  vi.spyOn(game.page, "loadBreachView").mockRejectedValueOnce(new Error("offline"));
  game.continueRun();
  await vi.waitFor(() => expect(game.breachError).toContain("offline"));
  expect([game.state.player.weapon, game.secondaryWeapon]).toEqual(["rifle", "chainsaw"]);
});

test("a run that begins during the opening is left alone", async () => {
  const game = atDoor();
  const opening = game.openBreach();
  game.reset(1, true);
  await opening;
  expect(game.breachView).toBeUndefined();
  expect(game.state).toMatchObject({ district: 1, phase: "playing" });
  expect(game.breachError).toBe("");
});

test("a forgotten tab that is paused inside writes nothing over a newer run", async () => {
  const storage = memoryStorage();
  const { game } = await insideBuilding({ storage });
  game.action("pause");
  const newer = JSON.stringify({ ...game.saves.load(), score: 5000 });
  storage.setItem(storageKeys.run, newer);
  game.pause(); // as a page does that is hidden
  saveOnLeaving(game);
  runFrame(game, 16);
  expect(storage.getItem(storageKeys.run)).toBe(newer);

  makeWay(game);
  expect([game.breachView, game.state.phase, game.checkpoint?.score]).toEqual([undefined, "ready", 5000]);
});

test("the door is marked once, in the third wave at the earliest", () => {
  const toast = vi.fn();
  const game = createHeadlessGame({ district: 2, watch: { ui: { toast } } });
  const run = game.state;
  Object.assign(run, { breachCampaign: true, wardenCampaign: { ...createCampaign(), signal: true, prototype: true } });
  run.rescue = { ...createFollower(2, 2, exit), phase: "complete" };
  run.wave = 1;
  expect(breachAvailable(run)).toBe(false);
  run.wave = 2;
  game.updateBreach(1 / 60);
  expect(toast).toHaveBeenCalledExactlyOnceWith(
    "BUILDING OPERATION / BLACKWATER FIELD LAB / ENTRANCE MARKED",
    1,
    "reward",
  );
  const door = findBreachDoor(run, game.graphics.obstacles, game.supplyAccess);
  expect(run.breach?.door).toEqual(door);
  expect(breachObjective(run)).toMatchObject({ step: "meet", title: "Enter Blackwater Field Lab", target: door });
  expect(breachAvailable(run)).toBe(false);
});

test("no door is marked in a passage that the streets don't lead to, though the hero sees it", () => {
  const { state: run, graphics, supplyAccess } = createHeadlessGame({ district: 4 });
  Object.assign(run.player, { x: -15, z: 29 });
  const door = findBreachDoor(run, graphics.obstacles, supplyAccess) ?? expect.unreachable();
  expect(supplyAccess.route({ x: 0, z: 5 }, door)).not.toBeNull();
});

test("Riverside's building stands behind the stockroom's door and has the shop's sign", () => {
  const game = createHeadlessGame();
  const run = game.state;
  run.shopRescue = createShopRescue({ x: -38, z: -15 }, exit);
  expect(findBreachDoor(run, [], game.supplyAccess)).toEqual({ x: -38, z: -14.1 });
  run.breach = createBreach(0, { x: -38, z: -14.1 });
  expect(buildingName(run.breach)).toBe("Vobb's Hardware");

  run.breach.phase = "complete";
  expect(applyBreachReward(run)).toBe(true);
  expect(run.shopRescue).toMatchObject({ phase: "escort", choice: "quiet", progress: 7, patient: { phase: "escort" } });
  expect(isValidShopRescue(run.shopRescue)).toBe(true);
});

test("the secured building counts for the street's mission, once, and the profile remembers it", async () => {
  const { game, interior } = await insideBuilding({ district: 1, profile: { wardenCampaign: createCampaign() } });
  const run = game.state;
  run.research = { phase: "uplink", cache: exit, terminal: exit, progress: 2, blocked: "threat" };
  Object.assign(interior, { secured: true, clock: 9 });
  game.breachView?.action("use");
  expect(run).toMatchObject({ score: 750, research: { phase: "complete", blocked: "" }, breach: { rewarded: true } });
  expect(game.saves.profile()).toMatchObject({
    wardenArchive: "decoded",
    wobbinDecoded: 2,
    wardenCampaign: { signal: true },
  });
  expect(applyBreachReward(run)).toBe(false);
});

test.each([
  { progress: {}, told: ["wobbin-maker", "COMMAND NETWORK EXPOSED / HIS GUARDS ARE NEXT"] },
  {
    progress: { operation: { relays: 2, guards: true, linked: false } },
    told: ["wobbin-maker", "BUILDING SECURED / CONTINUE THE DISTRICT RESCUE"],
  },
  { progress: { cured: true }, told: ["BUILDING SECURED / CONTINUE THE DISTRICT RESCUE"] },
])("Turkey Point's building leads to the Warden's guards if any are left: $progress", async ({ progress, told }) => {
  const wardenCampaign = { ...createCampaign(), signal: true, prototype: true, located: true, ...progress };
  const { game, interior } = await insideBuilding({ district: 4, profile: { wardenCampaign } });
  const heard: string[] = [];
  game.audio.radioCall = (line, _delay, allowed = () => true) => allowed() && heard.push(line) > 0;
  game.ui.toast = (text) => void heard.push(text);
  Object.assign(interior, { secured: true, clock: 9 });
  game.breachView?.action("use");
  expect(heard).toEqual(told);
});

test("out of a secured building the hero is led to what is nearest now", async () => {
  const { game, interior } = await insideBuilding({ district: 1 });
  const { time } = game.state;
  const far = cardTo(game.state, { x: 0, z: 60 }, { marker: "operation", step: "fetch", title: "", detail: "" });
  const near: typeof far = { ...far, marker: "relay", distance: 9 };
  game.missionFocus.choose(time, [far]);
  expect(game.missionFocus.choose(time, [far, near])).toBe(far);
  Object.assign(interior, { secured: true, clock: 9 });
  game.breachView?.action("use");
  expect(game.missionFocus.choose(time, [far, near])).toBe(near);
});

test("nobody leaves Riverside's building without Emrick", async () => {
  const { game, interior } = await insideBuilding();
  Object.assign(interior, { secured: true, joined: true });
  Object.assign(interior.patient, { ...interiorExit, z: interiorExit.z - 5 });
  expect(completeBuilding(game.state)).toBe(false);
  interior.patient.z = interiorExit.z - 3.9;
  expect(completeBuilding(game.state)).toBe(true);
});

test("campaign steps that skip one are not stored, so the run stays valid", () => {
  const run = createHeadlessGame({ district: 4, profile: { wardenCampaign: createCampaign() } }).state;
  run.wardenFinale = { phase: "relays", relays: [exit, exit], relay: 0, progress: 1, guards: [], blocked: "" };
  run.breach = { ...createBreach(4, streetDoor), phase: "complete" };
  applyBreachReward(run);
  expect(run.wardenFinale).toMatchObject({ phase: "breach", relay: 2, progress: 0 });
  expect(run.wardenCampaign?.operation).toBeUndefined();

  run.wardenCampaign = { ...createCampaign(), signal: true, prototype: true, located: true };
  run.breach.rewarded = undefined;
  run.wardenFinale.phase = "relays";
  applyBreachReward(run);
  expect(run.wardenCampaign.operation).toEqual({ relays: 2, guards: false, linked: false });
});
