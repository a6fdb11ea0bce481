import { expect, test } from "vitest";
import { fullRun } from "../../../tests/full-run";
import type { PlayerProfile } from "./profile";
import { freshStoryCount, isValidStorySeen, storyEntries, storyIds, wobbinLog } from "./story-library";

const newcomer: PlayerProfile = { best: 0, kills: 0, unlocked: 0 };
const wardenCampaign = { version: 2, signal: true, prototype: false, located: false, cured: false } as const;

test("a newcomer has four films, none of them new", () => {
  const entries = storyEntries(newcomer);
  expect(entries.filter(({ open }) => open).map(({ id }) => id)).toEqual(["departure", "garage", "ride", "warden"]);
  expect([entries.length, freshStoryCount(newcomer)]).toEqual([21, 0]);
});

test.each<[Partial<PlayerProfile>, string[]]>([
  [{ homeContacts: ["engineer", "ranger"] }, ["brother-marrek"]],
  [{ homeContacts: ["mechanic", "family"] }, ["brother-marrek", "brothers-corrick-dakko", "brothers-home"]],
  [{ wobbinDecoded: 2, storySeen: ["signal-1"] }, ["signal-2", "wobbin-1"]],
  [{ unlocked: 2 }, []],
  [{ unlocked: 3 }, ["coastal"]],
  [{ wardenCampaign }, ["warden-search"]],
])("with %j the new entries are %j", (fields, fresh) => {
  const entries = storyEntries({ ...newcomer, ...fields });
  expect(entries.filter((entry) => entry.fresh).map(({ id }) => id)).toEqual(fresh);
});

test("the run's finds show at once, and locked entries keep their secrets", () => {
  const entries = storyEntries({ ...newcomer, wobbinDecoded: 1, wardenCampaign }, fullRun());
  expect(Object.fromEntries(entries.map((entry) => [entry.id, entry]))).toMatchObject({
    "quarro-receipt": { fresh: true },
    "quarro-bench": { open: false, hint: "Recover the QUARRO TOOL & DIE record in Ironworks." },
    warden: { open: false },
    "wobbin-1": { title: "A Little Dog Named Wobbin" },
    "wobbin-2": { title: "A Familiar Phrase" },
  });
  expect(wobbinLog({ ...newcomer, wardenCure: "cured", afterlight: "mapped" }).map(({ open }) => open)).toEqual([
    false,
    false,
    true,
    false,
  ]);
});

test("a list of seen entries holds each known id at most once", () => {
  expect([storyIds, ["ride", "ride"], ["credits"]].map(isValidStorySeen)).toEqual([true, false, false]);
});
