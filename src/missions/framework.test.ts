import { expect, test } from "vitest";
import { createEmptyStreet, enemyAt } from "../../tests/empty-street";
import { completeMissions } from "../../tests/finished-missions";
import { quietRun, relayIn } from "../../tests/radio-fixtures";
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
  runSummary,
} from "./framework";

function clearWaves(run: RunState): RunState {
  return Object.assign(run, { wave: 4, waveKills: killQuota(run.district, 4) });
}

const campaign = { version: 2, signal: false, prototype: false, located: false, cured: false };

test.each<[number, object, MissionKey[]]>([
  [0, {}, ["family", "shopRescue"]],
  [1, { wardenCampaign: campaign }, ["convoy", "research"]],
  [1, { wardenCampaign: { ...campaign, signal: true } }, ["convoy"]],
  [2, { detour: { phase: "dormant" }, wardenCure: { phase: "complete" } }, ["detour", "wardenCure"]],
  [2, { wardenCampaign: campaign, breachCampaign: true }, ["treatment", "breach"]],
  [3, { wardenCampaign: campaign, breach: { phase: "complete" } }, ["coastal", "wardenPursuit"]],
  [4, { wardenCampaign: campaign }, ["coastal", "wardenFinale"]],
  [4, { wardenCampaign: { ...campaign, cured: true } }, ["coastal"]],
])("district %i with %j assigns the relay, the specialist and %j", (district, records, expected) => {
  const run = Object.assign(quietRun(), { district }, records);
  expect(missionChecklist(run).map(({ id }) => id)).toEqual(["relay", "rescue", ...expected]);
});

test("the orders name a mission that can be begun, under the district's own title", () => {
  const run = clearWaves(Object.assign(quietRun(), { district: 3 }));
  expect(missionStatus(run).next).toContain("Next: Restore the rescue relay.");
  Object.assign(run, { operation: { phase: "work" } });
  expect(missionStatus(run).next).toContain("Next: Restore the lighthouse.");
  run.relay = relayIn("available");
  expect(missionStatus(run, "operation").next).toContain("Next: Restore the lighthouse."); // there the tracker leads
  run.relay = relayIn("complete");
  expect(missionStatus(run)).toMatchObject({ short: "TASKS 1/4", remaining: 0 });
  expect(missionObjective(run)).toMatchObject({ title: "District orders", step: "wait", distance: 0 });
});

test("the summary tells what the district has gained, and who was left behind", () => {
  const run = completeMissions(Object.assign(quietRun(), { district: 3 }));
  expect(runSummary(run)).toEqual({
    objective: "HARBOR BOATS DEPARTED",
    survivor: "BROUGHT TO SAFETY",
    relay: "LINK RESTORED",
  });
  run.relay = relayIn("expired");
  run.rescue = undefined;
  expect(runSummary(run)).toMatchObject({ survivor: "NOT EVACUATED", relay: "NOT RESTORED" });
});

test("the Warden's rescue lets the Cycler come, but holds the victory back", () => {
  const run = completeMissions(clearWaves(Object.assign(quietRun(), { district: 4, wardenCampaign: campaign })));
  run.wardenFinale = undefined;
  expect(readyForFinale(run)).toBe(false);
  Object.assign(run, { wardenFinale: { phase: "cycler" } });
  expect([readyForFinale(run), allMissionsComplete(run)]).toEqual([true, false]);
  expect(missionStatus(run).next).toMatch(/^Wobbin has his maker's attention/);
  run.relay = relayIn("available");
  expect(missionStatus(run, "warden-finale").next).toContain("Next: Restore the rescue relay.");

  const elsewhere = completeMissions(clearWaves(Object.assign(quietRun(), { wardenCampaign: campaign })));
  expect(missionStatus(elsewhere).next).toMatch(/^Waves and field missions complete/);
});

test("the boss waits for the last mission", () => {
  const game = createEmptyStreet();
  const run = completeMissions(clearWaves(game.state));
  const { relay } = run;
  run.relay = undefined;
  advance(game, 2);
  expect(run.bossArrival).toBeUndefined();
  run.relay = relay;
  advance(game, 2);
  expect(run.bossArrival).toBeDefined();
});

test("the district leads from the horde to the Cycler", () => {
  const run = completeMissions(quietRun());
  run.zombies = [enemyAt("founder", 1, 0), enemyAt("cycler", 2, 0, { hp: 0 }), enemyAt("cycler", 7, 0)];
  const left = killQuota(0, 0);
  expect(missionStatus(run).short).toBe("TASKS 4/4");
  expect(missionObjective(run)).toMatchObject({
    title: `Wave 1/5 / ${left} infected left`,
    detail: `Eliminate ${left} more infected to clear wave 1 of 5. Complete every assigned field mission before the Cycler.`,
    distance: 7,
  });
  run.zombies.push(enemyAt("walker", 0, 9));
  expect(missionObjective(run, (_, { x }) => x === 0)).toMatchObject({ target: { x: 0, z: 9 } }); // the other is behind a house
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
