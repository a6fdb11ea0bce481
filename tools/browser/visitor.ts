import { setTimeout as sleep } from "node:timers/promises";
import type { Tab } from "./tab";
import type { Thumbs } from "./thumbs";

const visitorConfig = { leg: 1.1, pictureEvery: 20, longestFrame: 0.05, thought: 0.1 } as const; // s
const secondPress = 150; // ms after the first

const nextPage = '[data-page="next"]:enabled:not([inert] *)';

/** A round of the crossing: the keys of each leg, and the same way for a thumb. */
const round = [
  { keys: ["KeyD"], x: 1, y: 0 },
  { keys: ["KeyD", "KeyW"], x: 0.7, y: -0.7 },
  { keys: ["KeyW"], x: 0, y: -1 },
  { keys: ["KeyW", "KeyA"], x: -0.7, y: -0.7 },
  { keys: ["KeyA"], x: -1, y: 0 },
  { keys: ["KeyA", "KeyS"], x: -0.7, y: 0.7 },
  { keys: ["KeyS"], x: 0, y: 1 },
  { keys: ["KeyS", "KeyD"], x: 0.7, y: 0.7 },
] as const;
type Leg = (typeof round)[number];

/**
 * Runs in the page. Software drawing would make play last for hours, so that the street and the building are drawn only for
 * a picture and while a field is prepared.
 */
function letDraw(wanted: boolean): void {
  const graphics = window.game?.graphics; // undefined while the films still load the game
  if (!graphics || (!wanted && (graphics.preparing || window.game.page.filmShowing))) return;
  const renderer = Reflect.get(graphics, "renderer");
  renderer.drawInEarnest ??= renderer.render;
  renderer.render = wanted
    ? renderer.drawInEarnest
    : (_scene: unknown, camera: { updateMatrixWorld(): void }) => camera.updateMatrixWorld();
}

/** Plays as a person does: by keys or by touch, knowing only what the page shows, unless he lets the bot play. */
export class Visitor {
  private botPlays = false;
  private seconds = 0;
  private pictures = 0;
  private legs = 0;

  constructor(
    readonly tab: Tab,
    private readonly name: string,
    private readonly thumbs?: Thumbs,
  ) {}

  phase(): Promise<string | null> {
    return this.tab.page.getAttribute("body", "data-phase");
  }

  async note(text: string): Promise<void> {
    const wave = await this.tab.page.locator("#wave-name, #wave-counter").allTextContents();
    console.log(`${this.name}, ${this.seconds.toFixed(0)} s, ${await this.phase()}, ${wave.join(" ")}: ${text}`);
  }

  async picture(): Promise<void> {
    await this.tab.page.evaluate(letDraw, true);
    const path = await this.tab.picture(`${this.name}-${String(this.pictures++).padStart(2, "0")}`);
    await this.tab.page.evaluate(letDraw, false);
    await this.note(path);
  }

  /** Taps a control, or tabs to it and presses Enter; turns the pages of a menu to find it. */
  async press(selector: string): Promise<void> {
    await this.reach(selector);
    if (this.thumbs) await this.thumbs.tap(selector);
    else await this.tab.page.keyboard.press("Enter");
  }

  /** As a trembling hand does. */
  async pressTwice(selector: string): Promise<void> {
    const { keyboard } = this.tab.page;
    await this.reach(selector);
    if (this.thumbs) await this.thumbs.tapTwice(selector, secondPress);
    else await Promise.all([keyboard.press("Enter"), sleep(secondPress).then(() => keyboard.press("Enter"))]);
  }

  /** Finds a control, for a key by tabbing to it. */
  private async reach(selector: string): Promise<void> {
    const { page } = this.tab;
    const control = page.locator(selector).filter({ visible: true }).first();
    await page.locator(selector).first().waitFor({ state: "attached" });
    await page.evaluate(() => new Promise(requestAnimationFrame)); // a menu is cut into pages in the next frame
    await page.waitForTimeout(800); // once seen, a screen ignores presses that may have been meant for the one before
    while (!(await control.isVisible()) && (await page.isVisible(nextPage))) await this.press(nextPage);
    if (!this.thumbs) await page.evaluate(letDraw, false);
    const isReached = () => this.thumbs || control.evaluate((element) => element === document.activeElement);
    for (let tabs = 0; !(await isReached()); tabs++) {
      if (tabs > 40) throw new Error(`The Tab key never reaches ${selector}`);
      await page.keyboard.press("Tab");
    }
    await page.evaluate(letDraw, true); // the control may open a field
  }

  async reload(): Promise<void> {
    await this.thumbs?.lift(); // a new page answers no tap while a thumb rests there from before
    await this.tab.page.reload();
  }

  pause(): Promise<void> {
    return this.thumbs ? this.press('[data-action="pause"]') : this.tab.page.keyboard.press("Escape");
  }

  /** From now on, and until the page is left, the bot takes the keys and knows the way. */
  async letBotPlay(): Promise<void> {
    await this.tab.page.evaluate(() => window.startBot());
    this.botPlays = true;
  }

  /** Walks in rounds until the fight stops, or for that many seconds of play; answers the phase then. */
  async fight(seconds = Infinity): Promise<string | null> {
    const end = this.seconds + seconds;
    await this.tab.page.waitForSelector(".field-preparation", { state: "hidden" });
    this.thumbs?.loseStick();
    while (this.seconds < end && (await this.phase()) === "playing") {
      const turnsTheClock = this.seconds % visitorConfig.pictureEvery < visitorConfig.leg;
      await this.walk(round[this.legs++ % round.length]);
      if (turnsTheClock) await this.picture();
    }
    return this.phase();
  }

  private async walk(leg: Leg): Promise<void> {
    if (this.thumbs) return this.walkByThumb(this.thumbs, leg);
    if (this.botPlays) return this.letPass(visitorConfig.leg);
    const { keyboard } = this.tab.page;
    for (const key of leg.keys) await keyboard.down(key);
    await this.letPass(visitorConfig.leg);
    for (const key of leg.keys) await keyboard.up(key);
  }

  private async walkByThumb(thumbs: Thumbs, { x, y }: Leg): Promise<void> {
    if (!this.botPlays) {
      await thumbs.push("#move-stick", x, y);
      return this.letPass(visitorConfig.leg);
    }
    for (let passed = 0; passed < visitorConfig.leg; passed += visitorConfig.thought) {
      await thumbs.follow(await this.tab.page.evaluate(() => window.thumbBot.next()));
      await this.letPass(visitorConfig.thought);
    }
  }

  /** Counts frames as the game does, since it may run slower than the clock. */
  private async letPass(seconds: number): Promise<void> {
    await this.tab.page.evaluate(letDraw, false);
    await this.tab.page.evaluate(
      async ([wanted, longestFrame]) => {
        for (let passed = 0, before = performance.now(); passed < wanted; ) {
          const now = await new Promise(requestAnimationFrame);
          passed += Math.min(longestFrame, (now - before) / 1000);
          before = now;
        }
      },
      [seconds, visitorConfig.longestFrame],
    );
    this.seconds += seconds;
  }
}
