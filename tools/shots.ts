// npm run shots [name…]: pictures of the built game, as shots/<name>.png. "phone" takes every "phone-…".
import { type GameBrowser, withBrowser } from "./browser/kit";
import type { Tab } from "./browser/tab";
import { desktop, type Shot, shotTable } from "./shot-table";

/** What the last frame cost, on a page with the game. */
async function drawingCost(tab: Tab): Promise<string> {
  const counts = await tab.page.evaluate(() => window.game?.graphics?.diagnostics());
  return counts ? `${counts.drawCalls} draw calls, ${counts.triangles} triangles, ${counts.textures} textures` : "";
}

function complain(problem: unknown): void {
  console.error("  ERROR", problem);
  process.exitCode = 1;
}

async function takeShot(browser: GameBrowser, name: string, { drive, ...options }: Shot): Promise<void> {
  const tab = await browser.open({ size: desktop, sharp: true, ...options });
  try {
    await drive?.(tab);
    console.log(await tab.picture(name), await drawingCost(tab));
  } finally {
    for (const error of new Set(tab.errors)) complain(error);
    await tab.close();
  }
}

const answersTo = (name: string, wish: string) => name === wish || name.startsWith(`${wish}-`);
const names = Object.keys(shotTable);
const wishes = process.argv.slice(2);
const unknown = wishes.filter((wish) => !names.some((name) => answersTo(name, wish)));

if (unknown.length > 0) {
  complain(`No picture is called ${unknown.join(", ")}. There are: ${names.join(", ")}`);
} else {
  await withBrowser(async (browser) => {
    for (const name of names) {
      if (wishes.length > 0 && !wishes.some((wish) => answersTo(name, wish))) continue;
      await takeShot(browser, name, shotTable[name]).catch((error) => complain(`${name}: ${error}`));
    }
  });
}
