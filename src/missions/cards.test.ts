import { expect, test } from "vitest";
import { completeMissions } from "../../tests/finished-missions";
import { person, quietRun, relayIn } from "../../tests/radio-fixtures";
import type { PlayerProfile } from "../core/progress/profile";
import type { RunState } from "../core/run-state";
import { createBreach } from "../interior/record";
import { type MissionCard, requiredMissions } from "./cards";
import type { MissionMarker } from "./framework";
import { rescueConfig } from "./kit/escort";
import { createFamily } from "./rescues/family";
import { createShopRescue } from "./rescues/shop-rescue";
import { createAfterlight } from "./warden/afterlight";
import { createCampaign } from "./warden/campaign";

const origin = { x: 0, z: 0 };
const away = { x: 20, z: 0 };

function runWith(fields: object): RunState {
  return Object.assign(quietRun(), { phase: "paused" }, fields);
}

function cardOf(run: RunState, id: MissionMarker, profile?: Partial<PlayerProfile>): MissionCard | undefined {
  return requiredMissions(run, profile as PlayerProfile | undefined).find((card) => card.id === id);
}

test("a first run lists what will open, the campaign's building among it", () => {
  const operation = { kind: "shelter", phase: "supplies", supplies: origin, site: away, progress: 0, blocked: "" };
  const campaign = { wardenCampaign: createCampaign(), breachCampaign: true };
  const cards = requiredMissions(runWith({ operation, detour: { phase: "dormant" }, ...campaign }));
  expect(cards.map(({ id, state, status }) => [id, state, status])).toEqual([
    ["relay", "locked", "FROM WAVE 2"],
    ["survivor", "locked", "FROM WAVE 3"],
    ["operation", "locked", "FROM WAVE 3"],
    ["breach", "locked", "AWAITING DISTRICT LEAD"],
  ]);
});

const escorted = { ...person("escort"), progress: rescueConfig.seconds / 2 };
const shop = createShopRescue(origin, away);
const family = createFamily(origin, away, away);
const atBarrier = {
  phase: "escort",
  blocked: "path",
  x: 0,
  z: 5.3,
  next: 1,
  progress: 0,
  route: [{ x: 0, z: 27 }, origin, { x: 0, z: -30 }],
  gate: { progress: 2, open: false },
};

test.each<[MissionMarker, object, Partial<MissionCard>]>([
  [
    "relay",
    { relay: { ...relayIn("linking"), progress: 7.9, remaining: 20.2 } },
    { state: "active", status: "7/12s / 21s LEFT" },
  ],
  ["survivor", { rescue: { ...escorted, task: { kind: "power" } } }, { status: "RESTORE POWER 3/6s", progress: 0.5 }],
  [
    "survivor",
    { district: 1, rescue: { ...escorted, task: { kind: "shutter" } } },
    { detail: "Escort the engineer; clear the shutter during a 5-second repair. Wobbin can briefly help." },
  ],
  ["survivor", { rescue: { ...escorted, blocked: "path" } }, { status: "RETURN TO REGROUP" }],
  ["survivor", { rescue: person("complete") }, { reward: "500 score / up to 15 HP" }],
  ["survivor", { district: 2 }, { reward: "1500 score / up to 15 HP / one emergency dressing" }],
  ["family", { rescue: person("complete") }, { state: "locked", status: "FAMILY SIGNAL / FROM WAVE 4" }],
  ["family", { family: { ...family, roles: true } }, { state: "available", status: "0/2 BROTHERS MET" }],
  [
    "shop",
    { shopRescue: { ...shop, phase: "escort", choice: "force", patient: escorted } },
    { state: "active", progress: 0.75 },
  ],
  ["convoy", { district: 1, convoy: atBarrier }, { status: "ROUTE 38%" }],
  [
    "coast",
    { district: 4, wave: 2, coastal: { phase: "decode", memory: "sealed", voyage: "waiting", progress: 3 } },
    { status: "RECOVER WOBBIN MEMORY", progress: 0.375 },
  ],
  ["afterlight", { afterlight: createAfterlight() }, { state: "locked", status: "WORKSHOP SIGNAL / FROM WAVE 2" }],
])("the %s card with %j", (id, fields, expected) => {
  expect(cardOf(runWith(fields), id)).toMatchObject(expected);
});

test("prizes are promised, then told as they were paid", () => {
  const open = runWith({ shopRescue: shop });
  expect(cardOf(open, "shop")?.reward).toBe("750 score / 2 grenades / rooftop lookout access");
  const questPrizes = { shop: { amount: 1, bonusScore: 150 } };
  const done = runWith({ shopRescue: { ...shop, phase: "complete" }, questPrizes });
  expect(cardOf(done, "shop")?.reward).toBe("750 score / +1 grenades / +150 bonus score (stock full)");
});

test("the older story's next steps are known from the profile alone", () => {
  const run = runWith({ district: 2 });
  const decoded = { wardenArchive: "decoded", wardenTreatment: "medic-safe" } as const;
  expect(cardOf(run, "treatment")).toBeUndefined();
  expect(cardOf(run, "treatment", decoded)).toMatchObject({ state: "locked", status: "LAB SIGNAL / FROM WAVE 3" });
  const prepared = { ...decoded, wardenTreatment: "prepared" } as const;
  expect(cardOf(run, "treatment", prepared)).toMatchObject({ state: "complete", progress: 1 });
  expect(cardOf(run, "recovery", prepared)?.status).toBe("WAIT FOR HIS NEXT VISIT / WAVE 3+");
  run.wardenCampaign = createCampaign();
  expect(cardOf(run, "recovery", prepared)).toBeUndefined();

  Object.assign(run, { research: { phase: "complete", progress: 8 } });
  expect(cardOf(run, "research", prepared)?.detail).toContain("The search for a cure continues.");
  expect(cardOf(run, "research", { ...prepared, wardenCure: "cured" })?.detail).toBe("His treatment notes survived.");
});

test("what is worked on indoors leads to the door until the building is secure", () => {
  const run = runWith({ shopRescue: shop, wardenCampaign: createCampaign(), breachCampaign: true });
  expect(cardOf(run, "shop")?.status).toBe("AWAITING BUILDING LEAD");
  run.breach = createBreach(0, away);
  expect(cardOf(run, "shop")).toMatchObject({ state: "available", status: "BUILDING ENTRANCE MARKED" });
  expect(cardOf(run, "breach")).toMatchObject({ state: "available", status: "ENTRANCE MARKED" });
  completeMissions(run);
  expect(cardOf(run, "shop")?.status).toBe("SHOPKEEPER SAFE");

  const wardenCampaign = { ...createCampaign(), signal: true, prototype: true, located: true, cured: true };
  const later = runWith({ district: 4, wardenCampaign, breachCampaign: true });
  expect(cardOf(later, "warden-finale")?.status).toBe("CURE CONFIRMED / STACK HANDS");
  expect(cardOf(later, "breach")?.reward).toBe("District rescue");
});

test("in the pause menu the last rescue's card says what to do now", () => {
  const wardenCampaign = { ...createCampaign(), signal: true, prototype: true, located: true };
  const run = runWith({ district: 4, wave: 3, wardenCampaign });
  const status = () => cardOf(run, "warden-finale")?.status;
  expect(status()).toBe("SECURE THE REFUGE / FROM WAVE 4");
  const finale = { phase: "relays", relays: [origin, away], relay: 1, progress: 0, guards: [], blocked: "" };
  Object.assign(run, { wardenFinale: finale });
  expect(status()).toBe("BREAK COMMAND RELAY 2/2");
  Object.assign(finale, { phase: "cycler", relay: 2 });
  expect(status()).toBe("FINISH DISTRICT WORK / CYCLER NEXT");
  Object.assign(finale, { phase: "extract" });
  expect(status()).toBe("RETURN TO WOBBIN'S MAKER");
  Object.assign(run, { wardenRecovery: { commander: 1, phase: "escort", contact: 2, patient: person("escort") } });
  expect(status()).not.toMatch(/FROM WAVE|RETURN TO WOBBIN/);
});
