import { expect, test, vi } from "vitest";
import {
  createStillStreet,
  enterWave,
  placeHero,
  playStorable,
  playUntil,
  reopen,
  standEnemy,
  walkHero,
} from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { memoryStorage } from "../../core/saves/storage";
import { createCampaign } from "./campaign";
import { isValidResearch, pursuitObjective, type ResearchMission, researchObjective } from "./research";

test("once Wobbin's signal is read, the notes turn up, and two rings decode them", () => {
  const storage = memoryStorage();
  const { game, toasts } = createStillStreet({ storage, profile: { unlocked: 1, wobbinDecoded: 3 } });
  const run = game.state;
  playStorable(game, 1);
  expect(run.research).toBeUndefined();
  const spoken = vi.spyOn(game, "speak");
  enterWave(game, 1);
  playUntil(game, () => run.research);
  expect(spoken).toHaveBeenCalledWith("archive-found", expect.anything());
  const { cache, terminal } = run.research ?? expect.unreachable();
  expect([game.tracked.research, researchObjective(run)]).toMatchObject([true, { step: "fetch", progress: null }]);

  const { score } = run;
  placeHero(game, cache);
  playStorable(game, 1);
  expect(researchObjective(run)).toMatchObject({ step: "hold", progress: expect.closeTo(0.5), seconds: 2 });
  const enemy = standEnemy(game, "walker", { x: cache.x + 3, z: cache.z });
  playStorable(game, 2);
  expect(researchObjective(run)).toMatchObject({ step: "cover", progress: expect.closeTo(0.5) });
  run.zombies = run.zombies.filter((other) => other !== enemy);
  standEnemy(game, "founder", { x: cache.x + 1, z: cache.z });
  expect(playUntil(game, () => run.research?.phase === "uplink")).toBeCloseTo(1, 1);
  expect(game.saves.profile().wardenArchive).toBe("carrying");

  const later = reopen(storage);
  placeHero(later, terminal);
  playUntil(later, () => later.state.research?.phase === "complete");
  expect(later.saves.profile().wardenArchive).toBe("decoded");
  expect(later.state.score - score).toBe(750);
  expect(toasts.filter((toast) => toast.includes("RESEARCH"))).toEqual([
    "WARDEN / LOST RESEARCH MARKED",
    "RESEARCH SECURED / REACH THE VIOLET UPLINK",
  ]);
});

test("in the campaign's Ironworks the transmitter waits unseen for the building; without one it raises the signal", () => {
  const profile = { wardenCampaign: createCampaign() };
  const { game, toasts } = createStillStreet({ district: 1, profile });
  const run = game.state;
  const drawn = vi.spyOn(game.graphics, "renderResearch");
  const spoken = vi.spyOn(game, "speak");
  enterWave(game, 1);
  playUntil(game, () => run.research);
  const { cache, terminal } = run.research ?? expect.unreachable();
  placeHero(game, cache);
  playStorable(game, 3);
  expect(run.research?.progress).toBe(0);
  expect(drawn.mock.lastCall?.[0]).toBeUndefined();
  expect(toasts).not.toContain("WARDEN / LOST RESEARCH MARKED");
  const linesSaid = () => spoken.mock.calls.map(([line]) => line);
  expect(linesSaid()).not.toContain("archive-found");
  enterWave(game, 2);
  playUntil(game, () => run.breach);
  expect(linesSaid()).toContain("archive-found");

  run.breach = run.breachCampaign = undefined;
  playUntil(game, () => run.research?.phase === "uplink");
  expect(drawn.mock.lastCall?.[0]).toBe(run.research);
  placeHero(game, terminal);
  playUntil(game, () => run.research?.phase === "complete");
  expect([run.wardenCampaign?.signal, run.companion?.decoded]).toEqual([true, 2]);
  expect(game.saves.profile()).toMatchObject({
    wardenArchive: "decoded",
    wobbinDecoded: 2,
    wardenCampaign: { signal: true },
  });
});

test("at Port Dover the delivered shore memory leads to the listening station, and that to the Warden", () => {
  const profile = { wardenCampaign: { ...createCampaign(), signal: true, prototype: true } };
  const { game, toasts } = createStillStreet({ district: 3, profile });
  const run = game.state;
  run.breachCampaign = undefined;
  enterWave(game, 2);
  playStorable(game, 4);
  expect(run.wardenPursuit).toBeUndefined();
  const { coastal } = completeMissions(run);
  run.wardenPursuit = undefined;
  playUntil(game, () => run.wardenPursuit);
  const { cache, terminal } = run.wardenPursuit ?? expect.unreachable();
  if (coastal) coastal.memory = "decoded";
  expect(pursuitObjective(run)).toMatchObject({ step: "wait", title: "Deliver Wobbin's shore memory" });
  if (coastal) coastal.memory = "delivered";

  walkHero(game, cache);
  playUntil(game, () => run.wardenPursuit?.phase === "uplink");
  walkHero(game, terminal);
  playUntil(game, () => run.wardenPursuit?.phase === "complete");
  expect(run.wardenCampaign?.located).toBe(true);
  expect(toasts.slice(-2)).toEqual([
    "RECEIVER SECURED / REACH THE LISTENING STATION",
    "WARDEN LOCATED / TURKEY POINT / KEEP THE PROTOTYPE SAFE",
  ]);
});

const site = { phase: "cache", cache: { x: 0, z: 0 }, terminal: { x: 14, z: 0 }, progress: 1.9, blocked: "path" };

test.each<[boolean, Partial<Record<keyof ResearchMission, unknown>>]>([
  [true, {}],
  [true, { phase: "uplink", progress: 7.9 }],
  [true, { phase: "complete", progress: 8, blocked: "" }],
  [false, { progress: 2 }],
  [false, { phase: "complete", progress: 8 }],
  [false, { phase: "complete", progress: 7, blocked: "" }],
  [false, { terminal: { x: 11.9, z: 0 } }],
  [false, { terminal: { x: 40, z: 0 } }],
  [false, { blocked: "signal" }],
])("%s is the answer to research with %j", (sound, change) => {
  expect(isValidResearch({ ...site, ...change })).toBe(sound);
});
