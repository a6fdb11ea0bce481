// npm run tool tools/ending.ts [boat] [warden]: plays the end of the campaign in the browser, from saves that the headless
// bot leaves on his way there. Puts a picture of each turn of the story, and one every 30 s, into shots/.
import assert from "node:assert/strict";
import { setTimeout as sleep } from "node:timers/promises";
import type { WebGLRenderer } from "three";
import { createHeadlessGame } from "../src/app/quiet/headless";
import type { PlayerProfile } from "../src/core/progress/profile";
import type { RunState } from "../src/core/run-state";
import { districts } from "../src/core/tables";
import { storedCopy } from "../tests/storable";
import { winDistrict } from "../tests/story";
import { type GameBrowser, withBrowser } from "./browser/kit";
import type { Tab } from "./browser/tab";
import { Visitor } from "./browser/visitor";

const endingConfig = { pictureEvery: 30, sailing: 5, filmPictureEvery: 8, cameraMoves: 3 } as const; // s
const { portDover, turkeyPoint } = districts;
const button = (action: string) => `[data-action="${action}"]`;

declare global {
  interface Window {
    /** Paints the next frame and holds play there, so that the picture and the HUD fit together. */
    paintAndHold(): Promise<void>;
    playOn(): void;
    /** Frames are painted again, as they come. */
    paintAll(): void;
  }
}

interface Ending {
  district: number;
  /** The browser plays on from the first second in which this holds. */
  begins: (run: RunState) => boolean;
  play: (tab: Tab, picture: (note: string) => Promise<void>) => Promise<void>;
}

interface Save {
  run: RunState;
  profile: PlayerProfile;
}

/** What the story is at. */
function chapter(run: RunState): string {
  const { phase, coastal, breach, wardenFinale, wardenRecovery, bossSpawned, bossDefeated } = run;
  return JSON.stringify({
    phase,
    coastal: coastal?.phase,
    building: breach?.phase === "inside" ? breach.interior?.objective : breach?.phase,
    finale: wardenFinale?.phase,
    recovery: wardenRecovery?.phase,
    reunion: Boolean(wardenFinale?.reunion),
    boss: bossDefeated ? "beaten" : bossSpawned,
  });
}

/**
 * Runs in the page. Software drawing would make minutes into hours: frames come by the clock instead of with the screen,
 * and only pictures are painted.
 */
function playUnpainted(): void {
  const { page, graphics } = window.game;
  const { requestFrame } = page;
  const renderer: WebGLRenderer = Reflect.get(graphics, "renderer"); // the rules know none
  const { render } = renderer;
  let between: typeof render = () => {};
  let next: (() => void) | undefined;
  let isHeld = false;
  let painted: (() => void) | undefined;
  renderer.render = between;
  page.requestFrame = (frame) => {
    next = () => {
      if (painted) {
        isHeld = true;
        renderer.render = render;
      }
      frame(performance.now());
      renderer.render = between;
      painted?.();
      painted = undefined;
    };
    if (!isHeld) setTimeout(next, 20);
  };
  window.paintAndHold = () =>
    new Promise((resolve) => {
      painted = resolve;
    });
  window.playOn = () => {
    isHeld = false;
    next?.();
  };
  window.paintAll = () => {
    renderer.render = between = render;
    page.requestFrame = requestFrame;
  };
}

/** Lets the bot play until the moment has come or the district is won. */
async function playUntil(
  tab: Tab,
  picture: (note: string) => Promise<void>,
  hasCome: (run: RunState) => boolean = () => false,
): Promise<RunState> {
  let shown = "";
  let due = 0;
  for (;;) {
    const run = await tab.state();
    const now = chapter(run);
    if (now !== shown || run.time >= due) {
      await tab.page.evaluate(() => window.paintAndHold());
      await picture(`${run.time.toFixed(0)} s ${now}`);
      await tab.page.evaluate(() => window.playOn());
      due = run.time + endingConfig.pictureEvery;
    }
    shown = now;
    if (run.phase === "victory" || hasCome(run)) return run;
    if (run.phase === "upgrade") await tab.page.evaluate(() => window.game.action("upgrade", "health"));
    else assert.equal(run.phase, "playing");
    await sleep(300);
  }
}

const endings: Record<string, Ending> = {
  boat: {
    district: portDover,
    begins: ({ coastal }) => coastal?.phase === "shore",
    /** The boat leaves, and the story library shows the film of Wobbin's memory. */
    async play(tab, picture) {
      const { time } = await playUntil(tab, picture, ({ coastal }) => coastal?.phase === "complete");
      await playUntil(tab, picture, (run) => run.time > time + endingConfig.sailing);
      await tab.page.evaluate(() => window.paintAll());
      await tab.page.keyboard.press("Escape");
      const visitor = new Visitor(tab, "ending");
      await visitor.press(button("story"));
      await visitor.press(`${button("story-entry")}[data-value="coastal"]`);
      const film = tab.page.locator("#rovan-intro");
      await film.waitFor();
      while (await film.isVisible()) {
        await picture("the film of the coast");
        await sleep(1000 * endingConfig.filmPictureEvery);
      }
    },
  },
  warden: {
    district: turkeyPoint,
    begins: ({ breach, coastal }) => coastal?.phase === "complete" && breach !== undefined,
    /** The building, Wobbin's link, the boss, the recovery and the reunion; then the cured Warden in the garage. */
    async play(tab, picture) {
      const { wardenCampaign } = await playUntil(tab, picture);
      assert.equal(wardenCampaign?.cured, true);
      await tab.page.evaluate(() => window.paintAll());
      const visitor = new Visitor(tab, "ending");
      await visitor.press(button("garage"));
      await tab.page.waitForSelector(".garage-stage canvas");
      for (const view of ["garage-room", "garage-bench"]) {
        await visitor.press(button(view));
        await sleep(1000 * endingConfig.cameraMoves);
        await picture(view);
      }
    },
  },
};

/** Plays the campaign from an empty profile, and answers what was stored as each ending began. */
async function playHeadless(): Promise<Map<string, Save>> {
  const saves = new Map<string, Save>();
  const game = createHeadlessGame({ started: false });
  for (let district = 0; district <= turkeyPoint; district++) {
    await winDistrict(game, district, () => {
      for (const [name, ending] of Object.entries(endings)) {
        if (saves.has(name) || ending.district !== district || !ending.begins(game.state)) continue;
        game.saveCheckpoint();
        saves.set(name, { run: storedCopy(game.state), profile: game.saves.profile() });
      }
    });
  }
  return saves;
}

async function show(browser: GameBrowser, name: string, save: Save): Promise<void> {
  const tab = await browser.open({ size: { width: 960, height: 540 }, ...save });
  const early = tab.warnings.length; // the browser's own, about the opening film's sound
  let pictures = 0;
  await tab.page.click(button("continue"));
  await tab.until(() => window.game.state.phase === "playing" && !window.game.graphics.preparing);
  await tab.page.evaluate(() => window.startBot());
  await tab.page.evaluate(playUnpainted);
  await endings[name].play(tab, async (note) => {
    const path = await tab.picture(`ending-${name}-${String(pictures++).padStart(2, "0")}`);
    console.log(`${path}: ${note}`);
  });
  assert.deepEqual([...tab.errors, ...tab.warnings.slice(early)], []);
  await tab.close();
}

const names = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(endings);
for (const name of names) assert(name in endings, `Choose from: ${Object.keys(endings).join(", ")}`);
const saves = await playHeadless();
await withBrowser(async (browser) => {
  for (const name of names) {
    const save = saves.get(name);
    assert(save, `The headless bot never came to the ${name}`);
    await show(browser, name, save);
  }
});
