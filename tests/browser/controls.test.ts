import { expect, test } from "vitest";
import { storageKeys } from "../../src/core/saves/storage";
import { scenes } from "../scenes";
import { openPage, pressIsOver, setHidden } from "./open-page";

test("keys move the hero; a hidden tab and the end of fullscreen pause him until he resumes", async () => {
  const tab = await openPage({ undrawn: true, scene: "play", settings: { controlMode: "advanced" } });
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
  const tab = await openPage({ undrawn: true, run });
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

/** Runs in the page: presses Space, and answers whether the large button looks as if it didn't answer now. */
function pressSpace(): boolean {
  document.body.dispatchEvent(new KeyboardEvent("keydown", { code: "Space", bubbles: true }));
  return document.getElementById("simple-action")?.dataset.waits === "true";
}

test("whoever has just left his ride sees from when on the large button answers again", async () => {
  const tab = await openPage({ undrawn: true, scene: "ride-motorcycle" });
  await tab.untilPhase("playing");
  expect(await tab.page.evaluate(pressSpace)).toBe(true);
  expect((await tab.state()).player.vehicle).toBeNull();
  await tab.until(() => document.getElementById("simple-action")?.dataset.waits === "false");
  await tab.page.evaluate(pressSpace);
  expect((await tab.state()).player.weapon).toBe("transitioner");
});

test("the left mouse button alone fires, whatever the right one does", async () => {
  const tab = await openPage({ undrawn: true, scene: "play", settings: { controlMode: "advanced" } });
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
  const tab = await openPage({ undrawn: true, scene: "play", settings: { controlMode: "advanced", autoFire: false } });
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
  const tab = await openPage({ undrawn: true, scene: "play", settings: { controlMode: "advanced" } });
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
