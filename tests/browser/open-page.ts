import type { Page } from "playwright-core";
import { afterAll, beforeAll, onTestFinished } from "vitest";
import { doublePress } from "../../src/core/commands/second-press";
import { type GameBrowser, startBrowser } from "../../tools/browser/kit";
import type { Tab, TabOptions } from "../../tools/browser/tab";
import { takeTurn } from "../../tools/browser/turn";

// A test file that imports this has one browser for all its tests.
let browser: GameBrowser | undefined;
beforeAll(async () => {
  browser = await startBrowser(await takeTurn());
});
afterAll(() => browser?.close());

/** Opens a page that closes with the running test. */
export async function openPage(options?: TabOptions): Promise<Tab> {
  if (!browser) throw new Error("Pages open only inside a test.");
  const tab = await browser.open(options);
  onTestFinished(() => tab.close());
  return tab;
}

/** Until then the next press belongs to the last one, which counts from the picture that shows what it did. */
export function pressIsOver(page: Page): Promise<void> {
  return page.evaluate(async (milliseconds) => {
    await new Promise(requestAnimationFrame);
    await new Promise((resolve) => setTimeout(resolve, 0)); // the picture itself may take long
    await new Promise((resolve) => setTimeout(resolve, milliseconds));
  }, doublePress + 100);
}

/** Runs in the page. */
export function setHidden(value: boolean): void {
  Object.defineProperty(document, "hidden", { value, configurable: true });
  document.dispatchEvent(new Event("visibilitychange"));
}

/** An answer to a request for code, after which no second try mends anything: an aborted one is repeated for half a minute. */
export const brokenCode = { contentType: "text/javascript", body: 'throw new Error("No graphics.")' } as const;
