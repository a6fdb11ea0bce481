import type { Browser, Page } from "playwright-core";
import type { PlayerProfile } from "../../src/core/progress/profile";
import type { RunPhase, RunState } from "../../src/core/run-state";
import type { GameSettings } from "../../src/core/saves/settings";
import { storageKeys } from "../../src/core/saves/storage";

const patience = 300_000; // ms; software drawing on a busy machine, every shader new
const smallWindow = { width: 640, height: 360 };
const quickSettings: Partial<GameSettings> = { quality: "low", storyIntro: false };

export interface TabOptions {
  /** Another page than the game's, such as "fixtures/machines.html?kind=tank". */
  path?: string;
  /** A moment of tests/scenes.ts. */
  scene?: string;
  size?: { width: number; height: number };
  touch?: boolean;
  /** Stored before the page loads; quality is "low" and the story intro off unless named. */
  settings?: Partial<GameSettings>;
  profile?: Partial<PlayerProfile>;
  run?: RunState;
  /** Hands the page over as the studio's film begins; the game may not exist yet. */
  early?: boolean;
  /** Nothing at all is stored, as at a first visit. */
  firstVisit?: boolean;
  /** For whoever looks at nothing in 3D: drawing it costs more than all the rest of the game's page. */
  undrawn?: boolean;
  /** For pictures to keep: slanted surfaces stay sharp, which can take minutes a frame. */
  sharp?: boolean;
  /** What is done to the empty page before it loads. */
  prepare?: (page: Page) => Promise<void>;
}

/** One open page. Its waits go by the game's state, since the game runs slower than the clock here. */
export class Tab {
  /** Console errors and uncaught exceptions so far. */
  readonly errors: string[] = [];
  readonly warnings: string[] = [];

  constructor(readonly page: Page) {
    page.on("pageerror", (error) => this.errors.push(error.stack ?? error.message));
    page.on("console", (message) => {
      const text = `${message.text()} (${message.location().url})`;
      if (message.type() === "error") this.errors.push(text);
      if (message.type() === "warning") this.warnings.push(text);
    });
  }

  /** Waits until `holds`, which runs in the page and sees only its argument, is true. */
  async until(holds: () => unknown): Promise<void> {
    await this.page.waitForFunction(holds, undefined, { polling: 50 });
  }

  async untilPhase(phase: RunPhase): Promise<void> {
    await this.page.waitForFunction((wanted) => window.game.state.phase === wanted, phase);
  }

  /** Lets the run's own time advance, or as much of it as passes before play stops. */
  async play(seconds: number): Promise<void> {
    const end = (await this.state()).time + seconds;
    await this.page.waitForFunction(
      (time) => window.game.state.phase !== "playing" || window.game.state.time >= time,
      end,
    );
  }

  /** A copy of the run as it stands. */
  async state(): Promise<RunState> {
    const run = await this.page.evaluate(() => window.game?.state);
    if (!run) throw new Error("No game runs in the page.");
    return run;
  }

  /** Writes shots/<name>.png once a fresh frame is drawn, and answers that path. */
  async picture(name: string): Promise<string> {
    const path = `shots/${name}.png`;
    await this.until(() => !window.game?.graphics?.preparing || window.game.page.filmShowing);
    await this.page.evaluate(async () => {
      await document.fonts.ready;
      await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
    });
    await this.page.screenshot({ path });
    return path;
  }

  /** Skips the studio's film, and the hero's intro that may follow it. */
  skipFilms(): Promise<void> {
    // Within the page: a film may end by itself before a key arrives, and Escape would then pause the game.
    return this.page.evaluate(async () => {
      while (document.body.dataset.intro === "true") {
        document.querySelector<HTMLElement>('[data-opening="skip"]')?.click();
        await new Promise(requestAnimationFrame);
      }
    });
  }

  close(): Promise<void> {
    return this.page.context().close();
  }
}

function storedItems({ settings, profile, run, firstVisit }: TabOptions): { name: string; value: string }[] {
  if (firstVisit) return [];
  const records = {
    [storageKeys.settings]: { ...quickSettings, ...settings },
    [storageKeys.profile]: profile,
    [storageKeys.run]: run,
  };
  return Object.entries(records).flatMap(([name, record]) => (record ? [{ name, value: JSON.stringify(record) }] : []));
}

/** Runs in the empty page: Mesa's filter for slanted surfaces takes minutes where the camera grazes one. */
function filterPlainly(): void {
  const slantedFilter = 0x84fe; // TEXTURE_MAX_ANISOTROPY_EXT
  const { texParameterf } = WebGL2RenderingContext.prototype;
  WebGL2RenderingContext.prototype.texParameterf = function (target, name, value) {
    texParameterf.call(this, target, name, name === slantedFilter ? 1 : value);
  };
}

/** Runs in the empty page: every shader is prepared as ever, but does nothing. */
function emptyShaders(): void {
  const { shaderSource } = WebGL2RenderingContext.prototype;
  WebGL2RenderingContext.prototype.shaderSource = function (shader) {
    shaderSource.call(this, shader, "void main() {}");
  };
}

/** Runs in the page: from then on nothing reaches the graphics card, while the game counts what it would draw. */
export function withholdDraws(): void {
  for (const draw of ["drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced"] as const) {
    WebGL2RenderingContext.prototype[draw] = () => {};
  }
}

async function awaitGame(tab: Tab, crash: Promise<unknown>): Promise<void> {
  // Until the game is handed over, `window.game` is the element with that id.
  await Promise.race([crash, tab.until(() => window.game?.state || document.querySelector(".fatal-error"))]);
  await tab.state(); // throws when start-up failed
  await tab.skipFilms();
}

/** Opens a page of the site; the game's own is handed over once the game exists. */
export async function openTab(browser: Browser, site: string, options: TabOptions): Promise<Tab> {
  const url = new URL(options.path ?? "", site);
  if (options.scene) url.searchParams.set("scene", options.scene);
  const context = await browser.newContext({
    viewport: options.size ?? smallWindow,
    hasTouch: options.touch,
    isMobile: options.touch,
    storageState: { cookies: [], origins: [{ origin: url.origin, localStorage: storedItems(options) }] },
  });
  context.setDefaultTimeout(patience);
  if (!options.sharp) await context.addInitScript(filterPlainly);
  if (options.undrawn) {
    await context.addInitScript(emptyShaders);
    await context.addInitScript(withholdDraws);
  }
  const tab = new Tab(await context.newPage());
  const crash = new Promise((resolve) => tab.page.once("pageerror", resolve));
  try {
    await options.prepare?.(tab.page);
    const response = await tab.page.goto(url.href, { waitUntil: options.early ? "commit" : "load" });
    if (!response?.ok()) throw new Error(`${url.pathname} answers ${response?.status()}.`);
    if (options.early) await tab.page.waitForSelector("#studio-intro");
    else if (!options.path) await awaitGame(tab, crash);
    return tab;
  } catch (cause) {
    await tab.close();
    throw new Error(`${url.href} did not open.\n${tab.errors.join("\n")}`, { cause });
  }
}
