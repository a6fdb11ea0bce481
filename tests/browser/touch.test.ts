import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { ActionName } from "../../src/core/commands/actions";
import { openPage, pressIsOver } from "./open-page";

/** Runs in the page before anything else: passes for an iPad, and notes what it asks of the browser. */
function passForIPad(): void {
  Object.assign(CSS, { supports: () => true });
  Element.prototype.requestFullscreen = async () => void document.body.setAttribute("data-asked", "fullscreen");
  addEventListener("touchstart", (event) => document.body.setAttribute("data-kept", String(event.defaultPrevented)));
  Object.defineProperty(KeyboardEvent.prototype, "timeStamp", { value: 0 });
}

/** Whether the fire button looks pressed while a thumb rests on it, and after that. */
async function looksPressed(page: Page): Promise<boolean[]> {
  const button = page.locator("#fire-button");
  const box = await button.boundingBox();
  const thumb = { x: (box?.x ?? 0) + 20, y: (box?.y ?? 0) + 20 };
  const touches = await page.context().newCDPSession(page);
  const isOpaque = () => button.evaluate((element) => getComputedStyle(element).opacity === "1");
  await touches.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [thumb] });
  const whileHeld = await isOpaque();
  await touches.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  return [whileHeld, await isOpaque()];
}

test("an iPad is asked for fullscreen by its player alone, keeps its gestures off the street, and Escape ends a pause there", async () => {
  const tab = await openPage({
    undrawn: true,
    scene: "play",
    touch: true,
    settings: { controlMode: "advanced" },
    prepare: async (page) => void (await page.addInitScript(passForIPad)),
  });
  const { page } = tab;
  await tab.untilPhase("playing");
  await tab.play(0.1);
  const isKept = () => page.getAttribute("body", "data-kept");
  await page.touchscreen.tap(320, 150);
  await tab.until(() => window.game.audio.context?.state === "running");
  expect(await isKept()).toBe("true");
  expect(await looksPressed(page)).toEqual([true, false]); // though the browser knows nothing of the touch
  const askedAfter = (action: ActionName) =>
    page.evaluate((name) => {
      window.game.action(name);
      return document.body.getAttribute("data-asked");
    }, action);
  await page.evaluate(() => window.game.pause());
  await page.touchscreen.tap(320, 150);
  expect(await isKept()).toBe("false"); // a menu scrolls
  expect(await askedAfter("resume")).toBeNull();
  expect(await askedAfter("fullscreen")).toBe("fullscreen");
  for (const phase of ["paused", "playing"] as const) {
    await pressIsOver(page);
    await page.keyboard.press("Escape");
    await tab.untilPhase(phase);
  }
});

test.each([
  ["fixed", 0.5],
  ["floating", 1.5],
] as const)(
  "a thumb that stays on the glass while a menu is open steers on with the %s stick; no other finger ever does",
  async (touchMode, across) => {
    const tab = await openPage({ undrawn: true, scene: "play", touch: true, settings: { touchMode } });
    const { page } = tab;
    await tab.untilPhase("playing");
    const stick = await page.locator("#move-stick").boundingBox();
    if (!stick) throw new Error("No stick is shown.");
    const thumb = { id: 0, x: stick.x + across * stick.width, y: stick.y + stick.height / 2 };
    const screen = await page.context().newCDPSession(page);
    const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: (typeof thumb)[]) =>
      screen.send("Input.dispatchTouchEvent", { type, touchPoints });
    const slide = async (finger: typeof thumb, x: number) => {
      finger.x += x;
      await touch("touchMove", finger);
    };
    const way = () => page.evaluate(() => Math.sign(window.game.input.direction.x));
    await touch("touchStart", thumb); // the battlefield may still be loading
    await tab.play(0.1);
    await slide(thumb, 10);
    await slide(thumb, 80); // off the stick
    await expect.poll(way).toBe(1);
    await page.evaluate(() => window.game.pause());
    await slide(thumb, 5);
    expect(await way()).toBe(0);
    const finger = { ...thumb, id: 2, x: stick.x + 10 }; // on the menu
    await touch("touchStart", thumb, finger);
    await page.evaluate(() => window.game.action("resume"));
    await tab.untilPhase("playing");
    await slide(finger, 20);
    expect(await way()).toBe(0);
    await touch("touchEnd", finger);
    await slide(thumb, -10);
    await expect.poll(way).toBe(1);
    await slide(thumb, -110);
    await expect.poll(way).toBe(-1);

    const palm = { ...thumb, id: 1 };
    await touch("touchStart", thumb, palm);
    await touch("touchEnd", thumb);
    await slide(palm, 10);
    await slide(palm, 10);
    expect(await way()).toBe(0);
  },
);

test("a thumb that swipes over a menu in fullscreen doesn't leave the game", async () => {
  const { page } = await openPage({
    path: "fixtures/interface.html?scene=relay",
    size: { width: 844, height: 390 },
    touch: true,
  });
  await page.waitForFunction(() => window.interfaceFixture);
  await page.evaluate(() => document.addEventListener("click", () => document.documentElement.requestFullscreen()));
  await page.touchscreen.tap(420, 20);
  await page.waitForFunction(() => document.fullscreenElement);
  await page.evaluate(() => window.interfaceFixture.ui.showPhoneSheet("phone-objective"));
  const text = await page.locator(".phone-objective-brief h3").boundingBox();
  if (!text) throw new Error("The sheet shows no objective");
  const screen = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...x: number[]) =>
    screen.send("Input.dispatchTouchEvent", { type, touchPoints: x.map((at) => ({ x: at, y: text.y + 5 })) });
  await touch("touchStart", text.x + 5);
  for (let x = text.x + 50; x <= 800; x += 50) await touch("touchMove", x);
  await touch("touchEnd");
  await page.waitForTimeout(1000);
  expect(page.url()).toContain("interface.html");
});

test("a finger that pulls at a message's form in fullscreen doesn't load the page anew", async () => {
  const tab = await openPage({ undrawn: true, touch: true, size: { width: 390, height: 844 } });
  const { page } = tab;
  await page.touchscreen.tap(5, 5);
  await tab.until(() => document.fullscreenElement);
  await page.evaluate(() => window.game.action("community"));
  await page.locator(".community-panel").waitFor();
  let loads = 0;
  page.on("framenavigated", () => loads++);
  const screen = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...y: number[]) =>
    screen.send("Input.dispatchTouchEvent", { type, touchPoints: y.map((at) => ({ x: 195, y: at })) });
  await touch("touchStart", 40);
  for (let y = 80; y <= 800; y += 40) {
    await touch("touchMove", y);
    await page.waitForTimeout(16);
  }
  await touch("touchEnd");
  await page.waitForTimeout(1000);
  expect(loads).toBe(0);
});
