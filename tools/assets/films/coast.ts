// Draws the coastal film's horizon, then photographs its stills: npm run tool tools/assets/films/coast.ts
import { mkdirSync } from "node:fs";
import sharp, { type Sharp } from "sharp";
import { coastalStills } from "../../../src/films/coastal/story";
import { withBrowser } from "../../browser/kit";
import { morningHorizon } from "./horizon";

const moments = [8, 35, 48] as const; // s
const screen = { width: 1920, height: 1080 } as const;

async function save(image: Sharp, path: string, quality: number): Promise<void> {
  const { size } = await image.webp({ quality, effort: 6 }).toFile(path);
  console.log(`${path}  ${Math.round(size / 1000)} KB`);
}

for (const folder of ["cinematics", "textures"]) mkdirSync(`public/${folder}`, { recursive: true });
await save(morningHorizon(), "public/textures/coastal-horizon-v1.webp", 92);

await withBrowser(async (browser) => {
  const { page, errors } = await browser.open({ path: "fixtures/coast.html", size: screen });
  await page.waitForFunction(() => window.coastFixture);
  const scene = await page.evaluateHandle(() => window.coastFixture.open(false));
  for (const [index, still] of coastalStills.entries()) {
    const frame = await scene.evaluate((opened, seconds) => window.coastFixture.draw(opened, seconds), moments[index]);
    const photo = sharp(Buffer.from(frame.slice(frame.indexOf(",") + 1), "base64"));
    await save(photo.removeAlpha(), still.replace("./", "public/"), 86);
  }
  if (errors.length > 0) throw new Error(errors.join("\n"));
});
