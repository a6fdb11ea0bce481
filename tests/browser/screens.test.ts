import { expect, test } from "vitest";
import type { RunState } from "../../src/core/run-state";
import type { Tab } from "../../tools/browser/tab";
import { scenes } from "../scenes";
import { pressIsOver } from "./open-page";
import { misfits, openScreen, untilPaged, windows } from "./open-screen";

/** Runs in the page: the headlines and buttons under one of the longer messages. */
function underMessage(): string[] {
  const { ui } = window.interfaceFixture;
  const isReady = document.body.dataset.phase === "ready";
  ui.clearTransient();
  ui.toast(isReady ? "COULD NOT PREPARE THE FIELD / TRY DEPLOY AGAIN" : "SIGNAL RESTORED / +1 GUNSHIP / FIELD AID");
  const message = ui.el("toast").getBoundingClientRect();
  return [...document.querySelectorAll(`${isReady ? "#ui" : "#modal-layer"} :is(h1, h2, button)`)]
    .filter((element) => {
      const { left, top, right, bottom } = element.getBoundingClientRect();
      const overlaps = left < message.right && right > message.left && top < message.bottom && bottom > message.top;
      return overlaps && element.checkVisibility({ checkVisibilityCSS: true });
    })
    .map((element) => element.textContent.trim() || element.ariaLabel || element.localName);
}

const sentActions = (tab: Tab) => tab.page.evaluate(() => window.interfaceFixture.actions.splice(0));

test("the screens that have no pages fit every window, whichever offer is chosen", async () => {
  const tab = await openScreen({});
  const lateUpgrade = { ...scenes.upgrade(), wave: 3, weaponRack: { machinegun: 90, rocket: 9 } };
  const runs = [scenes.start(), scenes.upgrade(), lateUpgrade];
  for (const size of windows) {
    await tab.page.setViewportSize(size);
    for (const run of runs) {
      const where = `${run.phase} at ${size.width} px`;
      await tab.page.evaluate((shown) => {
        const { ui, profile } = window.interfaceFixture;
        ui.showPhase(shown, profile, true, true);
      }, run);
      expect.soft(await tab.page.evaluate(misfits), where).toEqual([]);
      if (run !== lateUpgrade) continue;
      for (const list of await tab.page.locator("#modal-layer select").all()) {
        for (let index = 1; index < (await list.locator("option").count()); index++) {
          await list.selectOption({ index });
          expect.soft(await tab.page.evaluate(misfits), `${where}, offer ${index}`).toEqual([]);
        }
      }
    }
  }
  expect(tab.errors).toEqual([]);
});

test("no message covers a menu's headline or a button", async () => {
  const tab = await openScreen({});
  const runs = [scenes.start(), scenes.upgrade(), scenes.pause(), scenes.defeat(), scenes.victory()];
  for (const size of windows) {
    await tab.page.setViewportSize(size);
    for (const run of runs) {
      await tab.page.evaluate((shown) => {
        const { ui, profile } = window.interfaceFixture;
        ui.showPhase(shown, profile, true, true);
      }, run);
      expect.soft(await tab.page.evaluate(underMessage), `${run.phase} at ${size.width} x ${size.height}`).toEqual([]);
    }
  }
});

/** Runs in the page: the buttons that something else covers, if only at a corner. */
function coveredButtons(): string[] {
  return [...document.querySelectorAll("#ui button")]
    .filter((button) => {
      if (!button.checkVisibility({ checkVisibilityCSS: true })) return false;
      const { left, top, right, bottom } = button.getBoundingClientRect();
      return [left + 4, right - 4].some((x) =>
        [top + 4, bottom - 4].some((y) => document.elementFromPoint(x, y) !== button),
      );
    })
    .map((button) => button.textContent.trim() || button.ariaLabel || "");
}

test.each([
  [568, 320],
  [512, 384],
])("at %d x %d every button of the start screen can be pressed", async (width, height) => {
  const tab = await openScreen({ size: { width, height } });
  await tab.page.evaluate((run) => {
    const { ui, profile } = window.interfaceFixture;
    ui.showPhase(run, profile, true, true);
  }, scenes.start());
  await tab.page.getByRole("button", { name: "RESUME SAVED RUN" }).waitFor();
  expect(await tab.page.evaluate(coveredButtons)).toEqual([]);
});

test("an upgrade is picked on purpose, never by a key that was already down", async () => {
  const tab = await openScreen({ scene: "play", size: windows[0] });
  const { page } = tab;
  await page.keyboard.down("Enter");
  await page.evaluate((run) => {
    const { ui, profile } = window.interfaceFixture;
    ui.showPhase(run, profile, false);
    ui.modal.querySelector("button")?.click();
  }, scenes.upgrade());
  await tab.until(
    () => document.activeElement?.matches("section") && performance.now() > window.interfaceFixture.ui.armedAt,
  );
  await page.keyboard.press("Tab");
  await page.keyboard.down("Enter"); // a repeat
  await page.keyboard.up("Enter");
  expect(await sentActions(tab)).toEqual([]);

  expect(await page.locator(".comparison-row").allTextContents()).toEqual([
    "Weapon damage 100% → 125%",
    "5-speed cells 3 → 5",
  ]);
  await page.keyboard.press("Enter");
  await page.getByLabel("Weapon kit").selectOption({ label: "RIFLE: HEAVY RECEIVER" });
  await page.getByLabel("Install HEAVY RECEIVER").click();
  expect(await sentActions(tab)).toEqual([
    ["upgrade", "damage"],
    ["upgrade", "kit:rifle-heavy"],
  ]);
});

test("the button for the next weapon keeps its place under the thumb, whatever is in hand", async () => {
  const { page } = await openScreen({ scene: "play", touch: true });
  const run = scenes.play();
  for (const size of [windows[1], windows[3]]) {
    await page.setViewportSize(size);
    for (const controlMode of ["simple", "advanced"] as const) {
      const places = new Set<string>();
      for (const weapon of ["rifle", "rocket", "transitioner"] as const) {
        run.player.weapon = weapon;
        await page.evaluate(
          ([shown, mode]) => {
            const { ui } = window.interfaceFixture;
            Object.assign(ui.settings, { controlMode: mode });
            ui.controlLayout();
            ui.update(shown, null, 0);
          },
          [run, controlMode] as const,
        );
        places.add(JSON.stringify(await page.locator("#weapon-icon > .icon").first().boundingBox()));
      }
      expect.soft([...places], `${controlMode} at ${size.width} px`).toHaveLength(1);
    }
  }
});

test("with the simple controls a tap on the weapon's name changes it, too", async () => {
  const tab = await openScreen({ scene: "horde", size: windows[1], touch: true });
  const name = await tab.page.locator("#weapon-name").boundingBox();
  if (!name) throw new Error("No weapon is named.");
  await tab.page.touchscreen.tap(name.x + 3, name.y + 3);
  expect(await sentActions(tab)).toEqual([["cycle-weapon"]]);
});

test("the context button answers a second finger, once, with what it meant when pressed", async () => {
  const tab = await openScreen({ scene: "play", size: windows[1], touch: true });
  const button = tab.page.locator("#simple-action");
  const mean = (intent: string) =>
    button.evaluate((element, value) => element.setAttribute("data-intent", value), intent);
  const fingerOn = async (selector: string, id: number) => {
    const box = await tab.page.locator(selector).boundingBox();
    if (!box) throw new Error(`${selector} is not shown.`);
    return { id, x: box.x + box.width / 2, y: box.y + box.height / 2 };
  };
  const thumb = await fingerOn("#move-stick", 0);
  const finger = await fingerOn("#simple-action", 1);
  const screen = await tab.page.context().newCDPSession(tab.page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd" | "touchCancel", ...touchPoints: (typeof thumb)[]) =>
    screen.send("Input.dispatchTouchEvent", { type, touchPoints });

  await mean("ride");
  await touch("touchStart", thumb);
  for (let way = 0; way < 4; way++) {
    thumb.x += 10; // it steers, after which no touch can be kept from the browser
    await touch("touchMove", thumb);
  }
  await touch("touchStart", thumb, finger);
  await mean("enter");
  await touch("touchEnd", finger);
  expect(await sentActions(tab)).toEqual([["context", "ride"]]);

  await touch("touchStart", thumb, finger);
  await touch("touchCancel");
  expect(await sentActions(tab)).toEqual([]);

  await pressIsOver(tab.page);
  const lock = (locked: boolean) =>
    button.evaluate((element, value) => element.toggleAttribute("disabled", value), locked);
  await mean("cooling down");
  await lock(true);
  await touch("touchStart", finger);
  await touch("touchEnd");
  await mean("enter");
  await lock(false);
  expect(await sentActions(tab)).toEqual([]);
  await button.tap(); // a lone finger's click is swallowed
  await button.click();
  expect(await sentActions(tab)).toEqual([
    ["context", "enter"],
    ["context", "enter"],
  ]);
});

/** Runs in the page: quick taps of one finger, each on what the button means by then. */
function tap(button: HTMLElement, meanings: string[]): void {
  const { left, top } = button.getBoundingClientRect();
  const finger = { pointerType: "touch", isPrimary: true, bubbles: true, clientX: left + 9, clientY: top + 9 };
  for (const intent of meanings) {
    if (intent) button.dataset.intent = intent;
    for (const type of ["pointerdown", "pointerup"]) button.dispatchEvent(new PointerEvent(type, finger));
  }
}

test("a double tap takes a ride and keeps it, even before the button says that it is taken", async () => {
  const tab = await openScreen({ scene: "play", size: windows[1], touch: true });
  const { page } = tab;
  await page.locator("#simple-action").evaluate(tap, ["ENTER MOTORCYCLE", "EXIT VEHICLE"]);
  expect(await sentActions(tab)).toEqual([
    ["context", "ENTER MOTORCYCLE"],
    ["context", "ENTER MOTORCYCLE"],
  ]);
  const tapOn = async () => {
    await page.locator("#simple-action").evaluate(tap, ["EXIT VEHICLE"]);
    return (await sentActions(tab)).at(-1);
  };
  // Whoever goes on tapping means it.
  await expect.poll(tapOn, { interval: 300, timeout: 20_000 }).toEqual(["context", "EXIT VEHICLE"]);
  await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    Object.assign(ui.settings, { controlMode: "advanced" });
    ui.controlLayout();
    ui.update(run, "MOTORCYCLE", 0);
  });
  await page.locator("#vehicle-action").evaluate(tap, ["", "", "EXIT VEHICLE"]);
  expect(await sentActions(tab)).toEqual([["vehicle"]]);
});

test("a thumb on the glass locks no menu, whether it rests or has slid there", async () => {
  const tab = await openScreen({ scene: "play", size: windows[1], touch: true });
  const { page } = tab;
  const screen = await page.context().newCDPSession(page);
  const touch = (
    type: "touchStart" | "touchMove" | "touchEnd",
    ...touchPoints: { id: number; x: number; y: number }[]
  ) => screen.send("Input.dispatchTouchEvent", { type, touchPoints });
  const thumb = { id: 0, x: 422, y: 60 };
  const press = async (selector: string, slide = 0) => {
    await untilPaged(page);
    const box = await page.locator(selector).boundingBox();
    if (!box) throw new Error(`${selector} is not shown.`);
    const finger = { id: 1, x: box.x + 20, y: box.y + 20 };
    const lifted = { ...finger, x: finger.x + slide };
    // At once, or a busy page makes the tap too long.
    const events = [touch("touchStart", thumb, finger), slide && touch("touchMove", thumb, lifted)];
    await Promise.all([...events, touch("touchEnd", lifted)]);
  };
  const showPause = () =>
    page.evaluate(
      (run) => window.interfaceFixture.ui.showPhase(run, window.interfaceFixture.profile, false, true),
      scenes.pause(),
    );

  await showPause();
  await touch("touchStart", thumb);
  const resume = '#modal-layer [data-action="resume"]';
  await press(resume, 40); // it still wants to steer
  expect(await sentActions(tab)).toEqual([]);
  await touch("touchEnd", thumb);

  await touch("touchStart", thumb);
  await press(resume);
  expect(await sentActions(tab)).toEqual([["resume"]]);
  await pressIsOver(page);
  await showPause();
  thumb.y += 60;
  await touch("touchMove", thumb);
  await press(resume);
  expect(await sentActions(tab)).toEqual([["resume"]]);

  await pressIsOver(page);
  await page.evaluate(() => window.interfaceFixture.ui.showSettings("paused", "audio"));
  const wasOn = await page.locator('[data-setting="sound"]').isChecked();
  await press('label:has([data-setting="sound"])');
  expect(await sentActions(tab)).toEqual([["setting", `sound:${!wasOn}`]]);
});

/** Runs in the page: presses buttons that go, and once more at the same place, or beside it. */
async function pressOnceMore([run, next]: RunState[]): Promise<boolean> {
  const { ui, profile } = window.interfaceFixture;
  const press = (selector: string, clientX: number, clientY = 0, finger?: PointerEventInit) => {
    const mouse = { pointerType: "mouse", bubbles: true, cancelable: true, clientX, clientY, detail: 1, ...finger };
    const button = ui.modal.querySelector(selector);
    for (const type of ["pointerdown", "pointerup"]) button?.dispatchEvent(new PointerEvent(type, mouse));
    button?.dispatchEvent(new MouseEvent("click", mouse));
  };
  for (const finger of [undefined, { pointerType: "touch" }]) {
    ui.showPhase(run, profile, true, true);
    press('[data-action="save-exit"]', 50, 0, finger);
    ui.showPhase(next, profile, true, true);
    press('[data-value="overrun"]', 52, 0, finger);
    press('[data-value="overrun"]', 90, 0, finger);
  }
  ui.showPhase(run, profile, true, true);
  press('[data-action="settings"]', 50);
  ui.showSettings("paused", "audio");
  press('[data-setting="sound"]', 50);

  // A reader covers the line that opened it.
  ui.showSettings("paused", "controls");
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
  ui.modal.querySelector<HTMLElement>('[data-page="next"]')?.click();
  const { left, top } = ui.modal.querySelector("summary:not([hidden] *)")?.getBoundingClientRect() ?? new DOMRect();
  press("summary:not([hidden] *)", left + 9, top + 9);
  while (!ui.modal.querySelector(".fitted-reader")) await new Promise(requestAnimationFrame);
  press(".fitted-reader button", left + 9, top + 9);
  return ui.modal.querySelector(".fitted-reader") !== null;
}

test("a second press on a button that has gone does nothing to what took its place", async () => {
  const tab = await openScreen({ size: windows[0] });
  expect(await tab.page.evaluate(pressOnceMore, [scenes.pause(), scenes.start()])).toBe(true);
  const once = [["save-exit"], ["difficulty", "overrun"]];
  expect(await sentActions(tab)).toEqual([...once, ...once, ["settings"]]);
});

/** Runs in the page: from now on every action leads to the start screen with a saved run, but DEPLOY asks. */
function leadToStart([run, next]: RunState[]): void {
  const { ui, profile, actions } = window.interfaceFixture;
  const answer = (...action: string[]) => {
    actions.push(action.filter((part) => part));
    if (action[0] === "deploy") ui.deployConfirm("deploy");
    else ui.showPhase(next, profile, true, true);
  };
  Object.assign(ui, { onAction: answer });
  ui.showPhase(run, profile, true, true);
}

test("a key that is pressed twice saves and leaves the run, or asks, and does nothing else, however slow the machine", async () => {
  const tab = await openScreen({ size: windows[0] });
  const { page } = tab;
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await page.evaluate(leadToStart, [scenes.pause(), scenes.start()]);
  const focus = (action: string) => page.locator(`[data-action="${action}"]`).evaluate((button) => button.focus());
  for (const [pressed, next] of [
    ["save-exit", "RESUME SAVED RUN"],
    ["deploy", "CANCEL"],
    ["cancel-restart", "RESUME SAVED RUN"],
  ]) {
    await focus(pressed);
    await page.keyboard.press("Enter");
    await page.clock.runFor(11); // the focus moves before a frame shows
    expect(await focused()).toBe(next);
    await page.keyboard.press("Enter");
    await page.clock.runFor(300);
    await page.keyboard.press("Enter");
    expect(await sentActions(tab)).toEqual([[pressed]]);
    await page.clock.runFor(700);
  }
  await focus("deploy");
  await page.keyboard.press("Enter");
  await page.clock.runFor(11);
  await page.keyboard.press("Shift+Tab"); // on purpose
  await page.clock.runFor(650);
  await page.keyboard.press("Enter");
  expect(await sentActions(tab)).toEqual([["deploy"], ["deploy", "confirmed"]]);

  for (const key of ["Space", "Enter"]) {
    await page.evaluate(() => window.interfaceFixture.ui.deployConfirm("deploy"));
    await page.clock.runFor(650);
    await page.keyboard.down(key); // on CANCEL, which Space presses as it is let go
    await page.clock.runFor(700);
    await page.keyboard.down(key); // still down: the key repeats
    await page.keyboard.up(key);
    await page.clock.runFor(11);
    expect(await focused()).toBe("RESUME SAVED RUN");
    await page.keyboard.press(key);
    expect(await sentActions(tab)).toEqual([["cancel-restart"]]);
  }
  await page.keyboard.press("Tab");
  await page.evaluate(() => dispatchEvent(new Event("keyup"))); // as when the browser fills in a form: it names no key
  expect(tab.errors).toEqual([]);
});

test("a double click on a button that listens for itself leaves alone what lies beneath", async () => {
  const tab = await openScreen({ scene: "pause", size: windows[1] });
  const { page } = tab;
  await page.locator('[data-page="next"]').click();
  await page.locator('summary[aria-label^="REQUIRED MISSIONS"]').dblclick();
  await pressIsOver(page);
  await page.getByRole("button", { name: "Back to guide" }).dblclick();
  expect(await page.locator(".fitted-reader").count()).toBe(0);
  expect(await sentActions(tab)).toEqual([]);

  await page.evaluate((run) => {
    const { ui, profile, actions } = window.interfaceFixture;
    const close = (...action: string[]) => {
      actions.push(action);
      if (action[0] === "close-panel") ui.showPhase(run, profile, false, true);
    };
    Object.assign(ui, { onAction: close });
    ui.showVictoryCard(run);
  }, scenes.victory());
  await page.getByLabel("Return to mission result").dblclick();
  expect(await sentActions(tab)).toEqual([["close-panel"]]);
});

/** Runs in the page: presses RESTART too early, told of it late, and then on purpose. */
async function pressEarlyAndLate({ run, asks }: { run: RunState; asks: boolean }): Promise<void> {
  const { ui, profile } = window.interfaceFixture;
  ui.showPhase(run, profile, false);
  if (asks) ui.restartConfirm();
  const press = new PointerEvent("pointerdown", { pointerType: "mouse", bubbles: true });
  while (!(performance.now() > ui.armedAt)) await new Promise(requestAnimationFrame);
  const again = ui.modal.querySelector('[data-action="restart"]');
  for (const down of [press, new PointerEvent("pointerdown", { pointerType: "mouse", bubbles: true })]) {
    again?.dispatchEvent(down);
    again?.dispatchEvent(new PointerEvent("pointerup", { pointerType: "mouse", bubbles: true }));
    again?.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1 }));
  }
}

test("a press made before the result, or the question, could be read does nothing, however late the page hears of it", async () => {
  const tab = await openScreen({ scene: "play", size: windows[0] });
  for (const asks of [false, true]) {
    await tab.page.evaluate(pressEarlyAndLate, { run: scenes.defeat(), asks });
    expect(await sentActions(tab)).toEqual([["restart"]]);
  }
  await tab.page.evaluate((run) => {
    const { ui, profile } = window.interfaceFixture;
    ui.showSettings("dead");
    ui.closePanel();
    ui.showPhase(run, profile, false, true);
    ui.modal.querySelector<HTMLElement>('[data-action="restart"]')?.click(); // he comes from a panel, not from the fight
  }, scenes.defeat());
  expect(await sentActions(tab)).toEqual([["restart"]]);
});

test.each([
  ["result", scenes.defeat()],
  ["question", scenes.pause()],
])("the buttons of a %s are dim until they answer", async (_, shown) => {
  const { page } = await openScreen({ scene: "play", size: windows[0] });
  const areDim = await page.evaluate(async (run) => {
    const { ui, profile } = window.interfaceFixture;
    ui.showPhase(run, profile, false);
    if (run.phase === "paused") ui.restartConfirm();
    const again = ui.modal.querySelector('[data-action="restart"]') ?? document.body;
    const isDim = () => Number(getComputedStyle(again).opacity) < 1;
    const early = isDim();
    while (performance.now() < ui.armedAt + 200) await new Promise(requestAnimationFrame);
    return [early, isDim()];
  }, shown);
  expect(areDim).toEqual([true, false]);
});

/** Runs in the page: presses DEPLOY AGAIN, or RESTART in the question, so many ms after it was seen. */
async function pressAgainAt({ run, moments }: { run: RunState; moments: number[] }): Promise<void> {
  const { ui, profile } = window.interfaceFixture;
  ui.showPhase(run, profile, false, true);
  if (run.phase === "paused") ui.restartConfirm();
  while (ui.armedAt === Infinity) await new Promise(requestAnimationFrame);
  const seen = performance.now();
  const again = ui.modal.querySelector('[data-action="restart"]');
  for (const moment of moments) {
    const down = new PointerEvent("pointerdown", { bubbles: true });
    Object.defineProperty(down, "timeStamp", { value: seen + moment });
    again?.dispatchEvent(down);
    again?.dispatchEvent(new PointerEvent("pointerup", { bubbles: true }));
    again?.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1 }));
  }
}

test("whoever goes on hammering as he falls reads the result first, and is heard once his hand has rested or after 2 s", async () => {
  const tab = await openScreen({ scene: "play", size: windows[1] });
  const run = scenes.defeat();
  const counted = async (...moments: number[]) => {
    await tab.page.evaluate(pressAgainAt, { run, moments });
    return (await sentActions(tab)).length;
  };
  expect(await counted(700)).toBe(1);
  await pressIsOver(tab.page);
  expect(await counted(200, 550, 900, 1250)).toBe(0);
  expect(await counted(200, 550, 900, 1250, 1800)).toBe(1);
  await pressIsOver(tab.page);
  expect(await counted(200, 550, 900, 1250, 1600, 1950, 2300)).toBe(1);
  await pressIsOver(tab.page);
  run.phase = "paused"; // he has asked for this one himself
  expect(await counted(450, 850)).toBe(1);
});

test("on a busy machine each tap counts once, and none presses what its button has made room for", async () => {
  const tab = await openScreen({ scene: "play", size: windows[1], touch: true });
  const { page } = tab;
  const screen = await page.context().newCDPSession(page);
  /** The page hears of a tap before the browser has clicked for the one before. */
  const tapQuickly = async (selector: string, times: number) => {
    await untilPaged(page);
    const box = await page.locator(selector).boundingBox();
    if (!box) throw new Error(`${selector} is not shown.`);
    const finger = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
    const touches = Array.from({ length: times }, () => [
      screen.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [finger] }),
      screen.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] }),
    ]);
    await Promise.all(touches.flat());
    await page.waitForTimeout(300); // for clicks too many
  };
  await tapQuickly("#simple-action", 4);
  expect(await sentActions(tab)).toHaveLength(4);

  await page.evaluate((run) => {
    const { ui, profile, actions } = window.interfaceFixture;
    ui.showPhase(run, profile, true);
    const onAction = (name: string) => {
      actions.push([name]);
      const button = document.createElement("button");
      button.dataset.action = "deploy";
      button.style.cssText = "position: fixed; inset: 0";
      ui.modal.replaceChildren(button);
    };
    Object.assign(ui, { onAction });
  }, scenes.pause());
  await tapQuickly('#modal-layer [data-action="resume"]', 3);
  expect(await sentActions(tab)).toEqual([["resume"]]);
});
