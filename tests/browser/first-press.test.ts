import { expect, test } from "vitest";
import { openPage } from "./open-page";

/** Runs in the page before anything else: whatever it does every few minutes, it does every second. */
function hastenMinutes(): void {
  const { setInterval } = window;
  Object.assign(window, { setInterval: (act: () => void, wait: number) => setInterval(act, Math.min(wait, 1000)) });
}

/** Runs in the page: silences it, and from now on lets sound start only as a touch ends, as on an iPhone. */
function keepSilent(): void {
  const { resume } = AudioContext.prototype;
  AudioContext.prototype.resume = function () {
    return window.event?.type === "pointerup" ? resume.call(this) : new Promise(() => {});
  };
  const { context } = window.game.audio;
  if (context instanceof AudioContext) void context.suspend();
}

/** Runs in the page: whether the music and the saber's hum sound, if wanted in the moment after a pause. */
function lastingSounds(afterPause: boolean): boolean[] {
  const { audio } = window.game;
  if (afterPause) window.game.pause();
  return [Reflect.get(audio, "combatScore")?.layers.length > 0, Boolean(Reflect.get(audio, "blade"))];
}

test("the first tap brings sound, a pause ends music and hum without waiting for a frame, and then the device rests", async () => {
  const tab = await openPage({
    undrawn: true,
    scene: "play",
    touch: true,
    prepare: async (page) => void (await page.addInitScript(hastenMinutes)),
  });
  const { page } = tab;
  await tab.untilPhase("playing");
  await tab.play(0.1); // the street is prepared first
  await page.evaluate(keepSilent);
  await page.touchscreen.tap(320, 150);
  await tab.until(() => window.game.audio.context?.state === "running");
  await page.evaluate(() => Object.assign(window.game.state.player, { weapon: "saber" }));
  await expect.poll(() => page.evaluate(lastingSounds, false), { timeout: 60_000 }).toEqual([true, true]);
  expect(await page.evaluate(lastingSounds, true)).toEqual([false, false]);
  await tab.until(() => window.game.audio.context?.state === "suspended");
  await page.touchscreen.tap(320, 150);
  await tab.until(() => window.game.audio.context?.state === "running");
});

/** Runs in the page: silences it, and from now on lets sound start only with a permission that is still unused. */
async function keepSilentUntilPermitted(): Promise<void> {
  const { resume } = AudioContext.prototype;
  AudioContext.prototype.resume = function () {
    return navigator.userActivation.isActive ? resume.call(this) : new Promise(() => {});
  };
  const { context } = window.game.audio;
  if (context instanceof AudioContext) await context.suspend();
}

test("the first click brings sound, and fullscreen, which uses its permission up, only once the button is let go", async () => {
  const tab = await openPage({ undrawn: true });
  const { page } = tab;
  await page.evaluate(keepSilentUntilPermitted);
  await page.mouse.move(320, 20);
  await page.mouse.down();
  await tab.until(() => window.game.audio.context?.state === "running");
  expect(await page.evaluate(() => document.fullscreenElement)).toBeNull();
  await page.mouse.up();
  await tab.until(() => document.fullscreenElement);
});

test("a first click that opens a new tab has the permission to, and the next one brings fullscreen", async () => {
  const tab = await openPage({ undrawn: true });
  const { page } = tab;
  await page.evaluate(() => {
    const { open } = window;
    window.open = (...wanted) => {
      document.body.dataset.permitted = String(navigator.userActivation.isActive);
      return open.apply(window, wanted);
    };
  });
  await page.click('[data-action="phone-app"]');
  expect(await page.getAttribute("body", "data-permitted")).toBe("true");
  await page.bringToFront();
  await page.mouse.click(320, 20);
  await tab.until(() => document.fullscreenElement);
});

test("whoever has left fullscreen isn't put back into it by a click", async () => {
  const { page } = await openPage({ undrawn: true });
  await page.evaluate(async () => {
    await document.documentElement.requestFullscreen(); // as DEPLOY does
    await document.exitFullscreen();
    await new Promise(requestAnimationFrame); // the page hears of it with the next picture
    Element.prototype.requestFullscreen = async () => void document.body.setAttribute("data-asked", "again");
  });
  await page.mouse.click(320, 20);
  expect(await page.getAttribute("body", "data-asked")).toBeNull();
});
