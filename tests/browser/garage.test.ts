import { expect, test } from "vitest";
import { homeRoles } from "../../src/core/progress/home-contacts";
import type { PlayerProfile } from "../../src/core/progress/profile";
import type { Tab } from "../../tools/browser/tab";
import { misfits, openScreen, windows } from "./open-screen";

const fresh: PlayerProfile = { best: 0, kills: 0, unlocked: 0 };
const full: PlayerProfile = {
  ...fresh,
  homeContacts: [...homeRoles],
  memories: ["velloran-work-order"],
  wobbinDecoded: 3,
  wardenRecovery: "evacuated",
  wardenCure: "cured",
  afterlight: "mapped",
};

function enter(tab: Tab, profile: PlayerProfile): Promise<void> {
  return tab.page.evaluate((known) => window.interfaceFixture.ui.showGarage("ready", known), profile);
}

test("without a drawing context the garage says so, and fits every window with its ledger", async () => {
  const tab = await openScreen({});
  const { page } = tab;
  await page.evaluate(() => {
    HTMLCanvasElement.prototype.getContext = () => null;
  });
  for (const size of windows) {
    await page.setViewportSize(size);
    await enter(tab, full);
    await page.getByText("The garage view is unavailable on this device.").waitFor();
    expect.soft(await page.evaluate(misfits), `${size.width} px`).toEqual([]);
    await page.getByText("RESIDENTS & LAST MISSION").click();
    await page.getByText("NEXT NEW MISSION").waitFor();
    const next = page.locator('.fitted-reader [data-page="next"]');
    for (;;) {
      expect.soft(await page.evaluate(misfits), `ledger at ${size.width} px`).toEqual([]);
      if (await next.isDisabled()) break;
      await next.dispatchEvent("click");
    }
    await page.getByText("RESCUE RECORDS").click();
    await page.getByText("A Seat Kept Warm").waitFor();
    for (const key of ["Shift", "Escape"]) await page.keyboard.press(key); // two of Escape in a row would count once
    expect(await page.evaluate(() => document.activeElement?.textContent)).toContain("RESIDENTS & LAST MISSION");
  }
});

/** Runs in the page: how bright the room is at the end of the frame in which it gets another size. */
function resizeRoom(): Promise<number> {
  const stage = document.querySelector<HTMLElement>(".garage-stage");
  const canvas = stage?.querySelector("canvas");
  const pen = new OffscreenCanvas(1, 1).getContext("2d");
  if (!stage || !canvas || !pen) throw new Error("There is no room.");
  const before = stage.clientHeight;
  requestAnimationFrame(() => {
    stage.style.height = `${before / 2}px`;
  });
  return new Promise((see) => {
    const afterDrawing = new ResizeObserver(() => {
      if (stage.clientHeight === before) return;
      pen.drawImage(canvas, 0, 0, 1, 1);
      see(Math.max(...pen.getImageData(0, 0, 1, 1).data.subarray(0, 3)));
    });
    afterDrawing.observe(stage);
  });
}

/** Runs in the page: the share of its light that the room has once its drawing context was lost and is back. */
async function lightAfterLoss(): Promise<number> {
  const canvas = document.querySelector<HTMLCanvasElement>(".garage-stage canvas");
  const loser = canvas?.getContext("webgl2")?.getExtension("WEBGL_lose_context");
  const pen = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true });
  if (!canvas || !loser || !pen) throw new Error("There is no room.");
  const told = (type: string) => new Promise((heard) => canvas.addEventListener(type, heard, { once: true }));
  const light = async () => {
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame); // the room draws before this does
    pen.drawImage(canvas, 0, 0, 1, 1);
    return pen.getImageData(0, 0, 1, 1).data[0];
  };
  const before = await light();
  loser.loseContext();
  await told("webglcontextlost");
  setTimeout(() => loser.restoreContext());
  await told("webglcontextrestored");
  return (await light()) / before;
}

test("the garage shows who is home, keeps its light, and gives everything back when it closes", async () => {
  const tab = await openScreen({ size: { width: 320, height: 320 }, settings: { reducedMotion: true } });
  const { page } = tab;
  const room = () => page.evaluateHandle(() => window.interfaceFixture.ui.garage);
  const isDrawn = () => tab.until(() => window.interfaceFixture.ui.garage?.diagnostics().elapsed);
  await enter(tab, { ...fresh, homeContacts: ["mechanic", "family", "convoy"] });
  await isDrawn();
  const first = await room();
  expect((await first.evaluate((garage) => garage?.diagnostics()))?.figures).toEqual([
    "garage-ghost-echo",
    "garage-discovery-map",
    "garage-mechanic",
    "garage-engineer",
    "garage-medic",
    "garage-convoy",
  ]);
  expect(await page.evaluate(resizeRoom)).toBeGreaterThan(20);
  expect(await page.evaluate(lightAfterLoss)).toBeCloseTo(1, 1);
  await page.evaluate(() => window.interfaceFixture.ui.garageFocus("bench"));
  expect(await page.locator('nav [aria-pressed="true"]').allInnerTexts()).toEqual(["WOBBIN"]);

  await enter(tab, { ...fresh, wardenCure: "cured" });
  await isDrawn();
  await tab.until(() => window.interfaceFixture.ui.garage?.diagnostics().figures.includes("garage-warden-reunited"));
  const second = await room();
  await page.evaluate(() => window.interfaceFixture.ui.closePanel());
  for (const left of [first, second]) {
    expect(await left.evaluate((garage) => garage?.diagnostics())).toMatchObject({ geometries: 0, textures: 0 });
  }
  expect(await page.locator(".garage-stage canvas").count()).toBe(0);
  expect(await page.evaluate(() => window.interfaceFixture.ui.garageOpen)).toBe(false);
  expect(tab.errors).toEqual([]);
});
