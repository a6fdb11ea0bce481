import { expect, test } from "vitest";
import { interiorExit, storey } from "../../src/interior/plan";
import type { InteriorState } from "../../src/interior/record";
import type { Tab } from "../../tools/browser/tab";
import { openPage } from "./open-page";

/** Puts the hero elsewhere in the building; nobody there disturbs him. */
function place({ page }: Tab, state: Partial<InteriorState>): Promise<unknown> {
  return page.evaluate((moved) => Object.assign(window.game.state.breach?.interior ?? {}, moved), state);
}

const isInside = () => !window.game.breachOpening && document.querySelector(".breach-hud:not([hidden])") !== null;

test("Riverside's building: in by E, up to Emrick, over a reload to the same place, and out with him", async () => {
  const tab = await openPage({ undrawn: true, scene: "building-door", settings: { controlMode: "advanced" } });
  const { page } = tab;
  await tab.play(0.1);
  await page.route("**/assets/**", (route) => route.abort()); // as after an update
  await page.keyboard.press("KeyE");
  await tab.until(isInside);
  await page.unroute("**/assets/**");
  expect(await page.locator("#ui > *").filter({ visible: true }).count()).toBe(0);
  await tab.until(() => document.querySelector(".breach-caption")?.textContent?.includes("chirps"));

  await place(tab, { enemies: [], x: -6, y: storey, z: -1, yaw: 0 });
  await page.keyboard.down("KeyW");
  await tab.until(() => window.game.state.breach?.interior?.secured);
  await page.keyboard.up("KeyW");
  await tab.until(() => document.querySelector(".breach-hint")?.textContent === "EMRICK / FOLLOWING / HEAD DOWNSTAIRS");
  await page.keyboard.press("KeyP");
  const before = (await tab.state()).breach?.interior;

  await page.goto(new URL(".", page.url()).href);
  await tab.until(() => window.game?.state);
  await page.locator('[data-action="continue"]').click();
  await tab.until(isInside);
  expect(await page.locator(".breach-pause").isVisible()).toBe(true);
  expect((await tab.state()).breach?.interior).toEqual(before);
  await page.getByText("Resume", { exact: true }).click();

  const exit = { ...interiorExit };
  await place(tab, { ...exit, patient: exit });
  await page.getByText("Return to street").waitFor();
  await page.keyboard.press("KeyE");
  await tab.until(() => !window.game.breachView);
  await tab.until(() => document.querySelector("#toast")?.textContent === "EMRICK FOLLOWING / GREEN EVAC");
  expect((await tab.state()).breach).toMatchObject({ phase: "complete", rewarded: true });
  expect(tab.errors).toEqual([]);
});

test("a building that lacks its people opens at another try, once they can be had", async () => {
  const tab = await openPage({
    undrawn: true,
    scene: "building-door",
    settings: { controlMode: "advanced" },
    early: true,
  });
  const { page } = tab;
  await page.route("**/models/authored-patient*", (route) => route.fulfill({ status: 404 }));
  await tab.until(() => window.game?.state);
  await tab.skipFilms();
  await tab.until(() => !window.game.graphics.preparing);
  await page.keyboard.press("KeyE");
  await tab.until(() => document.querySelector("#toast")?.textContent?.endsWith("TRY AGAIN"));
  await page.unroute("**/models/authored-patient*");
  await page.evaluate(() => window.game.resume());
  await page.keyboard.press("KeyE");
  await tab.until(isInside);
});
