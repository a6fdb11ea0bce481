import { scenes } from "../tests/scenes";
import type { Tab, TabOptions } from "./browser/tab";
import { showEffectsSheet } from "./effects-sheet";
import { showFullFight } from "./full-fight";

/** One picture: the page to open (on a desktop, at low quality, unless it says otherwise) and what to do there first. */
export interface Shot extends TabOptions {
  drive?: (tab: Tab) => Promise<unknown>;
}

export const desktop = { width: 1280, height: 720 };
const phone: Shot = { size: { width: 844, height: 390 }, touch: true };

/** A sheet of the machines page, cut to its own size. */
const machineSheet = (query: string): Shot => ({
  path: `fixtures/machines.html?${query}`,
  async drive({ page }) {
    const size = await (await page.waitForSelector("body[data-drawn] canvas")).boundingBox();
    if (size) await page.setViewportSize({ width: size.width, height: size.height });
  },
});

/** Every scene is a picture by its name; rows below add others, or replace one. */
export const shotTable: Record<string, Shot> = {
  ...Object.fromEntries(Object.keys(scenes).map((scene) => [scene, { scene }])),
  "high-quality": { scene: "horde", settings: { quality: "high" } },
  effects: { scene: "play", drive: showEffectsSheet },
  "full-fight": { scene: "companion", drive: showFullFight },
  "machines-cars": machineSheet("group=cars"),
  "machines-heavy": machineSheet("group=heavy"),
  "machines-weapons": machineSheet("group=weapons"),
  "machines-aircraft": machineSheet("group=aircraft&views=quarter,street,top,rear"),
  "machines-companion": machineSheet("group=companion&views=all"),
  "machines-gestures": machineSheet("group=gestures"),
  "phone-start": { ...phone, scene: "start" },
  "phone-play": { ...phone, scene: "play", drive: (tab) => tab.play(0.25) },
};
