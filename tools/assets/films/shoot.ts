import { mkdirSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { withBrowser } from "../../browser/kit";

/** Draws one moment of the open set into a file of raw material under shots/. */
export type Shoot = (file: string, size: readonly [width: number, height: number], seconds?: number) => Promise<void>;

/** Opens the page with the sets once; `use` opens one after the other in it. */
export async function onFilmSets(use: (open: (set: string) => Promise<Shoot>) => Promise<void>): Promise<void> {
  await withBrowser(async (browser) => {
    const { page, errors } = await browser.open({ path: "fixtures/films.html", sharp: true });
    await page.waitForFunction(() => window.filmStage);
    await use(async (set) => {
      await page.evaluate((name) => window.filmStage.open(name), set);
      return async (file, [width, height], seconds = 0) => {
        const type = file.endsWith(".png") ? ("image/png" as const) : ("image/jpeg" as const);
        const frame = await page.evaluate((wish) => window.filmStage.draw(wish), { seconds, width, height, type });
        mkdirSync(dirname(file), { recursive: true });
        writeFileSync(file, Buffer.from(frame.slice(frame.indexOf(",") + 1), "base64"));
      };
    });
    if (errors.length > 0) throw new Error(errors.join("\n"));
  });
}
