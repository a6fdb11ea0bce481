import { expect, test } from "vitest";
import type { Tab } from "../../tools/browser/tab";
import { scenes } from "../scenes";
import { misfits, openScreen, windows } from "./open-screen";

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

/** Runs in the page: the buttons that something else covers, if only at a corner. */
function coveredButtons(): string[] {
  return [...document.querySelectorAll("#ui button")]
    .filter((button) => {
      if (!button.checkVisibility({ visibilityProperty: true })) return false;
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
  const touch = (type: "touchStart" | "touchEnd" | "touchCancel", ...touchPoints: (typeof thumb)[]) =>
    screen.send("Input.dispatchTouchEvent", { type, touchPoints });

  await mean("ride");
  await touch("touchStart", thumb);
  await touch("touchStart", thumb, finger);
  await mean("enter");
  await touch("touchEnd", finger);
  expect(await sentActions(tab)).toEqual([["context", "ride"]]);

  await touch("touchStart", thumb, finger);
  await touch("touchCancel");
  expect(await sentActions(tab)).toEqual([]);

  await button.tap(); // a lone finger's click is swallowed
  await button.click();
  expect(await sentActions(tab)).toEqual([
    ["context", "enter"],
    ["context", "enter"],
  ]);
});
