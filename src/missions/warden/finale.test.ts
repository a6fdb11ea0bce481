import { expect, test, vi } from "vitest";
import {
  createStillStreet,
  enterWave,
  placeHero,
  playStorable,
  playUntil,
  reopen,
  walkHero,
} from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { runFrame } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { planarDistance } from "../../core/geometry";
import { memoryStorage } from "../../core/saves/storage";
import { createCampaign, type WardenCampaign } from "./campaign";
import { finaleCommander, finaleObjective, finaleTarget, guardSpots } from "./finale";
import { wardenRecoveryObjective } from "./recovery";

const located: WardenCampaign = { ...createCampaign(), signal: true, prototype: true, located: true };
const prepared = { wardenArchive: "decoded", wardenTreatment: "prepared" } as const;

/** Turkey Point with all other missions done, played outdoors. */
function openLastChapter(operation?: WardenCampaign["operation"]) {
  const storage = memoryStorage();
  const profile = { ...prepared, wardenCampaign: { ...located, ...(operation && { operation }) } };
  const street = createStillStreet({ storage, district: 4, profile });
  const speak = vi.spyOn(street.game, "speak");
  const run = completeMissions(street.game.state);
  Object.assign(run, { breachCampaign: undefined, breach: undefined, wardenFinale: undefined });
  enterWave(street.game, 3);
  playUntil(street.game, () => run.wardenFinale);
  return { ...street, speak, storage, run, finale: run.wardenFinale ?? expect.unreachable() };
}

function killGuards({ state }: WrackfenGame): void {
  const { wardenFinale } = state;
  state.zombies = state.zombies.filter(({ id }) => !wardenFinale?.guards.includes(id));
}

function fellCycler(game: WrackfenGame): void {
  enterWave(game, 4);
  game.state.bossSpawned = game.state.bossDefeated = true;
}

test("the campaign ends outdoors: relays, guards, Wobbin's word, the Cycler, the way home and the reunion", () => {
  const { game, run, finale, toasts, speak, storage } = openLastChapter();
  expect(speak.mock.calls.map(([line]) => line)).toContain("maker-network");
  expect(finaleObjective(run)).toMatchObject({ title: "Break command relay 1/2", step: "fetch" });
  for (const relay of finale.relays) {
    const { relay: broken } = finale;
    walkHero(game, relay);
    playUntil(game, () => finale.relay > broken);
  }
  expect(game.saves.profile().wardenCampaign?.operation).toEqual({ relays: 2, guards: false, linked: false });

  placeHero(game, { x: 0, z: 5 });
  playUntil(game, () => finale.guards.length === 6);
  const warden = finaleCommander(run) ?? expect.unreachable();
  const kinds = finale.guards.map((id) => run.zombies.find((enemy) => enemy.id === id)?.kind);
  expect(kinds).toEqual(["armored", "armored", "runner", "runner", "runner", "runner"]);
  expect(finaleObjective(run)?.title).toBe("Separate his guard / 6 remaining");
  killGuards(game);
  const crowded = { ...run, wardenFinale: { ...finale, guards: finale.guards.slice(0, 2) } };
  expect(finaleObjective(crowded)?.title).toBe("Separate his guard / 4 remaining"); // the others still have to come
  playUntil(game, () => finale.phase === "connect");

  walkHero(game, game.supplyAccess.place(warden.x + 1, warden.z + 1) ?? warden);
  expect(finaleObjective(run)).toMatchObject({ step: "hold", title: "Cover Wobbin / Reach his maker" });
  playUntil(game, () => finale.phase === "cycler");
  expect([run.wardenCampaign?.operation?.linked, run.companion?.phase]).toEqual([true, "leaving"]);
  expect(finaleObjective(run)).toBeNull(); // what is left, and the way to the Cycler, are the district's orders

  fellCycler(game);
  run.player.hp = 20;
  const order = () => speak.mock.calls.find(([line]) => line === "maker-extract");
  playUntil(game, order);
  expect(finaleTarget(run)).toBe(warden); // the map marks him until he follows
  const fits = () => order()?.[1]?.();
  expect(fits()).toBe(true);
  playUntil(game, () => run.wardenRecovery?.phase === "escort");
  expect(fits()).toBe(false); // nobody is sent back to a Warden who walks beside him
  game.dialogue.heard("maker-extract", run.time);
  expect(fits()).toBe(true); // what has begun keeps its captions
  expect(run.player.hp).toBeGreaterThanOrEqual(50);
  expect(wardenRecoveryObjective(run)).toMatchObject({ marker: "recovery", title: "Bring him home" });
  const { score } = run;
  walkHero(game, run.rescue?.exit ?? expect.unreachable());
  playUntil(game, () => finale.phase === "complete");
  expect(run.score - score).toBe(5000);
  expect(game.saves.profile()).toMatchObject({ wardenCure: "cured", wardenCampaign: { cured: true } });

  const later = reopen(storage);
  expect(later.state.wardenFinale?.reunion).toBeGreaterThan(3.9);
  for (const here of [game, later]) {
    const showPhase = vi.spyOn(here.ui, "showPhase");
    const { time } = here.state;
    runFrame(here, 3000);
    expect([here.state.phase, here.state.time, here.state.companion?.personality?.reaction?.kind]).toEqual([
      "playing",
      time,
      "paw",
    ]);
    runFrame(here, 1000);
    expect(here.state.phase).toBe("victory");
    expect(showPhase).toHaveBeenCalledOnce(); // its screen covers how he leaves
    expect(here.state.zombies.some(({ kind }) => kind === "founder")).toBe(false);
  }
  expect(toasts.filter((toast) => /RELAY|NETWORK|GUARDS|WOBBIN HAS|CYCLER DOWN|WARDEN/.test(toast))).toEqual([
    "FINAL RESCUE / BREAK TWO WHITE COMMAND RELAYS",
    "COMMAND RELAY 1/2 DISABLED / SECOND WHITE RELAY MARKED",
    "NETWORK EXPOSED / SEPARATE THE WARDEN FROM HIS SIX GUARDS",
    "GUARDS DOWN / REACH THE ICE-BLUE RING / COVER WOBBIN",
    "WOBBIN HAS HIS ATTENTION / DEFEAT CYCLER BEFORE EXTRACTION",
    "CYCLER DOWN / RETURN TO THE WARDEN / TREAT AND ESCORT HIM TO EVAC",
    "WARDEN STABILIZED / ESCORT TO EVAC",
    "THE WARDEN / SIGNAL LOST",
  ]);
});

test("Wobbin reaches his maker from behind a corner, too", () => {
  const { game, run, finale } = openLastChapter({ relays: 2, guards: true, linked: false });
  playUntil(game, () => finale.phase === "connect");
  const house =
    game.graphics.obstacles.find(({ x, w, d }) => Math.abs(x) < 30 && w > 8 && d > 6) ?? expect.unreachable();
  const corner = { x: house.x + house.w / 2, z: house.z + house.d / 2 };
  const warden = finaleCommander(run) ?? expect.unreachable();
  game.enemyBodies.get(warden.id)?.setPosition({ x: corner.x + 1, y: corner.z - 1.5 });
  placeHero(game, { x: corner.x + 2.5, z: corner.z - 1.5 });
  const behind = { phase: "active", x: corner.x - 1.5, z: corner.z + 1 };
  Object.assign(run.companion ?? {}, { ...behind, visits: 1, remaining: 20 });
  const room = vi.spyOn(game.graphics, "companionVisible").mockReturnValue(false);
  playStorable(game, 0.5);
  expect(run.companion).toMatchObject(behind); // he stays until there is a better place
  room.mockRestore();
  playUntil(game, () => finale.phase === "cycler");
});

test("a later attempt begins where the last one got to", () => {
  const { game, run, finale, toasts, speak } = openLastChapter({ relays: 2, guards: true, linked: true });
  expect(speak.mock.calls.map(([line]) => line)).not.toContain("maker-network"); // nobody is sent to guards who are gone
  expect(finale).toMatchObject({ phase: "cycler", relay: 2, guardsResolved: true });
  expect([finale.guards, finaleCommander(run)?.kind]).toEqual([[], "founder"]);
  expect(toasts.at(-1)).toBe("WOBBIN HAS HIS ATTENTION / DEFEAT CYCLER BEFORE EXTRACTION");
  playStorable(game, 20);
  expect(finaleCommander(run)).toBeDefined();
});

test("a guard's own side comes first, then 15 degrees to either side of it", () => {
  const spots = guardSpots({ x: 0, z: 0 }, 2);
  const bearings = spots.map(({ x, z }) => Math.round((Math.atan2(x, z) * 180) / Math.PI));
  expect([spots.length, ...bearings.slice(0, 5)]).toEqual([72, 120, 135, 105, 150, 90]);
  expect(Math.hypot(spots[24].x, spots[24].z)).toBeCloseTo(4.8);
  expect(planarDistance(spots[23], spots[0])).toBeCloseTo(6.4);
});
