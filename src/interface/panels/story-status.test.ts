import { expect, test } from "vitest";
import type { PlayerProfile } from "../../core/progress/profile";
import { createRun, type RunState } from "../../core/run-state";
import { storyStatusCards } from "./story-status";

const fresh: PlayerProfile = { best: 0, kills: 0, unlocked: 0 };
const campaign = { version: 2, signal: true, prototype: true, located: false, cured: false } as const;

function statuses(profile: Partial<PlayerProfile>, run?: Partial<RunState>): string[] {
  const cards = storyStatusCards({ ...fresh, ...profile }, run && Object.assign(createRun(), run));
  return cards.map(({ id, status }) => `${id}: ${status}`);
}

test("a new player's story has everything ahead", () => {
  expect(statuses({}, {})).toEqual(["home: STILL OUT THERE", "wobbin: 0/3 SIGNAL FRAGMENTS", "warden: UNRESOLVED"]);
});

test.each<[string, Partial<PlayerProfile>, object]>([
  ["warden: ARCHIVE RECOVERED", {}, { research: { phase: "uplink" } }],
  ["warden: ARCHIVE DECODED", { wardenArchive: "carrying" }, { research: { phase: "complete" } }],
  ["warden: TREATMENT PREPARED", { wardenArchive: "decoded", wardenTreatment: "prepared" }, {}],
  ["warden: HOME / NOT YET CURED", { wardenRecovery: "evacuated" }, {}],
  ["warden: CURE CONFIRMED", {}, { wardenCure: { phase: "complete" } }],
  ["warden: PROTOTYPE / WARDEN STILL MISSING", { wardenRecovery: "evacuated" }, { wardenCampaign: campaign }],
  ["afterlight: SIGNAL UNTRACED", { wardenCure: "cured" }, {}],
  ["afterlight: PORT DOVER LEAD", { wardenCure: "cured", afterlight: "mapped" }, {}],
  ["wobbin: 2/3 SIGNAL FRAGMENTS", { wobbinDecoded: 2 }, {}],
])("%s", (status, profile, run) => {
  expect(statuses(profile, run)).toContain(status);
});

test("a campaign's cure leads to no afterlight", () => {
  const cured = { ...campaign, located: true, cured: true };
  expect(statuses({ wardenCampaign: cured })).toEqual([
    "home: STILL OUT THERE",
    "wobbin: 0/3 SIGNAL FRAGMENTS",
    "warden: CURE CONFIRMED",
  ]);
});

test("those at home are named, and a running mission tells what it still owes", () => {
  const records = { detour: { phase: "dormant" }, breach: { phase: "available" } };
  const run = Object.assign(createRun(), { phase: "paused", breachCampaign: true, ...records });
  const [home, , , district] = storyStatusCards({ ...fresh, homeContacts: ["family", "mechanic"] }, run);
  expect(home.detail).toMatch(/^Marrek \/ Riverside mechanic, Corrick and Dakko\. Back at shelter/);
  expect(district.detail).toMatch(/^Unfinished: Complete the building operation\./);
});
