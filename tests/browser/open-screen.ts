import type { Page } from "playwright-core";
import type { Tab, TabOptions } from "../../tools/browser/tab";
import { openPage } from "./open-page";

export const windows = [
  { width: 1280, height: 720 },
  { width: 844, height: 390 },
  { width: 667, height: 375 },
  { width: 390, height: 844 },
  { width: 390, height: 664 }, // the same phone under a browser's bars
  { width: 844, height: 340 },
];

/** Runs in the page: gives fields the type that only an iPhone shows, the largest they get. */
export function enlargeFields(): void {
  for (const sheet of document.styleSheets) {
    for (const rule of sheet.cssRules) {
      if (!(rule instanceof CSSSupportsRule && rule.conditionText.includes("-webkit-touch-callout"))) continue;
      for (const { cssText } of rule.cssRules) sheet.insertRule(cssText, sheet.cssRules.length);
    }
  }
}

export async function openScreen(options: TabOptions): Promise<Tab> {
  const tab = await openPage({ path: "fixtures/interface.html", ...options });
  await tab.until(() => window.interfaceFixture);
  await tab.page.evaluate(enlargeFields);
  return tab;
}

/** The pager cuts its pages in the frame after a change. */
export function untilPaged(page: Page): Promise<unknown> {
  return page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
}

/** Runs in the page: what leaves the window, spills out of its button, card or page, or is too small to press. */
export async function misfits(): Promise<string[]> {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  return [...document.querySelectorAll("#modal-layer *")]
    .filter((element) => {
      if (!element.checkVisibility() || element.matches(".story-detail img")) return false; // its frame cuts it
      const { left, top, right, bottom, width, height } = element.getBoundingClientRect();
      if (left < 0 || top < 0 || right > innerWidth || bottom > innerHeight) return true;
      if (!element.matches("button, select, summary, .upgrade-card, .fitted-menu, .fitted-body, [role='tabpanel']"))
        return false;
      const spill = Math.max(element.scrollWidth - element.clientWidth, element.scrollHeight - element.clientHeight);
      const smallest = element.matches("[data-page], .fitted-body") ? 40 : 44;
      return Math.min(width, height) < smallest || (spill > 1 && !element.matches("select"));
    })
    .map((element) => `${element.localName}.${element.classList} ${element.textContent.trim().slice(0, 30)}`);
}
