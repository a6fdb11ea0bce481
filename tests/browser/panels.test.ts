import { expect, test } from "vitest";
import { alliesFor } from "../../src/combat/allies";
import { homeRoles } from "../../src/core/home-contacts";
import type { RunState } from "../../src/core/run-state";
import { settingsTabs } from "../../src/core/services/ui";
import type { Tab } from "../../tools/browser/tab";
import { scenes } from "../scenes";
import { misfits, openScreen, windows } from "./open-screen";

const topDialog = "#modal-layer > :not([inert])";

/** Turns through the top dialog from the page shown, and answers what `read` finds on each page. */
async function onEveryPage(tab: Tab, read: () => string[] | Promise<string[]>): Promise<string[]> {
  const found: string[] = [];
  const next = tab.page.locator(`${topDialog} [data-page="next"]`);
  for (;;) {
    found.push(...(await tab.page.evaluate(read)));
    if (await next.isDisabled()) return found;
    await next.dispatchEvent("click");
  }
}

/** Runs in the page, like `focusedName`. */
async function topicsInView(): Promise<string[]> {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  return [...document.querySelectorAll(".guide-topic:not([hidden]) summary")].map((topic) => topic.textContent);
}

function focusedName(): string | undefined {
  const focused = document.activeElement;
  if (!focused || focused === document.body || !focused.checkVisibility()) return;
  return focused.ariaLabel ?? focused.textContent;
}

test("every page of every menu fits every window", async () => {
  const tab = await openScreen({ settings: { controlMode: "advanced" } });
  const riding: RunState = { ...scenes["ride-car"](), phase: "paused", allies: alliesFor([...homeRoles]) };
  const runs = [riding, scenes.defeat(), scenes.victory()];
  for (const size of windows) {
    await tab.page.setViewportSize(size);
    for (const run of runs) {
      await tab.page.evaluate((shown) => {
        const { ui, profile } = window.interfaceFixture;
        ui.showPhase(shown, profile, true, true);
      }, run);
      expect.soft(await onEveryPage(tab, misfits), `${run.phase} at ${size.width} px`).toEqual([]);
    }
    for (const name of settingsTabs) {
      await tab.page.evaluate((shown) => window.interfaceFixture.ui.showSettings("paused", shown), name);
      expect.soft(await onEveryPage(tab, misfits), `${name} at ${size.width} px`).toEqual([]);
    }
  }
  expect(tab.errors).toEqual([]);
});

test("the manual shows each topic once, and keeps the reader's place and the focus", async () => {
  const tab = await openScreen({ size: windows[2], settings: { controlMode: "advanced" } });
  const { page } = tab;
  const focused = () => page.evaluate(focusedName);
  await page.evaluate(() => window.interfaceFixture.ui.showSettings("ready"));
  const firstPage = await page.evaluate(topicsInView);
  expect(await focused()).toBe("Controls");
  const topics = await onEveryPage(tab, topicsInView);
  expect([topics.length, new Set(topics).size]).toEqual([12, 12]);
  expect(await focused()).toBe("Previous page");

  const [place] = await page.evaluate(topicsInView);
  expect(firstPage).not.toContain(place);
  for (const height of [300, 720]) {
    await page.setViewportSize({ width: 667, height });
    expect(await page.evaluate(topicsInView)).toContain(place);
    expect(await focused()).toBeDefined();
  }

  await page.locator("summary", { hasText: "Gunship" }).press("Enter");
  await page.getByText("The helicopter attacks").waitFor();
  await page.keyboard.press("Shift+Tab");
  expect(await focused()).toBe("Back to guide");
  await page.keyboard.press("Escape");
  expect(await focused()).toBe("Gunship");

  await page.keyboard.press("Enter");
  await page.getByText("The helicopter attacks").waitFor();
  await page.evaluate(() => window.interfaceFixture.ui.showSettings("ready", "audio"));
  await page.getByLabel("Combat subtitles").click();
  await page.getByLabel("Music").press("ArrowLeft");
  await page.keyboard.press("Escape");
  expect(await page.evaluate(() => window.interfaceFixture.actions)).toEqual([
    ["setting", "dialogueCaptions:false"],
    ["setting", "musicVolume:0.65"],
    ["close-panel"],
  ]);
});

test("a block taller than a page scrolls alone, what a panel hid stays hidden, and an invalid field is shown", async () => {
  const tab = await openScreen({ size: windows[2] });
  const { page } = tab;
  await page.evaluate(() => {
    window.interfaceFixture.ui.modal.innerHTML = `
      <section class="panel story-menu"><form class="community-form">
        <p style="height: 900px">Long</p><p hidden>Secret</p><input required>
      </form></section>`;
  });
  await page.locator(".oversize").press("End");
  await tab.until(() => document.querySelector(".oversize")?.scrollTop);
  await page.evaluate(() => document.forms[0].checkValidity());
  expect(await page.locator(".fitted-menu").innerText()).toBe("2 / 2");
  expect(await page.locator(".oversize").count()).toBe(0);
});
