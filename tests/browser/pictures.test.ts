import { expect, test } from "vitest";
import { openPage } from "./open-page";

const pictures = /\/(arsenal|branding|cinematics|portraits)\//;
const startScreen = "fixtures/interface.html?scene=start";

/** Runs in the page: whether none is missing where one belongs. */
function everyPictureShows(): boolean {
  return [...document.querySelectorAll("img")]
    .filter((picture) => picture.parentElement?.checkVisibility())
    .every((picture) => picture.naturalWidth > 0 && picture.checkVisibility({ visibilityProperty: true }));
}

test.each([
  ["the start screen", startScreen, () => {}],
  ["the story library", `${startScreen}&show=story`, () => {}],
  [
    "a menu opened meanwhile",
    startScreen,
    () => {
      const { ui, run } = window.interfaceFixture;
      ui.showArmory("ready", run);
      document.querySelector<HTMLElement>('[data-browse="1"]')?.click();
    },
  ],
  [
    "a building's menu",
    "fixtures/interior.html",
    () => {
      window.interiorFixture.action("pause");
      document.querySelector<HTMLElement>("[data-operations-tab=loadout]")?.click();
    },
  ],
])("the pictures of %s come after an outage, and no button moves", async (_, path, open) => {
  const tab = await openPage({
    path,
    prepare: async (page) => {
      await page.route(pictures, (route) => route.abort("connectionreset"));
    },
  });
  await tab.until(() => window.interfaceFixture ?? window.interiorFixture);
  await tab.page.evaluate(open);
  await tab.page.waitForTimeout(500);
  expect(await tab.page.evaluate(everyPictureShows)).toBe(false);
  const places = () =>
    tab.page.evaluate(() =>
      [...document.querySelectorAll("button")].map((button) => {
        const { x, y } = button.getBoundingClientRect();
        return `${button.textContent} ${x} ${y}`;
      }),
    );
  const before = await places();
  await tab.page.unrouteAll();
  await tab.until(everyPictureShows);
  expect(await places()).toEqual(before);
});

test("a picture that the server lacks leaves no gap, and is given up with one warning", async () => {
  let requests = 0;
  const tab = await openPage({
    path: startScreen,
    prepare: async (page) => {
      await page.route(pictures, (route) => {
        requests++;
        return route.fulfill({ status: 404 });
      });
    },
  });
  const areGone = () => [...document.querySelectorAll("img")].every((picture) => !picture.checkVisibility());
  await tab.until(areGone);
  await tab.page.evaluate(() => {
    const { ui, run, profile } = window.interfaceFixture;
    ui.showStory("ready", 0, profile, run, "records"); // they all show the same picture
  });
  await tab.until(areGone);
  const before = requests;
  await tab.page.waitForTimeout(3000);
  expect(requests).toBe(before);
  expect(tab.warnings.filter((text) => text.includes("rovan-workshop-map"))).toHaveLength(1);
});
