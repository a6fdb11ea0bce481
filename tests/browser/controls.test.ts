import { expect, test } from "vitest";
import { openPage } from "./open-page";

/** Runs in the page. */
function setHidden(value: boolean) {
  Object.defineProperty(document, "hidden", { value, configurable: true });
  document.dispatchEvent(new Event("visibilitychange"));
}

test("keys move the hero; a hidden tab pauses him until he resumes, and records a result that was refused", async () => {
  const tab = await openPage({ scene: "play", settings: { controlMode: "advanced" } });
  const { page } = tab;
  await tab.untilPhase("playing");
  await page.keyboard.down("KeyW");
  await page.keyboard.down("KeyD");
  const direction = () => page.evaluate(() => window.game.input.direction);
  expect(await direction()).toEqual({ x: expect.closeTo(Math.SQRT1_2), z: expect.closeTo(-Math.SQRT1_2) });
  for (const hidden of [true, false]) {
    await page.evaluate(setHidden, hidden);
    expect((await tab.state()).phase).toBe("paused");
  }
  await page.keyboard.press("KeyP");
  expect((await tab.state()).phase).toBe("playing");
  expect(await direction()).toEqual({ x: 0, z: 0 });

  await page.evaluate(() => {
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = () => {
      throw new Error("The device is full");
    };
    window.game.end(true);
    Storage.prototype.setItem = setItem;
  });
  const unlocked = () => page.evaluate(() => window.game.saves.profile().unlocked);
  expect(await unlocked()).toBe(0);
  await page.evaluate(setHidden, true);
  expect(await unlocked()).toBe(1);
});

test("the placard shows without renderer or physics, and a failed start says what to try", async () => {
  const { page } = await openPage();
  const entry = await page.evaluate(async () => (await fetch(document.scripts[0].src)).text());
  expect(entry).not.toMatch(/WebGLRenderer|m_fixtureList/);
  const gameCode = new Promise<() => void>((held) =>
    page.route("**/open-game-*.js", (route) => held(() => route.abort())),
  );
  await page.reload({ waitUntil: "commit" });
  const failLoad = await gameCode;
  expect(await page.textContent(".launch-wait")).toBe("Loading battlefield");
  failLoad();
  expect(await page.textContent(".fatal-error")).toContain("The battlefield could not start.");
  expect(await page.locator(".launch-wait").count()).toBe(0);
});
