// npm run tool tools/playthrough.ts [name…]: plays the built game as a person would, and leaves pictures in shots/.
// Slow with software drawing, so it is no part of the tests.
import assert from "node:assert/strict";
import { createHeadlessGame } from "../src/app/quiet/headless";
import type { RunState } from "../src/core/run-state";
import { memoryStorage, storageKeys } from "../src/core/saves/storage";
import { lastWave } from "../src/core/tables";
import { Bot } from "../tests/bot";
import { completeMissions } from "../tests/finished-missions";
import { type GameBrowser, withBrowser } from "./browser/kit";
import type { TabOptions } from "./browser/tab";
import { Visitor } from "./browser/visitor";
import { desktop } from "./shot-table";

const button = (action: string, value?: string | number) =>
  `[data-action="${action}"]${value === undefined ? "" : `[data-value="${value}"]`}`;
const anyUpgrade = `.upgrade-card${button("upgrade")}`;

/** What the bot had stored when he first came to a wave of Riverside on Story. */
async function savedByBot(wave: number): Promise<RunState> {
  const game = createHeadlessGame({ difficulty: "story" });
  const bot = new Bot(game);
  while (game.state.wave < wave && !game.completed) await bot.play(1);
  const run = game.saves.load();
  assert.equal(run?.wave, wave);
  return run;
}

/** The last wave with nobody left to bring home: who plays in the browser only walks and fights. */
async function savedBeforeCycler(): Promise<RunState> {
  return completeMissions(await savedByBot(lastWave));
}

async function visit(
  browser: GameBrowser,
  name: string,
  options: TabOptions,
  play: (visitor: Visitor) => Promise<void>,
): Promise<void> {
  const tab = await browser.open(options);
  const visitor = new Visitor(tab, name, options.touch ? await tab.page.context().newCDPSession(tab.page) : undefined);
  await play(visitor);
  assert.deepEqual(tab.errors, []);
  await visitor.note("done, without an error in the console");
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

/** Leaves for the start screen, reloads and resumes; answers the run that was stored. */
async function quitAndResume(visitor: Visitor): Promise<RunState> {
  const { page } = visitor.tab;
  await page.keyboard.press("Escape");
  await visitor.press(button("save-exit"));
  await page.reload();
  await page.waitForSelector(button("continue"));
  const stored: RunState = JSON.parse(await page.evaluate((key) => localStorage[key], storageKeys.run));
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
      assert.equal((await quitAndResume(visitor)).district, index);
    },
  );

const playthroughs: Record<string, (browser: GameBrowser) => Promise<void>> = {
  opening: (browser) =>
    visit(browser, "opening", { size: desktop }, async (visitor) => {
      await deployOnStory(visitor);
      await clearWave(visitor);
      await clearWave(visitor);
    }),
  finale: async (browser) =>
    visit(browser, "finale", { size: desktop, run: await savedBeforeCycler() }, async (visitor) => {
      await visitor.press(button("continue"));
      assert.equal(await visitor.fight(), "victory");
      await visitor.picture();
      await visitor.press(button("next-district"));
      await visitor.fight(2);
      await visitor.picture();
    }),
  touch: (browser) =>
    visit(browser, "touch", { size: { width: 844, height: 390 }, touch: true }, async (visitor) => {
      await deployOnStory(visitor);
      await clearWave(visitor);
      await visitor.fight(1);
    }),
  resume: async (browser) =>
    visit(browser, "resume", { run: await savedByBot(2) }, async (visitor) => {
      await visitor.press(button("continue"));
      await visitor.fight(1); // a few seconds on, he may have emptied the street
      const storage = memoryStorage();
      const stored = await quitAndResume(visitor);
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
};

const names = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(playthroughs);
for (const name of names) assert(name in playthroughs, `Choose from: ${Object.keys(playthroughs).join(", ")}`);
await withBrowser(async (browser) => {
  for (const name of names) await playthroughs[name](browser);
});
