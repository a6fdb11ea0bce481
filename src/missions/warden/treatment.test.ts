import { expect, test } from "vitest";
import {
  createStillStreet,
  enterWave,
  placeHero,
  playStorable,
  playUntil,
  walkHero,
} from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { planarDistance } from "../../core/geometry";
import type { PlayerProfile } from "../../core/progress/profile";
import { killQuota, type RunState } from "../../core/run-state";
import { readyForFinale } from "../framework";
import { createFollower, type EscortRecord } from "../kit/escort";
import { createCampaign } from "./campaign";
import { treatmentObjective } from "./treatment";

const decoded = { unlocked: 2, wardenArchive: "decoded" } as const;

test("the medic's rescue opens the lab beside his exit, and three cycles prepare the treatment", () => {
  const { game, toasts } = createStillStreet({ district: 2, profile: decoded });
  const run = game.state;
  enterWave(game, 2);
  playStorable(game, 7);
  expect([run.treatment, game.treatmentLead]).toEqual([undefined, true]);
  completeMissions(run);
  playUntil(game, () => run.treatment);
  const lab = run.treatment ?? expect.unreachable();
  expect([game.treatmentLead, game.tracked.treatment]).toEqual([false, true]);
  expect(planarDistance(lab, run.rescue?.exit ?? lab)).toBeLessThan(11);

  const { score } = run;
  placeHero(game, lab);
  playStorable(game, 5);
  expect(treatmentObjective(run)).toMatchObject({ title: "Treatment 2/3 / stabilize", progress: expect.closeTo(0.25) });
  playUntil(game, () => lab.phase === "complete");
  expect([run.score - score, game.saves.profile().wardenTreatment]).toEqual([1250, "prepared"]);
  expect(toasts.filter((toast) => /TREATMENT|PROTOTYPE/.test(toast))).toEqual([
    "WARDEN TREATMENT / RESCUE THE BLACKWATER MEDIC",
    "MEDIC SAFE / SECURE THE CYAN TREATMENT LAB",
    "TREATMENT 1/3 SECURED / STABILIZE NEXT",
    "TREATMENT 2/3 SECURED / SEAL NEXT",
    "PROTOTYPE SECURED / +1250 / THE WARDEN STILL NEEDS YOU",
  ]);
});

const here = { x: 0, z: 5 };
const almostSafe: EscortRecord = { ...createFollower(here.x, here.z, here), phase: "escort", progress: 3.9 };
const almostSent = { phase: "uplink", cache: { x: 0, z: -20 }, terminal: here, progress: 7.9, blocked: "" } as const;

test.each<[string, Partial<PlayerProfile>, Partial<RunState>]>([
  ["rescue", decoded, { rescue: almostSafe }],
  ["research", { unlocked: 2, wardenArchive: "carrying" }, { research: almostSent }],
])("the Cycler waits for the medic's lab when the %s is the last mission", (_, profile, last) => {
  const { game } = createStillStreet({ district: 2, profile });
  enterWave(game, 4);
  playStorable(game, 1);
  const run = Object.assign(completeMissions(game.state), structuredClone(last));
  run.waveKills = killQuota(run.district, run.wave);
  placeHero(game, here);
  playUntil(game, () => run.treatment, 4);
  expect(readyForFinale(run)).toBe(false);
});

test.each<[string, Partial<PlayerProfile>, boolean]>([
  ["prepared already", { ...decoded, wardenTreatment: "prepared" }, false],
  ["not decoded", { unlocked: 2, wardenArchive: "carrying" }, false],
  ["in the campaign", { ...decoded, wardenCampaign: { ...createCampaign(), signal: true } }, true],
])("with the research %s", (_, profile, opens) => {
  const { game } = createStillStreet({ district: 2, profile });
  const run = completeMissions(game.state);
  Object.assign(run, { treatment: undefined, breach: undefined });
  enterWave(game, 2);
  playStorable(game, 1);
  expect(run.treatment !== undefined).toBe(opens);
  if (!run.treatment) return;
  walkHero(game, run.treatment);
  playStorable(game, 2);
  expect(run.treatment.progress).toBe(0); // its lab is inside the building
  run.breachCampaign = run.breach = undefined;
  playUntil(game, () => run.treatment?.phase === "complete", 13);
  expect([run.wardenCampaign?.prototype, run.companion?.decoded]).toEqual([true, 3]);
});
