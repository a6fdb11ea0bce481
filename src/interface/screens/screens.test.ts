import { expect, test, vi } from "vitest";
import { missionRecap } from "../../core/progress/recap";
import { createRun, type RunState } from "../../core/run-state";
import { createCampaign } from "../../missions/warden/campaign";
import { html, type Markup } from "../markup";
import { pauseScreen } from "./pause";
import { missionSummary, resultScreen } from "./result";
import { startScreen } from "./start";
import { offeredUpgrades, upgradePreview, waveClearedDispatch } from "./upgrade-preview";

vi.stubGlobal("document", { body: { dataset: {} } });
const profile = { best: 0, kills: 0, unlocked: 2 };

/** The buttons that send an action, each as its words, with a "-" before those of a disabled one. */
function buttons(screen: Markup, action: string): string[] {
  const found = `${screen}`.matchAll(new RegExp(`data-action="${action}"([^>]*)>(.*?)</button>`, "g"));
  return [...found].map(
    ([, attributes, content]) =>
      (attributes.endsWith(" disabled") ? "-" : "") + content.replace(/(<[^>]+>)+/g, " ").trim(),
  );
}

test("the start screen offers the open districts, and a saved run only when there is one", () => {
  const screen = startScreen(createRun(), profile, false);
  expect(buttons(screen, "select-district")).toEqual([
    "Riverside 01",
    "Ironworks 02",
    "Blackwater 03",
    "-Port Dover 04",
    "-Turkey Point 05",
  ]);
  expect(buttons(screen, "continue")).toEqual([]);
  expect(buttons(startScreen(createRun(), profile, true), "continue")).toEqual(["RESUME SAVED RUN"]);
});

test("the pause screen gives only the orders that can be carried out", () => {
  const run = createRun();
  const shown = (action: string) => buttons(pauseScreen(run, profile, html``), action);
  run.player.planes = 0;
  expect(shown("support-menu")).toEqual(["GUNSHIP 2 AVAILABLE", "-AIR STRIKE 0 AVAILABLE"]);
  run.runtime = {
    secondaryWeapon: "axe",
    secondaryAmmo: 1,
    heliTime: 3,
    planeTime: 0,
    airTarget: { x: 0, z: 0, angle: 0 },
    blasts: [],
  };
  expect(shown("support-menu")).toEqual(["-GUNSHIP SUPPORT ACTIVE", "-AIR STRIKE SUPPORT ACTIVE"]);

  expect(shown("lure-menu")).toEqual(["TOSS DECOY &amp; RESUME / 2"]);
  run.distraction = { remaining: 1, age: 8.6, x: 0, z: 0, fromX: 0, fromZ: 0, ids: [] };
  expect(shown("lure-menu")).toEqual(["-TOSS DECOY &amp; RESUME / 1"]);
  run.distraction.age = 8.7;
  expect(shown("lure-menu")).toEqual(["TOSS DECOY &amp; RESUME / 1"]);
});

test("each wave has its own three upgrades", () => {
  expect(
    [0, 1, 2, 3].map((wave) =>
      offeredUpgrades(wave)
        .map(({ id }) => id)
        .join(),
    ),
  ).toEqual(["damage,shield,transitioner", "shield,speed,regen", "speed,air,fireRate", "air,damage,health"]);
});

test("a preview tries the upgrade on a copy", () => {
  const run = createRun();
  run.upgrades.speed = 1.7;
  const before = structuredClone(run);
  expect(upgradePreview(run, "shield").rows).toEqual([
    { label: "Shield capacity", before: "75", after: "110" },
    { label: "Shield now", before: "50", after: "110" },
  ]);
  expect(upgradePreview(run, "speed").note).toMatch(/^Already at the 170% street cap/);
  expect(run).toEqual(before);
});

test("the dispatch speaks of the escort that matters most", () => {
  const run = Object.assign(createRun(), { convoy: { phase: "escort" } });
  expect(waveClearedDispatch(run)).toMatch(/^The convoy is moving/);
  expect(waveClearedDispatch(Object.assign(run, { family: { phase: "escort" } }))).toMatch(/^The siblings/);
});

test("the dispatch names only what the player has heard of, first that to which he is led", () => {
  const run = Object.assign(createRun(), { detour: { phase: "dormant" }, operation: { phase: "supplies" } });
  expect(waveClearedDispatch(run)).toMatch(/^The rescue network is listening/);
  Object.assign(run, { wave: 2, relay: { phase: "available" } });
  expect(waveClearedDispatch(run)).toMatch(/restore the rescue relay\.$/);
  expect(waveClearedDispatch(run, "operation")).toMatch(/secure the street shelter\.$/);
});

test("while the Warden is sought, the dispatch leaves out what only the other story looks for", () => {
  const run = createRun(1);
  expect(waveClearedDispatch(run)).toMatch(/^The amplifier/);
  expect(waveClearedDispatch({ ...run, wardenCampaign: createCampaign() })).toMatch(/^Keep the Ironworks/);
});

test.each([
  ["wardenFinale", "relays", "bring Wobbin's maker home."],
  ["afterlight", "survey", "trace the surviving Dem-T signal."],
])("the dispatch on an open %s keeps the capitals of names", (key, phase, order) => {
  const dispatch = waveClearedDispatch(Object.assign(createRun(4), { [key]: { phase } }));
  expect(dispatch).toBe(`Another wave cleared. Still on the rescue network: ${order}`);
});

test.each<[RunState["phase"], number, string, string]>([
  ["victory", 0, "DISTRICT RECLAIMED.", "next-district"],
  ["victory", 2, "EMBERWAKE REACHES EVERYONE.", "next-district"],
  ["victory", 4, "DISTRICT RECLAIMED.", "restart"],
  ["dead", 0, "OVERRUN.", "restart"],
])("%s in district %i reads %s and leads on by %s", (phase, district, heading, action) => {
  const screen = `${resultScreen({ ...createRun(district), phase }, profile)}`;
  expect(screen).toContain(heading);
  expect(screen).toContain(`data-action="${action}" class="primary-button"`);
  expect(screen.includes("Why Rovan fell")).toBe(phase === "dead");
});

test.each([
  [false, "deploy"],
  [true, "continue"],
])("with a saved run (%s) the start screen's foremost button is %s", (hasSave, action) => {
  const buttons = `${startScreen(createRun(0), profile, hasSave)}`.match(
    /data-action="[\w-]+" class="primary-button"/g,
  );
  expect(buttons).toEqual([`data-action="${action}" class="primary-button"`]);
});

test("only the run that brings the Warden home tells of it; the later ones no longer search for him", () => {
  const wardenCampaign = { ...createCampaign(), signal: true, prototype: true, located: true, cured: true };
  const won = { ...createRun(4), phase: "victory", wardenCampaign } as const;
  const told = ["HIS MAKER IS HOME.", "The Warden comes out alive", "Wobbin got his maker back.", "Stack Hands"];
  const later = `${resultScreen(won, profile)}${startScreen(won, profile, false)}`;
  expect(told.filter((text) => later.includes(text))).toEqual([]);
  expect(later).toContain("SECURE THE TURKEY POINT REFUGE");
  const wardenFinale = { phase: "complete" };
  const screen = `${resultScreen(Object.assign({ ...won }, { wardenFinale }), profile)}`;
  expect(told.filter((text) => !screen.includes(text))).toEqual([]);
});

test("the recap's minutes are not padded", () => {
  expect(`${missionSummary({ ...missionRecap(createRun(), false), seconds: 425 })}`).toContain(">7:05<");
});
