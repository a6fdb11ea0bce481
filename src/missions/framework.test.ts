import { beforeEach, expect, test, vi } from "vitest";
import { createEmptyStreet, enemyAt } from "../../tests/empty-street";
import { person, quietRun, relayIn } from "../../tests/radio-fixtures";
import { advance } from "../app/quiet/headless";
import { killQuota, type RunState } from "../core/run-state";
import { chapterFor } from "./chapters";
import {
  allMissionsComplete,
  type MissionKey,
  missionChecklist,
  missionObjective,
  missionStatus,
  readyForFinale,
} from "./framework";
import type { MissionEntry } from "./mission-list";

const rows = vi.hoisted((): MissionEntry[] => []);
vi.mock(import("./mission-list"), () => ({ missionList: rows }));

function register(...keys: MissionKey[]): void {
  rows.push(...keys.map((key): MissionEntry => ({ key, title: `Do ${key}`, marker: "relay" })));
}

function clearWaves(run: RunState): RunState {
  return Object.assign(run, { wave: 4, waveKills: killQuota(run.district, 4) });
}

const campaign = { version: 2, signal: false, prototype: false, located: false, cured: false };

beforeEach(() => {
  rows.length = 0;
});

test.each<[number, object, MissionKey[]]>([
  [0, {}, ["family", "shopRescue"]],
  [1, { wardenCampaign: campaign }, ["convoy", "research"]],
  [1, { wardenCampaign: { ...campaign, signal: true } }, ["convoy"]],
  [2, { detour: { phase: "dormant" }, wardenCure: { phase: "complete" } }, ["detour"]],
  [2, { wardenCampaign: campaign, breachCampaign: true }, ["treatment", "breach"]],
  [3, { wardenCampaign: campaign, breach: { phase: "complete" } }, ["coastal", "wardenPursuit"]],
  [4, { wardenCampaign: campaign }, ["coastal", "wardenFinale"]],
  [4, { wardenCampaign: { ...campaign, cured: true } }, ["coastal"]],
])("district %i with %j assigns the relay, the specialist and %j", (district, records, expected) => {
  register("relay", "rescue", "family", "shopRescue", "convoy", "detour", "research", "treatment", "coastal");
  register("wardenPursuit", "wardenFinale", "breach");
  const run = Object.assign(quietRun(), { district }, records);
  expect(missionChecklist(run).map(({ id }) => id)).toEqual(["relay", "rescue", ...expected]);
});

test("the orders name a mission that can be begun, under the district's own title", () => {
  register("relay", "operation");
  const run = clearWaves(Object.assign(quietRun(), { district: 3 }));
  expect(missionStatus(run).next).toContain("Next: Do relay.");
  Object.assign(run, { operation: { phase: "work" } });
  expect(missionStatus(run).next).toContain("Next: Restore the lighthouse.");
  run.relay = relayIn("complete");
  expect(missionStatus(run)).toMatchObject({ short: "TASKS 1/2", remaining: 0 });
  expect(missionObjective(run)).toMatchObject({ title: "District orders", step: "wait", distance: 0 });
});

test("the Warden's rescue lets the Cycler come, but holds the victory back", () => {
  register("wardenFinale");
  const run = clearWaves(Object.assign(quietRun(), { district: 4, wardenCampaign: campaign }));
  expect(readyForFinale(run)).toBe(false);
  Object.assign(run, { wardenFinale: { phase: "cycler" } });
  expect([readyForFinale(run), allMissionsComplete(run)]).toEqual([true, false]);
  expect(missionStatus(run).next).toMatch(/^Wobbin has his maker's attention/);
});

test("the boss waits for the last mission", () => {
  register("rescue");
  const game = createEmptyStreet();
  const run = clearWaves(game.state);
  advance(game, 2);
  expect(run.bossArrival).toBeUndefined();
  run.rescue = { ...person("complete"), progress: 4 };
  advance(game, 2);
  expect(run.bossArrival).toBeDefined();
});

test("the district leads from the horde to the Cycler", () => {
  const run = quietRun();
  run.zombies = [enemyAt("founder", 1, 0), enemyAt("cycler", 2, 0, { hp: 0 }), enemyAt("cycler", 7, 0)];
  const left = killQuota(0, 0);
  expect(missionStatus(run).short).toBe("TASKS 0/0");
  expect(missionObjective(run)).toMatchObject({
    title: `Wave 1/5 / ${left} infected left`,
    detail: `Eliminate ${left} more infected to clear wave 1 of 5. Complete every assigned field mission before the Cycler.`,
    distance: 7,
  });
  run.waveKills = left + 3;
  expect(missionStatus(run)).toMatchObject({ short: "CHOOSE UPGRADE", remaining: 0 });
  expect(missionStatus(clearWaves(run)).short).toBe("CYCLER INCOMING");
  expect(missionObjective(run)).toMatchObject({ title: "Rally on the central street", target: { x: 0, z: 5 } });
  run.bossSpawned = true;
  run.zombies.push(enemyAt("boss", 30, 0));
  expect(missionObjective(run)).toMatchObject({ title: "Defeat the Cycler", step: "meet", distance: 30 });
  run.bossDefeated = true;
  expect(missionStatus(run).short).toBe("DISTRICT SECURED");
  run.phase = "victory";
  expect(missionObjective(run)).toBeNull();
});

test("any number finds a chapter, in either telling", () => {
  expect([-1, 0.9, 7].map((at) => chapterFor(at).title)).toEqual(["THE ROAD HOME", "THE ROAD HOME", "THE LAST SHORE"]);
  expect(chapterFor(2, true).objective).toBe("RESCUE DAKKO / PREPARE THE PROTOTYPE");
});
