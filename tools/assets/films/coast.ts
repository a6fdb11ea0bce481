// Draws the coastal film's horizon, then photographs its stills: npm run tool tools/assets/films/coast.ts
import { mkdirSync } from "node:fs";
import sharp, { type Sharp } from "sharp";
import { coastalStills } from "../../../src/films/coastal/story";
import { withBrowser } from "../../browser/kit";
import { morningHorizon } from "./horizon";

const moments = [8, 35, 48] as const; // s
const morning = { brightness: 1.13, saturation: 1.14 } as const; // the last touch of a print
const screen = { width: 1920, height: 1080 } as const;

async function save(image: Sharp, path: string, quality: number): Promise<void> {
  const { size } = await image.webp({ quality, effort: 6 }).toFile(path);
  console.log(`${path}  ${Math.round(size / 1000)} KB`);
}

for (const folder of ["cinematics", "textures"]) mkdirSync(`public/${folder}`, { recursive: true });
await save(morningHorizon(), "public/textures/coastal-horizon-v1.webp", 92);

await withBrowser(async (browser) => {
  const { page, errors } = await browser.open({ path: "fixtures/coast.html", size: screen, sharp: true });
  await page.waitForFunction(() => window.coastFixture);
  for (const [index, still] of coastalStills.entries()) {
    const frame = await page.evaluate((seconds) => window.coastFixture.photograph(seconds), moments[index]);
    const photo = sharp(Buffer.from(frame.slice(frame.indexOf(",") + 1), "base64"));
    await save(photo.removeAlpha().modulate(morning), still.replace("./", "public/"), 86);
  }
  if (errors.length > 0) throw new Error(errors.join("\n"));
});
