import { expect, test } from "vitest";
import { completeMissions } from "../../tests/finished-missions";
import { createHeadlessGame } from "../app/quiet/headless";
import type { PlayerProfile } from "../core/progress/profile";
import { createCampaign } from "./warden/campaign";

const signal = { ...createCampaign(), signal: true };
const located = { ...signal, prototype: true, located: true };

test.each<[string, Partial<PlayerProfile>, Partial<PlayerProfile>]>([
  ["a signal", { wardenCampaign: signal }, { wardenCampaign: signal, wardenArchive: "decoded" }],
  [
    "a prepared treatment",
    { wardenCampaign: signal, wardenArchive: "decoded", wardenTreatment: "prepared" },
    { wardenCampaign: { ...signal, prototype: true } },
  ],
  ["his place", { wardenCampaign: located }, { wardenArchive: "decoded", wardenTreatment: "prepared" }],
  [
    "a cured Warden",
    { wardenCampaign: { ...located, cured: true } },
    { wardenRecovery: "evacuated", wardenCure: "cured" },
  ],
  ["the older story", { wardenArchive: "decoded" }, { wardenArchive: "decoded" }],
])("of %s, a profile that lost one half gets it back before a run", (_, profile, mended) => {
  const game = createHeadlessGame({ profile: { unlocked: 4, ...profile } });
  expect(game.saves.profile()).toMatchObject(mended);
  expect(game.state.wardenCampaign !== undefined).toBe(profile.wardenCampaign !== undefined);
});

test("a restored run is raised to what the profile's campaign has reached", () => {
  const operation = { relays: 2, guards: true, linked: false };
  const game = createHeadlessGame({ district: 4, profile: { wardenCampaign: { ...located, operation } } });
  const run = structuredClone(completeMissions(game.state));
  const { wardenFinale: finale, wardenCampaign: campaign } = run;
  if (!finale || !campaign) throw new Error("No last chapter");
  campaign.operation = undefined;
  run.wardenFinale = { phase: "relays", relays: finale.relays, relay: 0, progress: 3, guards: [], blocked: "" };
  game.restoreRun(structuredClone(run));
  expect(game.state.wardenFinale).toMatchObject({ phase: "breach", relay: 2, progress: 0, guardsResolved: true });

  game.saves.rememberCampaign({ ...located, cured: true });
  game.restoreRun(run);
  expect([game.state.wardenFinale, game.state.wardenRecovery, game.wardenCured]).toEqual([undefined, undefined, true]);
});
