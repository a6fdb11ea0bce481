import { expect, test } from "vitest";
import type { Tab, TabOptions } from "../../tools/browser/tab";
import { openPage } from "./open-page";
import { enlargeFields, windows } from "./open-screen";

/** A building's controls over an empty picture. Nothing there shoots by itself. */
async function openInterior(size: { width: number; height: number }, prepare?: TabOptions["prepare"]): Promise<Tab> {
  const tab = await openPage({ path: "fixtures/interior.html", size, touch: size.width < 900, prepare });
  await tab.page.route(/\/arsenal\//, (route) => route.fulfill({ contentType: "image/svg+xml", body: "<svg/>" }));
  await tab.until(() => window.interiorFixture);
  await tab.page.evaluate(enlargeFields);
  await tab.page.evaluate(() => {
    const view = window.interiorFixture;
    const { action } = view;
    window.interiorActions = [];
    view.action = (name) => {
      window.interiorActions.push(name);
      action.call(view, name);
    };
  });
  return tab;
}

declare global {
  interface Window {
    interiorActions: string[];
  }
}

const sentActions = ({ page }: Tab) => page.evaluate(() => window.interiorActions.splice(0));

/** Runs in the page: shows all that the HUD can show at once, and tells what covers what. */
function crowdHud([leftHanded, scope]: boolean[]): string[] {
  const view = window.interiorFixture;
  Object.assign(view.host.settings, { leftHanded });
  Object.assign(view.run, { kills: 9999 });
  Object.assign(view.interior ?? {}, { sniperAmmo: 12, scope, cooldown: 1, work: 1 });
  Object.assign(view.interior ?? {}, { hint: "CORRICK + DAKKO ACROSS / RETURN TO THE LAB CONSOLE" });
  const longest = "Both your brothers are in there, Rovan. Help Corrick with the power, then find Dakko upstairs.";
  view.caption(longest, "RESCUE RADIO");
  view.refresh();

  const parts = document.querySelectorAll(
    ":is(.breach-status, .breach-ammo, .breach-order, .breach-caption, .breach-stick, .breach-range, .breach-scope-info span), .breach-hud button:not(.breach-pause *)",
  );
  const boxes = [...parts]
    .filter((part) => part.checkVisibility())
    .map((part) => {
      const { left, top, right, bottom } = part.getBoundingClientRect();
      const name = part.getAttribute("data-breach-action") ?? part.className;
      const isCutOff = part.matches("button") && part.scrollWidth > part.clientWidth;
      return { left, top, right, bottom, name, isControl: part.matches("button, .breach-stick"), isCutOff };
    });
  return boxes.flatMap(({ left, top, right, bottom, name, isControl, isCutOff }, index) => {
    const met = boxes
      .slice(index + 1)
      .filter((other) => left < other.right && other.left < right && top < other.bottom && other.top < bottom);
    const faults = met.map((other) => `${name} meets ${other.name}`);
    if (left < 0 || top < 0 || right > innerWidth || bottom > innerHeight) faults.push(`${name} leaves the window`);
    if (isControl && Math.min(right - left, bottom - top) < 44) faults.push(`${name} is small`);
    if (isCutOff) faults.push(`${name} is too narrow for its word`);
    return faults;
  });
}

/** Runs in the page: what of the open page of the dialog is cut off or too small to press. */
function cutOff(): string[] {
  const page = document.querySelector("#building-page");
  if (!page) return ["There is no page"];
  const { bottom } = page.getBoundingClientRect();
  return [...document.querySelectorAll(".breach-pause *")]
    .filter((part) => {
      if (!part.checkVisibility()) return false;
      const box = part.getBoundingClientRect();
      if (box.left < 0 || box.right > innerWidth || (page.contains(part) && box.bottom > bottom + 1)) return true;
      if (part.matches("button, select, .setting-row") && Math.min(box.width, box.height) < 44) return true;
      return part.matches("button, .setting-row, h2") && part.scrollWidth > part.clientWidth + 1;
    })
    .map((part) => `${part.localName}.${part.className} ${part.textContent.trim().slice(0, 30)}`);
}

const narrowPhone = { width: 360, height: 640 };

test.each([...windows, narrowPhone])(
  "at $width x $height no control inside covers another, for either hand, and every tab fits",
  async (size) => {
    const tab = await openInterior(size);
    const { page } = tab;
    for (const layout of [
      [false, false],
      [true, false],
      [false, true],
      [true, true],
    ]) {
      expect.soft(await page.evaluate(crowdHud, layout), `left hand, scope: ${layout}`).toEqual([]);
    }
    await page.evaluate(() => window.interiorFixture.pause());
    const save = page.locator("[data-breach-action=save]");
    const place = await save.boundingBox();
    await save.click();
    await page.getByText("CHECKPOINT SAVED").waitFor();
    expect.soft(await save.boundingBox(), "a second press would hit another button").toEqual(place);
    for (const name of ["MISSION", "LOADOUT", "CONTROLS", "LOOK", "AUDIO"]) {
      await page.getByRole("tab", { name }).click();
      const lowest = size.height < 360 && name === "CONTROLS"; // scrolls there
      if (!lowest) expect.soft(await page.evaluate(cutOff), name).toEqual([]);
    }
    await page.evaluate(() => {
      Object.assign(window.interiorFixture.interior ?? {}, { failed: true });
      window.interiorFixture.pause();
    });
    expect.soft(await page.evaluate(cutOff), "after a fall").toEqual([]);
    expect(await page.textContent(".breach-pause h2")).toBe("REGROUP AT CHECKPOINT");
    expect(await page.getByText("Retreat").isDisabled()).toBe(true);
    await page.getByText("Retry", { exact: true }).click();
    expect(await page.evaluate(() => window.interiorFixture.paused)).toBe(false);
    expect(tab.errors).toEqual([]);
  },
);

test("under a phone browser's two bars the buttons leave the rounds free, for either hand", async () => {
  const { page } = await openInterior({ width: 844, height: 300 });
  for (const leftHanded of [false, true]) {
    const faults = await page.evaluate(crowdHud, [leftHanded, false]);
    // A long hint over the left hand's stick may reach them for its three seconds.
    expect(faults.filter((fault) => !fault.startsWith("breach-ammo meets breach-order"))).toEqual([]);
  }
});

test.each([
  { width: 320, height: 568 },
  { width: 568, height: 320 },
  { width: 375, height: 553 }, // under a browser's bars
  { width: 673, height: 700 }, // the same, unfolded
])("on a phone of $width x $height nothing covers anything, for either hand, also with the scope", async (size) => {
  const { page } = await openInterior(size);
  for (const leftHanded of [false, true]) {
    for (const scope of [false, true]) {
      expect.soft(await page.evaluate(crowdHud, [leftHanded, scope]), `${leftHanded}, ${scope}`).toEqual([]);
    }
  }
});

test("a blow reddens the picture's edge, also if a press refreshes the HUD at once, but neither healing nor a retry does", async () => {
  const { page } = await openInterior(windows[0]);
  const redness = await page.evaluate(() => {
    const view = window.interiorFixture;
    const hud = document.querySelector(".breach-hud") ?? document.body;
    const moments = [
      [5, 120],
      [5, 110],
      [5, 110],
      [1, 120], // back at the checkpoint
      [5, 120], // and again as late as the blow was
    ];
    return moments.map(([clock, hp]) => {
      Object.assign(view.interior ?? {}, { clock });
      view.run.player.hp = hp;
      view.refresh();
      for (const fading of document.getAnimations()) fading.finish();
      return Number(getComputedStyle(hud, "::before").opacity) > 0.5;
    });
  });
  expect(redness).toEqual([false, true, true, false, false]);
});

test("the red is deepest on the side of whoever struck, also once the hero turns", async () => {
  const { page } = await openInterior(windows[0]);
  const sides = await page.evaluate(() => {
    const view = window.interiorFixture;
    const { interior } = view;
    if (!interior) throw new Error("The hero is in no building");
    const hud = document.querySelector<HTMLElement>(".breach-hud");
    view.attacker = { x: interior.x, z: interior.z + 1 };
    view.run.player.hp--;
    return [0, 1, 2, 3].map((turns) => {
      interior.yaw = (-turns * Math.PI) / 2; // to the right
      view.refresh();
      const [x, y] = (hud?.style.getPropertyValue("--struck-from") ?? "").split(" ").map(Number.parseFloat);
      if (Math.abs(x - 50) > Math.abs(y - 50)) return x > 50 ? "right" : "left";
      return y > 50 ? "below" : "above";
    });
  });
  expect(sides).toEqual(["below", "right", "above", "left"]);
});

test("the last bomb's button changes once the bomb lies there, though its count doesn't", async () => {
  const { page } = await openInterior(windows[1]);
  const looks = await page.evaluate(() => {
    const view = window.interiorFixture;
    const button = document.querySelector("[data-breach-action=bomb]") ?? document.body;
    const look = () => ({ count: button.querySelector("b")?.textContent, color: getComputedStyle(button).color });
    view.run.player.bombs = 1;
    view.refresh();
    const before = look();
    view.action("bomb");
    return [before, look()];
  });
  expect(looks.map(({ count }) => count)).toEqual(["1", "1"]);
  expect(looks[0].color).not.toBe(looks[1].color);
});

test("buttons that would change nothing are locked, but not one that answers in words", async () => {
  const { page } = await openInterior(windows[1]);
  const locked = await page.evaluate(() => {
    const view = window.interiorFixture;
    const { run, interior } = view;
    const names = () => {
      view.refresh();
      const buttons = [...document.querySelectorAll<HTMLElement>(".breach-actions :disabled")];
      return buttons.map(({ dataset }) => dataset.breachAction).join(" ");
    };
    run.weaponRack = { rifle: -1 };
    const rifleAlone = names();
    Object.assign(interior ?? {}, { clip: 9 });
    const fired = names();
    view.action("weapon");
    const takenAnew = names();
    run.weaponRack = { rifle: -1, axe: 5 };
    view.action("melee");
    return [rifleAlone, fired, takenAnew, names()];
  });
  expect(locked).toEqual(["reload weapon", "", "reload weapon", "reload melee"]);
});

test("a pause that can't save says so, and still does after the page was hidden", async () => {
  const { page } = await openInterior(windows[0]);
  await page.evaluate(() => {
    const view = window.interiorFixture;
    view.host.save = () => false;
    view.pause();
    view.pause();
  });
  expect(await page.locator(".breach-pause output").innerText()).toBe("COULD NOT SAVE / TRY AGAIN");
});

test("each key gives its order once, and the menu's keys stay in the menu", async () => {
  const tab = await openInterior(windows[0]);
  const { keyboard } = tab.page;
  const heldWithCtrl = () =>
    new KeyboardEvent("keydown", { code: "KeyR", ctrlKey: true, repeat: true, bubbles: true, cancelable: true });
  expect(await tab.page.evaluate(`document.body.dispatchEvent((${heldWithCtrl})())`)).toBe(false); // or the page reloads
  for (const key of ["KeyE", "KeyR", "KeyQ", "KeyV", "KeyG", "KeyB", "KeyF", "KeyZ", "KeyC"]) {
    await keyboard.down(key);
    await keyboard.down(key); // a repeat
    await keyboard.up(key);
  }
  expect(await sentActions(tab)).toEqual([
    "use",
    "reload",
    "weapon",
    "melee",
    "grenade",
    "bomb",
    "scope",
    "zoom",
    "crouch",
  ]);
  // A touch keyboard on Windows doesn't say where its keys lie.
  await tab.page.dispatchEvent("body", "keydown", { key: "r" });
  await tab.page.dispatchEvent("body", "keyup", { key: "r" });
  expect(await sentActions(tab)).toEqual(["reload"]);
  await keyboard.down("KeyW");
  await tab.page.dispatchEvent("body", "keydown", { key: " " });
  expect(await tab.page.evaluate(() => [...window.interiorFixture.keys])).toEqual(["KeyW", "Space"]);
  await keyboard.down("Space");

  await keyboard.press("Tab");
  const focused = () =>
    tab.page.evaluate(
      () => document.activeElement?.getAttribute("aria-label") ?? document.activeElement?.textContent?.trim(),
    );
  expect(await focused()).toBe("Resume mission");
  await keyboard.down("Space"); // still held from the fight
  await keyboard.up("Space");
  expect(await tab.page.evaluate(() => window.interiorFixture.paused)).toBe(true);
  await keyboard.press("Shift+Tab");
  expect(await focused()).toBe("Retreat");
  await keyboard.press("Tab");
  await keyboard.press("Tab");
  await keyboard.press("End");
  expect(await focused()).toBe("AUDIO");
  await keyboard.press("ArrowRight");
  expect(await focused()).toBe("MISSION");
  await keyboard.press("Shift+Tab");
  await keyboard.press("Space");
  expect(await tab.page.evaluate(() => window.interiorFixture.paused)).toBe(false);
  expect(await sentActions(tab)).toEqual(["pause", "resume"]);
});

test("whoever goes on firing as he falls presses nothing, and Retry is one Tab away", async () => {
  const tab = await openInterior(windows[0]);
  const { keyboard, clock } = tab.page;
  await clock.install();
  await clock.pauseAt(Date.now() + 60_000);
  const fall = () =>
    tab.page.evaluate(() => {
      Object.assign(window.interiorFixture.interior ?? {}, { failed: true });
      window.interiorFixture.pause();
    });
  await keyboard.down("Space");
  await fall();
  await keyboard.up("Space");
  await clock.runFor(700); // from now on the buttons act
  for (const key of ["KeyW", "Space", "KeyW", "Enter"]) await keyboard.press(key);
  expect(await sentActions(tab)).toEqual([]);
  for (const key of ["Tab", "Space"]) await keyboard.press(key);
  expect(await sentActions(tab)).toEqual(["resume"]);

  await fall();
  const retry = tab.page.getByText("Retry", { exact: true });
  await retry.click({ force: true }); // the clock stands: no frame tells whether the button does
  expect(await sentActions(tab)).toEqual([]);
  await clock.runFor(700);
  await retry.click({ force: true });
  expect(await sentActions(tab)).toEqual(["resume"]);
});

/** Runs in the page: what the mouse reports in shares of the window's width, several at a time, and how much the view turns. */
async function reportMoves(events: number[][]): Promise<number> {
  const { interior } = window.interiorFixture;
  const yaw = interior?.yaw ?? 0;
  for (const shares of events) {
    await new Promise((resolve) => setTimeout(resolve, 16));
    const coalescedEvents = shares.map(
      (share) => new PointerEvent("pointermove", { movementX: Math.round(share * innerWidth) }),
    );
    const movementX = coalescedEvents.reduce((sum, event) => sum + event.movementX, 0);
    document.dispatchEvent(new PointerEvent("pointermove", { movementX, coalescedEvents }));
    document.dispatchEvent(new MouseEvent("mousemove", { movementX }));
    document.dispatchEvent(new MouseEvent("mousemove")); // as after a change of the layout
  }
  return (yaw - (interior?.yaw ?? 0)) / innerWidth / 0.0024;
}

test("on Windows the view follows the hand alone, not the pointer that Chromium takes back from the edge", async () => {
  const tab = await openInterior(windows[0], async (page) => {
    await page.addInitScript(() =>
      Object.defineProperty(navigator, "userAgent", { value: "Windows NT 10.0; Chrome/140" }),
    );
  });
  const { page } = tab;
  await page.mouse.click(600, 300);
  await tab.until(() => document.pointerLockElement);
  expect.soft(await page.evaluate(reportMoves, [[0.01, 0.01], [0.01, 0.37, 0.01], [0.01]])).toBeCloseTo(0.05, 2);
  const quickTurn = [[0.1, 0.3, 0.5], [0.5, 0.2], [0.4]]; // the last one after a rest
  expect.soft(await page.evaluate(reportMoves, quickTurn)).toBeCloseTo(2, 2);
  // As in a page that came without HTTPS.
  await page.evaluate(() => Reflect.deleteProperty(PointerEvent.prototype, "getCoalescedEvents"));
  expect.soft(await page.evaluate(reportMoves, [[0.01]])).toBeCloseTo(0.01, 2);
  expect(tab.errors).toEqual([]);
});

test("the mouse fires and turns, its right button raises the scope, and losing the pointer pauses", async () => {
  const tab = await openInterior(windows[0]);
  const { mouse } = tab.page;
  const held = () =>
    tab.page.evaluate(() => [window.interiorFixture.firing, window.interiorFixture.interior?.yaw !== 0]);
  await tab.page.evaluate(() => Object.assign(window.interiorFixture.interior ?? {}, { yaw: 0 }));
  await mouse.click(600, 300); // down and up between two frames
  await tab.until(() => window.interiorFixture.interior?.shots);
  await mouse.down({ button: "right" });
  await mouse.down();
  expect(await sentActions(tab)).toEqual(["scope"]);
  await tab.until(() => document.pointerLockElement); // a movement just as the pointer is caught gets lost
  expect((await held())[0]).toBe(true);
  await tab.page.evaluate(() => Object.assign(window.interiorFixture.interior ?? {}, { yaw: 0 }));
  await mouse.move(700, 300);
  expect(await held()).toEqual([true, true]);
  await mouse.up();
  expect(await held()).toEqual([false, true]);
  await mouse.up({ button: "right" });
  await tab.page.evaluate(() => document.exitPointerLock());
  await tab.until(() => window.interiorFixture.paused);
});

test("an Escape that is pressed twice ends the pause, though its second half frees the mouse again", async () => {
  const tab = await openInterior(windows[0]);
  await tab.page.mouse.click(600, 300);
  await tab.until(() => window.interiorFixture.pointerLocked);
  await tab.page.evaluate(() => {
    Object.assign(window.interiorFixture.host, { isSecondPress: () => true });
    document.exitPointerLock();
  });
  await tab.until(() => !window.interiorFixture.pointerLocked);
  expect(await tab.page.evaluate(() => window.interiorFixture.paused)).toBe(false);
});

test("after a pause the mouse is caught again, but not for a finger that presses RESUME", async () => {
  const tab = await openInterior({ width: 844, height: 390 });
  const { page } = tab;
  const resume = ".breach-pause [data-breach-action=resume]";
  await page.mouse.click(400, 150);
  await tab.until(() => window.interiorFixture.pointerLocked); // the page hears of it with the next picture
  // Chromium may refuse to catch what it has just let go, so this only notes that it is asked.
  await page.evaluate(() => {
    const layer = document.querySelector<HTMLElement>(".breach-look") ?? document.body;
    layer.requestPointerLock = async () => void window.interiorActions.push("catch");
    addEventListener("keyup", ({ code, defaultPrevented }) => {
      if (code === "Escape" && !defaultPrevented) window.interiorActions.push("free"); // as Chromium does then
    });
  });
  const playOn = async (press: () => Promise<void>) => {
    await page.keyboard.press("KeyP");
    await tab.until(() => window.interiorFixture.paused && !window.interiorFixture.pointerLocked);
    await sentActions(tab);
    await press();
    await tab.until(() => !window.interiorFixture.paused);
    return sentActions(tab);
  };
  expect(await playOn(() => page.click(resume))).toEqual(["resume", "catch"]);
  expect(await playOn(() => page.keyboard.press("KeyP"))).toEqual(["pause", "catch"]);
  expect(await playOn(() => page.keyboard.down("Escape"))).toEqual(["pause"]); // letting it go would free the mouse again
  await page.keyboard.press("KeyW");
  expect(await sentActions(tab)).toEqual([]);
  await page.keyboard.up("Escape");
  expect(await sentActions(tab)).toEqual(["catch"]);
  await page.keyboard.press("KeyW"); // the browser has refused it
  expect(await sentActions(tab)).toEqual(["catch"]);
  expect(await playOn(() => page.tap(resume))).toEqual(["resume"]);
  expect(tab.errors).toEqual([]);
});

test("with a thumb on the stick a second finger reloads, drags the fire button, and opens the menu", async () => {
  const tab = await openInterior(windows[1]);
  const { page } = tab;
  await page.evaluate(() => {
    Object.assign(window.interiorFixture.interior ?? {}, { clip: 9 });
    window.interiorFixture.refresh();
  });
  const screen = await page.context().newCDPSession(page);
  const fingerOn = async (selector: string, id: number, dx = 0) => {
    const box = await page.locator(selector).first().boundingBox();
    if (!box) throw new Error(`${selector} is not shown.`);
    return { id, x: box.x + box.width / 2 + dx, y: box.y + box.height / 2 };
  };
  type Finger = Awaited<ReturnType<typeof fingerOn>>;
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: Finger[]) =>
    screen.send("Input.dispatchTouchEvent", { type, touchPoints });
  const state = () =>
    page.evaluate(() => {
      const { move, firing, interior } = window.interiorFixture;
      return { move: { ...move }, firing, yaw: interior?.yaw };
    });

  const thumb = await fingerOn(".breach-stick", 0);
  const pushed = await fingerOn(".breach-stick", 0, 70);
  await touch("touchStart", thumb);
  await touch("touchMove", await fingerOn(".breach-stick", 0, 4)); // a thumb at rest
  expect((await state()).move.x).toBe(0);
  await touch("touchMove", pushed);
  const palm = await fingerOn(".breach-stick", 1, -20);
  await touch("touchStart", pushed, palm);
  await touch("touchEnd", palm);
  const start = await state();
  expect(start).toMatchObject({ move: { x: 1, z: 0 }, firing: false });

  const reload = await fingerOn('[data-breach-action="reload"]', 1);
  await touch("touchStart", pushed, reload);
  await touch("touchEnd", reload);
  expect(await sentActions(tab)).toEqual(["reload"]);

  await touch("touchStart", pushed, await fingerOn(".breach-fire", 1));
  const dragged = await fingerOn(".breach-fire", 1, -84);
  await touch("touchMove", pushed, dragged);
  await tab.until(() => window.interiorFixture.interior?.yaw !== 0);
  const turned = await state();
  expect(turned.firing).toBe(true);
  expect((turned.yaw ?? 0) - (start.yaw ?? 0)).toBeCloseTo((84 / 844) * 3.8);
  const heel = await fingerOn(".breach-fire", 2, 8);
  await touch("touchStart", pushed, dragged, heel);
  await touch("touchEnd", heel);
  expect((await state()).firing).toBe(true);
  await touch("touchEnd", dragged);
  expect((await state()).firing).toBe(false);

  const menu = await fingerOn('[data-breach-action="pause"]', 1);
  await touch("touchStart", pushed, menu);
  await touch("touchEnd", menu);
  expect(await sentActions(tab)).toEqual(["pause"]);
  expect(await page.evaluate(() => window.interiorFixture.paused)).toBe(true);
});

test("the menu's controls change the shared settings, the scope's zoom and the weapon in hand", async () => {
  const tab = await openInterior(windows[0]);
  const { page } = tab;
  await page.evaluate(() => {
    const { run, interior, pause } = window.interiorFixture;
    window.interiorFixture.action("scope"); // he has no rounds, and looks for the case
    run.weaponRack = { rifle: -1, axe: 5 };
    Object.assign(interior ?? {}, { sniperAmmo: 3 });
    pause.call(window.interiorFixture);
  });
  expect(await page.textContent("#building-page h3")).toBe("Collect the scoped rifle case");
  const open = (name: string) => page.getByRole("tab", { name }).click();
  await open("CONTROLS");
  await page.getByLabel("Controls", { exact: true }).selectOption("Advanced");
  await page.getByLabel("Left-handed").check();
  expect(await page.textContent(".operations-explosives")).toBe("EXPLOSIVES / MANUAL");
  await open("LOOK");
  await page.getByLabel("Field of view").fill("95");
  await page.getByLabel("Scope zoom", { exact: true }).selectOption("6x");
  await open("AUDIO");
  await page.getByLabel("Voices").fill("0.35");
  expect(
    await page.evaluate(() => {
      const { host, scopeZoom } = window.interiorFixture;
      const { controlMode, leftHanded, fpsFov, voiceVolume } = host.settings;
      return [controlMode, leftHanded, fpsFov, voiceVolume, scopeZoom];
    }),
  ).toEqual(["advanced", true, 95, 0.35, 6]);

  await open("LOADOUT");
  const shown = async () => [await page.textContent("#building-page h3"), await page.textContent("[data-equip]")];
  expect(await shown()).toEqual(["Assault rifle", "Equipped"]);
  await page.getByLabel("Previous carried weapon").click();
  expect(await shown()).toEqual(["Scoped rifle", "Equip scope"]);
  await page.getByText("Equip scope").click();
  expect(await shown()).toEqual(["Scoped rifle", "Equipped"]);
  await page.getByLabel("Previous carried weapon").click();
  await page.getByText("Equip", { exact: true }).click();
  expect(await shown()).toEqual(["Cleaver axe", "Equipped"]);
  await page.getByText("Resume").click();
  expect(await page.textContent(".breach-ammo")).toBe("AXE / 5");
});

test("a double tap on MENU opens the menu and leaves it open, though its X lies there", async () => {
  const tab = await openInterior(windows[1]);
  const box = await tab.page.locator("[data-breach-action=pause]").first().boundingBox();
  if (!box) throw new Error("MENU is not shown.");
  const { touchscreen } = tab.page;
  for (let tap = 0; tap < 2; tap++) await touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2);
  expect(await sentActions(tab)).toEqual(["pause"]);
});
