import { expect, test } from "vitest";
import { createHeadlessGame } from "../../app/quiet/headless";
import { createRun } from "../../core/run-state";
import {
  createCampaign,
  decodeSignal,
  isValidWardenCampaign,
  mergeWardenCampaign,
  type WardenCampaign,
} from "./campaign";

const located: WardenCampaign = { ...createCampaign(), signal: true, prototype: true, located: true };
const operation = { relays: 1, guards: false, linked: false };

test("merging keeps the furthest of each", () => {
  const behind = { ...createCampaign(), signal: true };
  expect(mergeWardenCampaign(behind, { ...located, operation })).toEqual({ ...located, operation });
  expect(mergeWardenCampaign(located, behind)).toEqual(located);
  const broken = { relays: 2, guards: true, linked: false };
  expect(mergeWardenCampaign({ ...located, operation: broken }, { ...located, operation }).operation).toEqual(broken);
});

test.each<[boolean, object]>([
  [true, createCampaign()],
  [true, { ...located, operation }],
  [false, { ...createCampaign(), version: 1 }],
  [false, { ...located, signal: false }],
  [false, { ...createCampaign(), cured: true }],
  [false, { ...createCampaign(), operation }],
  [false, { ...located, operation: { relays: 1, guards: true, linked: false } }],
  [false, { ...located, operation: { relays: 2, guards: false, linked: true } }],
  [false, { ...located, operation: [] }],
])("%s is the answer to %j", (sound, value) => {
  expect(isValidWardenCampaign(value)).toBe(sound);
});

test("a profile's campaign goes on in each new run, as a copy and with its building, and can be stored", () => {
  const game = createHeadlessGame({ district: 4, profile: { wardenCampaign: { ...located, operation } } });
  const run = game.state;
  expect(run).toMatchObject({ wardenCampaign: { located: true, operation }, breachCampaign: true });
  if (run.wardenCampaign?.operation) run.wardenCampaign.operation.relays = 2;
  expect(game.saves.profile().wardenCampaign?.operation?.relays).toBe(1);
  expect(game.saveCheckpoint()).toBe(true);
  expect(game.saves.profile().wardenCampaign?.operation?.relays).toBe(2);
});

test("the story raises Wobbin's stage only in the campaign, and never lowers it", () => {
  const run = createRun();
  expect([decodeSignal(run, 2), run.companion]).toEqual([false, undefined]);
  run.wardenCampaign = createCampaign();
  expect([decodeSignal(run, 1), run.companion]).toEqual([false, expect.objectContaining({ decoded: 1, visits: 1 })]);
  expect([decodeSignal(run, 2), decodeSignal(run, 1)]).toEqual([true, false]);
  expect(run.companion).toMatchObject({ decoded: 2, visits: 2, signal: -1 });
});
