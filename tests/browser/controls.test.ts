import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { ActionName } from "../../src/core/commands/actions";
import { storageKeys } from "../../src/core/saves/storage";
import { scenes } from "../scenes";
import { brokenCode, openPage, pressIsOver } from "./open-page";

/** Runs in the page. */
function setHidden(value: boolean): void {
  Object.defineProperty(document, "hidden", { value, configurable: true });
  document.dispatchEvent(new Event("visibilitychange"));
}

test("keys move the hero; a hidden tab and the end of fullscreen pause him until he resumes", async () => {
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
  const notes = page.locator(".fitted-reader");
  await page.locator("summary").first().dispatchEvent("click");
  await notes.waitFor();
  for (const phase of ["paused", "playing"]) {
    await page.keyboard.press("KeyP"); // closes the notes, then the menu
    expect([await notes.count(), (await tab.state()).phase]).toEqual([0, phase]);
    await pressIsOver(page);
  }
  expect(await direction()).toEqual({ x: 0, z: 0 });
  // A touch keyboard on Windows doesn't say where its keys lie, and Shift or Caps Lock may be let go before the letter.
  for (const [pressed, letGo] of [
    [{ key: "W" }, { key: "w" }],
    [
      { key: "ц", keyCode: 87 },
      { key: "Ц", keyCode: 87 },
    ],
    [{ key: "ArrowUp", code: "Unidentified" }, { key: "ArrowUp" }],
  ]) {
    await page.dispatchEvent("body", "keydown", pressed);
    expect.soft(await direction(), pressed.key).toEqual({ x: 0, z: -1 });
    await page.dispatchEvent("body", "keyup", letGo);
    expect.soft(await direction(), letGo.key).toEqual({ x: 0, z: 0 });
  }
  await tab.until(() => document.fullscreenElement);
  await page.evaluate(() => document.exitFullscreen());
  await tab.untilPhase("paused");
});

test("a saved run outlives a hand that presses twice, and Escape takes the question back", async () => {
  const run = scenes.ironworks();
  const tab = await openPage({ run });
  const { page } = tab;
  const stored = () => page.evaluate((key) => localStorage.getItem(key), storageKeys.run);
  const saved = await stored();
  expect(await tab.state()).toMatchObject({ phase: "ready", district: run.district });
  const deploy = page.locator('[data-action="deploy"]:not([data-value])');
  await deploy.focus();
  for (const key of ["Enter", "Enter", "Enter"]) await page.keyboard.press(key);
  await page.getByRole("alertdialog").waitFor();
  await pressIsOver(page);
  await page.keyboard.press("Escape");
  await deploy.waitFor();
  expect([await stored(), (await tab.state()).phase]).toEqual([saved, "ready"]);

  await page.locator('[data-action="continue"]').focus();
  for (const key of ["Space", "Space"]) await page.keyboard.press(key); // the second one would arm the 5-speed
  await tab.untilPhase("playing");
  expect((await tab.state()).player.weapon).toBe("rifle");

  await page.evaluate(() => window.game.pause());
  await page.locator('[data-action="resume"]').focus();
  for (const key of ["Enter", "Space"]) await page.keyboard.press(key); // two keys mean two things
  await tab.until(() => window.game.state.player.weapon === "transitioner");
});

test("the left mouse button alone fires, whatever the right one does", async () => {
  const tab = await openPage({ scene: "play", settings: { controlMode: "advanced" } });
  const { mouse } = tab.page;
  await tab.until(() => document.elementFromPoint(320, 150)?.closest("#game"));
  await mouse.move(320, 150);
  const firing: boolean[] = [];
  for (const [way, button] of [
    ["down", "right"],
    ["down", "left"],
    ["up", "left"],
    ["down", "left"],
    ["up", "right"],
    ["down", "right"],
    ["up", "left"],
    ["up", "right"],
  ] as const) {
    await mouse[way]({ button });
    await tab.play(0.01); // a click lasts until the street has moved
    firing.push(await tab.page.evaluate(() => window.game.input.firing));
  }
  expect(firing).toEqual([false, true, false, true, true, true, false, false]);
});

/** Runs in the page: clicks between two pictures, and answers the shots of the next two. */
async function clickBetweenPictures(): Promise<number> {
  const { game } = window;
  const { fire } = game;
  let shots = 0;
  Object.assign(game, {
    fire() {
      shots++;
      fire.call(game);
    },
  });
  const mouse = { pointerType: "mouse", bubbles: true };
  for (const type of ["pointerdown", "pointerup"]) {
    document.querySelector("#game canvas")?.dispatchEvent(new PointerEvent(type, mouse));
  }
  const { time } = game.state;
  while (game.state.time < time + 0.06) await new Promise(requestAnimationFrame);
  return shots;
}

test("a click that is shorter than a picture fires once", async () => {
  const tab = await openPage({ scene: "play", settings: { controlMode: "advanced", autoFire: false } });
  await tab.untilPhase("playing");
  await tab.play(0.1);
  expect(await tab.page.evaluate(clickBetweenPictures)).toBe(1);
});

/** Runs in the page: those of some keys that the browser would get, too. */
function keysForBrowser(): string[] {
  const reaches = (type: string, key: string) =>
    document.body.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true, cancelable: true }));
  return ["Alt", "F10", "/", "'", "F5"].filter((key) => reaches("keydown", key) || reaches("keyup", key));
}

/** Runs in the page: whether a pinch on a trackpad would zoom it while the mouse lies above a button. */
function zoomsAboveButton(): boolean {
  const pinch = new WheelEvent("wheel", { ctrlKey: true, bubbles: true, cancelable: true });
  return document.querySelector("#ui [data-action=pause]")?.dispatchEvent(pinch) ?? false;
}

test("in a fight Ctrl, Alt, a Mac's command key, a trackpad and a side button neither open or leave anything nor keep the hero running", async () => {
  const tab = await openPage({ scene: "play", settings: { controlMode: "advanced" } });
  const { page } = tab;
  await tab.untilPhase("playing");
  const letThrough = await page.evaluate(() => {
    const press = (code: string) =>
      new KeyboardEvent("keydown", { code, ctrlKey: true, bubbles: true, cancelable: true });
    return ["KeyS", "KeyD", "KeyF", "KeyT"].filter((code) => document.body.dispatchEvent(press(code)));
  });
  expect(letThrough).toEqual(["KeyT"]); // the browser's, for all that the game knows
  expect(await page.evaluate(keysForBrowser)).toEqual(["F5"]);
  expect(await page.evaluate(zoomsAboveButton)).toBe(false);
  await page.keyboard.press("Meta"); // a Mac doesn't tell that the others were let go meanwhile
  expect(await page.evaluate(() => window.game.input.direction)).toEqual({ x: 0, z: 0 });

  await page.evaluate(() => history.pushState(null, "", "#fight"));
  const mouse = await page.context().newCDPSession(page);
  for (const type of ["mousePressed", "mouseReleased"] as const) {
    await mouse.send("Input.dispatchMouseEvent", { type, x: 320, y: 150, button: "back", clickCount: 1 });
  }
  await tab.play(0.1);
  expect(new URL(page.url()).hash).toBe("#fight");
  await page.evaluate(() => window.game.pause());
  expect(await page.evaluate(keysForBrowser)).toEqual(["Alt", "F10", "/", "'", "F5"]); // a message may hold them
  expect(await page.evaluate(zoomsAboveButton)).toBe(true); // a menu may be too small to read
});

test("a victory that the device refused is recorded when the page hides", async () => {
  const { page } = await openPage({ scene: "play" });
  await page.evaluate(() => {
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = () => {
      throw new Error("The device is full");
    };
    window.game.end(true);
    Storage.prototype.setItem = setItem;
  });
  const isStored = () =>
    page.evaluate((key) => /"unlocked":1\b/.test(localStorage.getItem(key) ?? ""), storageKeys.profile);
  expect(await isStored()).toBe(false);
  await page.evaluate(setHidden, true);
  expect(await isStored()).toBe(true);
});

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

test("the placard shows without renderer or physics, and a failed start says what to try", async () => {
  const { page } = await openPage();
  const entry = await page.evaluate(async () => (await fetch(document.scripts[0].src)).text());
  expect(entry).not.toMatch(/WebGLRenderer|m_fixtureList/);
  const gameCode = new Promise<() => void>((held) =>
    page.route("**/open-game-*.js", (route) => held(() => route.fulfill(brokenCode))),
  );
  await page.reload({ waitUntil: "commit" });
  const failLoad = await gameCode;
  await page.evaluate(setHidden, true); // ends the film
  expect(await page.textContent(".launch-wait")).toBe("Loading battlefield");
  failLoad();
  expect(await page.textContent(".fatal-error")).toContain("The battlefield could not start.");
  expect(await page.locator(".launch-wait").count()).toBe(0);
});

test.each([
  ["too new for the browser", { ...brokenCode, body: "class { static {" }],
  ["gone from the server", { status: 404 }],
])("when the game's code is %s, the page says what to try", async (_, answer) => {
  const { page } = await openPage();
  await page.route("**/index-*.js", (route) => route.fulfill(answer));
  await page.reload({ waitUntil: "commit" });
  expect(await page.textContent(".fatal-error")).toContain("The battlefield could not start.");
});

test.each([
  ["Chrome", () => Reflect.deleteProperty(window, "structuredClone")],
  ["Firefox", () => Reflect.deleteProperty(Array.prototype, "findLast")],
])("a %s that reads the code and is too old for the game says so at once", async (_, age) => {
  const { page } = await openPage();
  await page.addInitScript(age);
  await page.reload({ waitUntil: "commit" });
  expect(await page.textContent(".fatal-error")).toContain("The battlefield could not start.");
  expect(await page.locator("#studio-intro").count()).toBe(0);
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
  const tab = await openPage();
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
  const tab = await openPage();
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
  const { page } = await openPage();
  await page.evaluate(async () => {
    await document.documentElement.requestFullscreen(); // as DEPLOY does
    await document.exitFullscreen();
    Element.prototype.requestFullscreen = async () => void document.body.setAttribute("data-asked", "again");
  });
  await page.mouse.click(320, 20);
  expect(await page.getAttribute("body", "data-asked")).toBeNull();
});

test.each([
  ["fixed", 0.5],
  ["floating", 1.5],
] as const)(
  "a thumb that stays on the glass while a menu is open steers on with the %s stick; no other finger ever does",
  async (touchMode, across) => {
    const tab = await openPage({ scene: "play", touch: true, settings: { touchMode } });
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
  const tab = await openPage({ touch: true, size: { width: 390, height: 844 } });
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
