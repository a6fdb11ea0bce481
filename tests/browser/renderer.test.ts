import { expect, test } from "vitest";
import type { Tab } from "../../tools/browser/tab";
import { openPage } from "./open-page";

const cost = (tab: Tab) => tab.page.evaluate(() => window.game.graphics.diagnostics());

/** Runs in the page: what the card holds after each district has been prepared. */
async function tourDistricts() {
  const { graphics } = window.game;
  const held = [];
  for (const district of [1, 2, 3, 4, 0]) {
    graphics.setDistrict(district);
    await graphics.prepareBattlefield();
    const { geometries, textures } = graphics.diagnostics();
    held.push({ district, geometries, textures });
  }
  return held;
}

/** Runs in the page: loses the context while a new district is being warmed up, and gives it back. */
async function interruptPreparation() {
  const { graphics } = window.game;
  const canvas = document.querySelector<HTMLCanvasElement>("#game canvas");
  const loser = canvas?.getContext("webgl2")?.getExtension("WEBGL_lose_context");
  const until = async (holds: () => boolean) => {
    while (!holds()) await new Promise((resolve) => setTimeout(resolve));
  };
  graphics.setDistrict(1);
  await until(() => graphics.preparationStage === "shaders");
  loser?.loseContext();
  await graphics.prepareBattlefield();
  await until(() => window.game.contextLost);
  const staleWhileLost = graphics.preparing;
  const streetWhileLost = canvas && getComputedStyle(canvas).visibility; // or it is white
  const passes = graphics.preparationStatus().fullPasses;
  loser?.restoreContext();
  await until(() => !graphics.preparing);
  return { staleWhileLost, streetWhileLost, passesSince: graphics.preparationStatus().fullPasses - passes };
}

/** Everybody as the newest files have them: a file that fails shows only as an older body. */
const wholeCast = {
  ready: true,
  batches: 9,
  anatomicalFamilies: 6,
  refinedFamilies: 6,
  equipmentBatches: 6,
  refinedEquipment: 6,
  rovanSkin: { bones: 14, assetVersion: "field-asset-v6" },
  wardenSkin: { bones: 14, assetVersion: "field-asset-v6" },
};

test("the whole cast comes; the street is prepared again after a lost context, and old districts leave nothing behind", async () => {
  const tab = await openPage({ size: { width: 320, height: 180 } });
  await tab.until(() => !window.game.graphics.preparing);
  expect(await cost(tab)).toMatchObject({ characters: wholeCast });
  const firstRound = await tab.page.evaluate(tourDistricts);
  expect(await tab.page.evaluate(tourDistricts)).toEqual(firstRound);

  const warnings: string[] = [];
  tab.page.on("console", (message) => warnings.push(message.text()));
  expect(await tab.page.evaluate(interruptPreparation)).toEqual({
    staleWhileLost: true,
    streetWhileLost: "hidden",
    passesSince: 1,
  });
  expect((await cost(tab)).triangles).toBeGreaterThan(1000);
  expect(warnings.join()).not.toContain("bindFramebuffer"); // the reflections would be black
  expect(tab.errors).toEqual([]);
});

/** Runs in the page, and takes the place of all drawing: the sizes in which the canvas was shown without a picture. */
function watchCanvas(): string[] {
  const { graphics } = window.game;
  const canvas = document.querySelector<HTMLCanvasElement>("#game canvas");
  const sizeNow = () => `${canvas?.width} x ${canvas?.height}`;
  const blank: string[] = [];
  let drawn = sizeNow();
  const draw = () => {
    drawn = sizeNow();
  };
  Object.defineProperties(graphics, { preparing: { value: false }, draw: { value: draw } });
  const afterDrawing = new ResizeObserver(() => {
    if (sizeNow() !== drawn) blank.push(sizeNow());
  });
  afterDrawing.observe(document.documentElement);
  return blank;
}

/** Runs in the page: how wide the canvas is once the window has had two frames for it. */
async function settledWidth(): Promise<number | undefined> {
  for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame);
  return document.querySelector<HTMLCanvasElement>("#game canvas")?.width;
}

test("the street's canvas follows the window and its display, and is never shown blank", async () => {
  const size = { width: 320, height: 180 };
  const { page } = await openPage({ scene: "pause", size, settings: { quality: "high" } });
  const blank = await page.evaluateHandle(watchCanvas);
  await page.setViewportSize({ ...size, width: 360 });
  expect(await page.evaluate(settledWidth)).toBe(360);
  expect(await blank.jsonValue()).toEqual([]);

  const display = await page.context().newCDPSession(page);
  const finer = { ...size, width: 360, deviceScaleFactor: 2, mobile: false };
  await display.send("Emulation.setDeviceMetricsOverride", finer);
  expect(await page.evaluate(settledWidth)).toBe(540);
});
