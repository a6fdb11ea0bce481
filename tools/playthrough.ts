// npm run tool tools/playthrough.ts [name…]: plays the built game as a person would, and leaves pictures in shots/.
// Slow with software drawing, so it is no part of the tests.
import assert from "node:assert/strict";
import { createHeadlessGame } from "../src/app/quiet/headless";
import type { PlayerProfile } from "../src/core/progress/profile";
import type { RunState } from "../src/core/run-state";
import { memoryStorage, storageKeys } from "../src/core/saves/storage";
import { districts, lastWave } from "../src/core/tables";
import { missionChecklist } from "../src/missions/framework";
import { isMarkerActive } from "../src/missions/guidance/guidance";
import { Bot } from "../tests/bot";
import { completeMissions } from "../tests/finished-missions";
import { scenes } from "../tests/scenes";
import { winDistrict } from "../tests/story";
import { type GameBrowser, withBrowser } from "./browser/kit";
import { slowLine, watchFrames } from "./browser/slow-line";
import type { TabOptions } from "./browser/tab";
import { Thumbs } from "./browser/thumbs";
import { Visitor } from "./browser/visitor";
import { desktop } from "./shot-table";

const button = (action: string, value?: string | number) =>
  `[data-action="${action}"]${value === undefined ? "" : `[data-value="${value}"]`}`;
const anyUpgrade = `.upgrade-card${button("upgrade")}`;
const resultScreen = ".result-menu"; // a victory's comes once the Cycler has fallen

/** What the bot had stored when he first came to a wave on Story. */
async function savedByBot(wave: number, district: number = districts.riverside): Promise<RunState> {
  const game = createHeadlessGame({ difficulty: "story", district });
  const bot = new Bot(game);
  while (game.state.wave < wave && !game.completed) await bot.play(1);
  const run = game.saves.load();
  assert.equal(run?.wave, wave);
  return run;
}

/** The last wave with nobody left to bring home: who plays in the browser only walks and fights. */
async function savedBeforeCycler(district?: number): Promise<RunState> {
  return completeMissions(await savedByBot(lastWave, district));
}

/** What a player has stored who has won every district before this one. */
async function profileBefore(district: number): Promise<PlayerProfile> {
  const game = createHeadlessGame({ started: false });
  for (let won = 0; won < district; won++) await winDistrict(game, won);
  return game.saves.profile();
}

/** The browser's own, when the studio's film asks for its sound before the first press. */
const firstPressAdvice = "The AudioContext was not allowed to start.";

async function visit(
  browser: GameBrowser,
  name: string,
  options: TabOptions,
  play: (visitor: Visitor) => Promise<void>,
): Promise<void> {
  const tab = await browser.open(options);
  const { page } = tab;
  const thumbs = options.touch ? new Thumbs(page, await page.context().newCDPSession(page)) : undefined;
  const visitor = new Visitor(tab, name, thumbs);
  await play(visitor);
  const warnings = tab.warnings.filter((text) => !text.startsWith(firstPressAdvice));
  assert.deepEqual([...tab.errors, ...warnings], []);
  await visitor.note("done, without an error or a warning in the console");
  await tab.close();
}

async function deployOnStory(visitor: Visitor): Promise<void> {
  await visitor.press(button("difficulty", "story"));
  await visitor.press(button("deploy"));
}

async function clearWave(visitor: Visitor): Promise<void> {
  assert.equal(await visitor.fight(), "upgrade");
  await visitor.picture();
  await visitor.press(anyUpgrade);
}

const storedRun = ({ tab }: Visitor): Promise<string> => tab.page.evaluate((key) => localStorage[key], storageKeys.run);

/** Leaves for the start screen, and reloads the page. */
async function quit(visitor: Visitor): Promise<void> {
  await visitor.pause();
  await visitor.press(button("save-exit"));
  await visitor.reload();
  await visitor.tab.until(() => window.game?.state);
  await visitor.tab.skipFilms();
}

/** Answers the run that was stored. */
async function resume(visitor: Visitor): Promise<RunState> {
  const { page } = visitor.tab;
  const stored: RunState = JSON.parse(await storedRun(visitor));
  // The run as it stands right after the press, before a frame can move anyone.
  const resumed = page.evaluate(
    () =>
      new Promise<RunState>((resolve) => addEventListener("click", () => resolve(structuredClone(window.game.state)))),
  );
  await visitor.press(button("continue"));
  const { player, zombies } = JSON.parse(JSON.stringify(await resumed));
  assert.deepEqual({ player, zombies }, { player: stored.player, zombies: stored.zombies });
  await visitor.fight(2);
  await visitor.note(`resumed in the same place among the same ${zombies.length} enemies`);
  return stored;
}

const filmPictures = 3000; // ms between two

/** Sits through both opening films, and the game's loading between them. */
async function watchFilms(visitor: Visitor): Promise<void> {
  const { page } = visitor.tab;
  while (!(await page.evaluate(() => window.game?.state && !window.game.page.filmShowing))) {
    await visitor.picture();
    await page.waitForTimeout(filmPictures);
  }
}

/** Opens the pause menu's list of missions. */
async function openMissions(visitor: Visitor): Promise<void> {
  await visitor.picture();
  await visitor.press('summary[aria-label^="REQUIRED MISSIONS"]');
  await visitor.picture();
}

/** The first wave's four missions, none of which can be tracked yet. */
async function readOrders(visitor: Visitor): Promise<void> {
  const { page } = visitor.tab;
  await visitor.pause();
  await openMissions(visitor);
  const cards = await page
    .locator(".mission-card")
    .evaluateAll((found) => found.map((card) => [card.dataset.objective, card.querySelector("small")?.textContent]));
  assert.deepEqual(Object.fromEntries(cards), {
    relay: "FROM WAVE 2",
    survivor: "FROM WAVE 3",
    operation: "FROM WAVE 3",
    breach: "AWAITING DISTRICT LEAD",
  });
  const orders = await page.getAttribute("#district-label", "title");
  assert(orders?.startsWith("TASKS 0/7"), `The district's label says ${orders}`);
  await page.keyboard.press("Escape");
  await visitor.press(button("resume"));
}

/** What can be tracked as soon as it is open, and whose follower goes before all that is tracked. */
const trackable = ["relay", "survivor", "shop", "family", "convoy", "detour", "coast", "operation"] as const;
const escorted = ["rescue", "family", "shopRescue", "convoy"] as const;

/** An open mission that TRACK & RESUME would bring into the tracker in place of the one shown. */
function otherMission(run: RunState, shown: string): string | undefined {
  const isBound = run.breach?.phase === "inside" || escorted.some((key) => run[key]?.phase === "escort");
  if (isBound || !isMarkerActive(run, shown)) return;
  return trackable.findLast((marker) => marker !== shown && isMarkerActive(run, marker));
}

async function trackAnother(visitor: Visitor, shown: string): Promise<boolean> {
  const { page } = visitor.tab;
  await visitor.pause();
  const other = otherMission(await visitor.tab.state(), shown);
  if (!other) return false; // somebody has begun to follow him meanwhile
  await openMissions(visitor);
  await visitor.press(button("track-objective", other));
  await page.waitForSelector(`#rescue-guide[data-marker="${other}"]`, { timeout: 20_000 });
  await visitor.note(`the tracker moved from ${shown} to ${other}`);
  await visitor.picture();
  return true;
}

/** Reloads the page in the middle of play and comes back: nothing of the run may be lost. */
async function reload(visitor: Visitor): Promise<boolean> {
  const { tab } = visitor;
  const before = await tab.state();
  await visitor.reload();
  await tab.until(() => window.game?.state);
  await tab.skipFilms();
  await visitor.picture();
  await visitor.press(button("continue"));
  await tab.until(() => window.game.state.time > 0 && !window.game.deploymentBusy && !window.game.breachOpening);
  await visitor.picture();
  const after = await tab.state();
  for (const key of ["district", "difficulty", "wave"] as const) assert.equal(after[key], before[key]);
  for (const key of ["time", "kills", "score"] as const) assert(after[key] >= before[key], `Lost ${key}`);
  assert(after.time - before.time < 5);
  assert.deepEqual(
    missionChecklist(after).filter(({ done }) => done),
    missionChecklist(before).filter(({ done }) => done),
  );
  assert.equal(after.breach?.phase, before.breach?.phase);
  await visitor.note(`came back after ${before.time.toFixed(1)} s of the run, at ${after.time.toFixed(1)} s`);
  await visitor.letBotPlay();
  return true;
}

interface Interruption {
  isDue(run: RunState, shown: string): boolean;
  /** Answers whether it could be done. */
  act(visitor: Visitor, shown: string): Promise<boolean>;
}

const interruptions: readonly Interruption[] = [
  { isDue: ({ wave, breach }) => wave === 2 && breach?.phase !== "inside", act: reload },
  { isDue: ({ breach }) => breach?.phase === "inside" && (breach.interior?.clock ?? 0) > 5, act: reload },
  { isDue: (run, shown) => otherMission(run, shown) !== undefined, act: trackAnother },
];

/** A whole district by the bot's hand, with a reload in the street and one in the building. */
async function playDistrict(visitor: Visitor): Promise<void> {
  const { page } = visitor.tab;
  const left = new Set(interruptions);
  for (let phase = await visitor.fight(2); phase !== "victory"; phase = await visitor.fight(2)) {
    if (phase === "upgrade") {
      await visitor.picture();
      await visitor.press(anyUpgrade);
    } else if (phase !== "playing") {
      assert.equal(phase, "paused");
      await visitor.press(`${button("resume")}, [data-breach-action="resume"]`);
    } else {
      const run = await visitor.tab.state();
      const shown = (await page.getAttribute("#rescue-guide", "data-marker")) ?? "";
      const due = [...left].find(({ isDue }) => isDue(run, shown));
      if (due && (await due.act(visitor, shown))) left.delete(due);
    }
  }
  assert.equal(left.size, 0, "The player never reloaded or never tracked a mission.");
}

/** From the victory screen: the card saved, the garage seen, and on to the next district. */
async function goOn(visitor: Visitor, next: number): Promise<void> {
  const { page } = visitor.tab;
  await page.waitForSelector(resultScreen);
  await visitor.picture();
  await visitor.press(button("victory-card"));
  const saving = page.waitForEvent("download");
  await visitor.press('[data-card="save"]:enabled');
  const card = await saving;
  await card.saveAs(`shots/${card.suggestedFilename()}`);
  await visitor.picture();
  await visitor.press('[data-card="close"]');
  await visitor.press(button("garage"));
  await page.waitForSelector(".garage-stage canvas");
  await page.waitForTimeout(5000);
  await visitor.picture();
  await visitor.press(button("close-panel"));
  await visitor.press(button("next-district"));
  await visitor.fight(2);
  await visitor.picture();
  assert.equal((await visitor.tab.state()).district, next);
}

/** Takes the upgrades, and deploys again after a run's end. */
async function playFor(visitor: Visitor, seconds: number): Promise<void> {
  for (let played = 0; played < seconds || (await visitor.phase()) !== "playing"; played += 2) {
    const phase = await visitor.fight(2);
    if (phase !== "playing") await visitor.press(`${anyUpgrade}, ${button("restart")}, ${button("deploy")}`);
  }
}

const district = (index: number) => (browser: GameBrowser) =>
  visit(
    browser,
    `district-${index}`,
    { size: { width: 480, height: 270 }, profile: { unlocked: 4 } },
    async (visitor) => {
      await visitor.press(button("select-district", index));
      await deployOnStory(visitor);
      await playFor(visitor, 120);
      await quit(visitor);
      assert.equal((await resume(visitor)).district, index);
    },
  );

/** From the door through all objectives to the reward in the street, by the bot's hand. */
async function secureBuilding(visitor: Visitor): Promise<void> {
  const { tab } = visitor;
  await visitor.press(button("continue"));
  await visitor.letBotPlay();
  while (!(await tab.state()).breach?.rewarded) {
    const phase = await visitor.fight(2);
    if (phase === "paused") await visitor.press('[data-breach-action="resume"]');
  }
  await visitor.picture();
}

/** A district's building, once with the advanced controls and once by touch with the simple ones. */
const building = (place: string) => async (browser: GameBrowser) => {
  const run = scenes[`building-${place}`]();
  Object.assign(run.breach ?? {}, { phase: "available", interior: undefined, checkpoint: undefined });
  await visit(browser, `building-${place}`, { run, settings: { controlMode: "advanced" } }, secureBuilding);
  const phone: TabOptions = { size: { width: 844, height: 390 }, touch: true, settings: { controlMode: "simple" } };
  await visit(browser, `building-${place}-touch`, { run, ...phone }, secureBuilding);
};

/** From a save before the Cycler to the next district's first seconds. */
async function winFinale(visitor: Visitor, next: number): Promise<void> {
  assert.equal(await visitor.fight(), "victory");
  await visitor.tab.page.waitForSelector(resultScreen);
  await visitor.picture();
  await visitor.press(button("next-district"));
  await visitor.fight(2);
  await visitor.picture();
  assert.equal((await visitor.tab.state()).district, next);
}

/** Somebody comes back to Blackwater, presses DEPLOY twice in a tremble, and still finds his run. */
async function comeBack(visitor: Visitor): Promise<void> {
  await visitor.press(button("continue"));
  await visitor.fight(2);
  await quit(visitor);
  assert.equal((await visitor.tab.state()).district, districts.blackwater, "The start screen shows another district.");
  await visitor.picture();
  const stored = await storedRun(visitor);
  await visitor.pressTwice(button("deploy"));
  await visitor.tab.page.waitForSelector(button("cancel-restart"), { timeout: 20_000 });
  await visitor.picture();
  await visitor.press(button("cancel-restart"));
  assert.equal(await storedRun(visitor), stored);
  await resume(visitor);
  await visitor.letBotPlay();
  await winFinale(visitor, districts.portDover);
}

/** A first visit on a slow line, which skips no film. */
async function arrive(visitor: Visitor): Promise<void> {
  const { tab } = visitor;
  const { page } = tab;
  const seconds = async () => ((await page.evaluate(() => performance.now())) / 1000).toFixed(1);
  await tab.until(() => window.firstPicture);
  await visitor.note(
    `the first picture after ${((await page.evaluate(() => window.firstPicture ?? 0)) / 1000).toFixed(1)} s`,
  );
  await visitor.picture();
  await watchFrames(page);
  await tab.until(() => window.game?.state && !window.game.page.filmShowing);
  const stall = await page.evaluate(() => window.longestStall);
  await visitor.note(
    `the start screen after ${await seconds()} s, and no film stood still for more than ${stall.toFixed(0)} ms`,
  );
  await deployOnStory(visitor);
  await tab.untilPhase("playing");
  await page.waitForSelector(".field-preparation", { state: "hidden" });
  await visitor.note(`the ready field after ${await seconds()} s`);
  await clearWave(visitor);
}

/** By keys on a desktop, and by touch on a phone. */
async function onBothDevices(
  browser: GameBrowser,
  name: string,
  options: TabOptions,
  play: (visitor: Visitor) => Promise<void>,
): Promise<void> {
  await visit(browser, name, { size: desktop, ...options }, play);
  await visit(browser, `${name}-touch`, { size: { width: 844, height: 390 }, touch: true, ...options }, play);
}

const playthroughs: Record<string, (browser: GameBrowser) => Promise<void>> = {
  "first-district": (browser) =>
    visit(
      browser,
      "first-district",
      { size: { width: 960, height: 540 }, firstVisit: true, early: true },
      async (visitor) => {
        await watchFilms(visitor);
        await visitor.picture();
        await deployOnStory(visitor);
        await visitor.fight(3);
        await readOrders(visitor);
        await visitor.letBotPlay();
        await playDistrict(visitor);
        await goOn(visitor, districts.ironworks);
      },
    ),
  opening: (browser) =>
    visit(browser, "opening", { size: desktop }, async (visitor) => {
      await deployOnStory(visitor);
      await clearWave(visitor);
      await clearWave(visitor);
    }),
  finale: async (browser) =>
    visit(browser, "finale", { size: desktop, run: await savedBeforeCycler() }, async (visitor) => {
      await visitor.press(button("continue"));
      await visitor.letBotPlay(); // whoever only walks in rounds loses four fights in ten
      await winFinale(visitor, districts.ironworks);
    }),
  returning: async (browser) => {
    const run = await savedBeforeCycler(districts.blackwater);
    await onBothDevices(browser, "returning", { run, profile: { unlocked: districts.blackwater } }, comeBack);
  },
  "slow-line": (browser) =>
    onBothDevices(browser, "slow-line", { firstVisit: true, early: true, prepare: slowLine }, arrive),
  touch: (browser) =>
    visit(browser, "touch", { size: { width: 844, height: 390 }, touch: true }, async (visitor) => {
      await deployOnStory(visitor);
      await clearWave(visitor);
      await visitor.letBotPlay();
      await playDistrict(visitor);
      await goOn(visitor, districts.ironworks);
    }),
  harbor: async (browser) => {
    const profile = await profileBefore(districts.portDover);
    await visit(browser, "harbor", { size: { width: 844, height: 390 }, touch: true, profile }, async (visitor) => {
      await visitor.press(button("select-district", districts.portDover));
      await deployOnStory(visitor);
      await visitor.letBotPlay();
      await playDistrict(visitor);
      await goOn(visitor, districts.turkeyPoint);
    });
  },
  resume: async (browser) =>
    visit(browser, "resume", { run: await savedByBot(2) }, async (visitor) => {
      await visitor.press(button("continue"));
      await visitor.fight(1); // a few seconds on, he may have emptied the street
      const storage = memoryStorage();
      await quit(visitor);
      const stored = await resume(visitor);
      assert(stored.zombies.length > 0, "Nobody was left to compare.");
      storage.setItem(storageKeys.run, JSON.stringify(stored));
      const game = createHeadlessGame({ storage, started: false });
      game.action("continue");
      await new Bot(game).play(600);
      assert.equal(game.saves.profile().lastMission?.won, true);
      await visitor.note("the bot won from that save");
    }),
  ironworks: district(1),
  blackwater: district(2),
  "port-dover": district(3),
  "turkey-point": district(4),
  "building-riverside": building("riverside"),
  "building-ironworks": building("ironworks"),
  "building-blackwater": building("blackwater"),
  "building-lab": building("lab"),
  "building-port-dover": building("port-dover"),
  "building-turkey-point": building("turkey-point"),
};

const names = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(playthroughs);
for (const name of names) assert(name in playthroughs, `Choose from: ${Object.keys(playthroughs).join(", ")}`);
await withBrowser(async (browser) => {
  for (const name of names) await playthroughs[name](browser);
}, "--minify"); // as large as what visitors get
