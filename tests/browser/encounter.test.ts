import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { Tab } from "../../tools/browser/tab";
import { openPage } from "./open-page";

declare global {
  interface Window {
    encounterLog: string[];
  }
}

/** Runs in the page: notes every status line. */
function watchStatus(): void {
  const status = document.querySelector("#status");
  window.encounterLog = [];
  if (status) {
    new MutationObserver(() => window.encounterLog.push(status.textContent)).observe(status, { childList: true });
  }
}

const untilStatus = ({ page }: Tab, text: string) =>
  page.waitForFunction((wanted) => document.querySelector("#status")?.textContent === wanted, text, { polling: 50 });

function hidePage(page: Page, hidden: boolean): Promise<void> {
  return page.evaluate((value) => {
    Object.defineProperty(document, "hidden", { value, configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  }, hidden);
}

test("the Oskid kicks the shelf to pieces once the sound is there, and a hidden page ends his replay", async () => {
  const tab = await openPage({ undrawn: true, path: "oskid/" });
  const { page } = tab;
  page.setDefaultTimeout(60_000);
  const missing: string[] = [];
  page.on("response", (response) => response.status() >= 400 && missing.push(response.url()));
  await page.reload();
  await untilStatus(tab, "OSKID / ENCOUNTER PREVIEW");
  await page.route("**/horde-v3.mp3", (route) => route.abort());
  await page.click("#play");
  await untilStatus(tab, "Audio unavailable. Tap to retry.");
  await page.unroute("**/horde-v3.mp3");
  await page.evaluate(watchStatus);
  await page.click("#play");
  await untilStatus(tab, "HEAVY CONTACT");
  expect(await page.innerText("#caption")).toContain("Rovan, watch his feet. That one kicks.");
  await page.getByRole("button", { name: "Mute sound" }).click(); // cuts the warning short
  await page.getByRole("button", { name: "Enable sound" }).click();
  await untilStatus(tab, "OSKID 1 / SHELF 0");
  expect(await page.evaluate(() => window.encounterLog)).toEqual([
    "Preparing encounter...",
    "HEAVY CONTACT",
    "SHELF KICK / INCOMING",
    "SHELF KICK / IMPACT",
    "ROVAN / NOT IMPRESSED",
    "OSKID 1 / SHELF 0",
  ]);

  await page.getByRole("button", { name: "Replay" }).click();
  await untilStatus(tab, "SHELF KICK / INCOMING");
  await hidePage(page, true);
  expect(await page.innerText("#status")).toBe("OSKID 1 / SHELF 0");
  expect(await page.innerText("#caption")).toBe("");
  expect(await page.isEnabled("#play")).toBe(true);
  expect(missing).toEqual([]);
  expect(await page.locator("header a").evaluate((link: HTMLAnchorElement) => link.href)).toBe(
    new URL("../", page.url()).href,
  );
});

test("without his model there is nothing to play, also after the page was hidden", async () => {
  const tab = await openPage({ undrawn: true, path: "oskid/" });
  const { page } = tab;
  page.setDefaultTimeout(60_000);
  await page.route("**/authored-oskid*.glb*", (route) => route.abort());
  await page.reload();
  await untilStatus(tab, "Could not load Oskid. Please refresh.");
  await hidePage(page, true);
  await hidePage(page, false);
  expect(await page.innerText("#status")).toBe("Could not load Oskid. Please refresh.");
  expect(await page.isDisabled("#play")).toBe(true);
});
