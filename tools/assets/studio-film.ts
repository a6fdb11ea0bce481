// Makes the studio's film and its posters, lying and upright: npm run tool tools/assets/studio-film.ts
import { mkdirSync } from "node:fs";
import sharp from "sharp";
import { studioShots } from "../../src/films/catalogue";
import { landscape, portrait, type Size, writeVideo } from "./films/video";
import { studioFrame, studioLayers } from "./pictures/studio";

const [{ duration, poster, video, portraitPoster, portraitVideo }] = studioShots;
const layers = await studioLayers();
const draw = (size: Size, seconds: number) =>
  sharp(Buffer.from(studioFrame(layers, size, seconds)), { unlimited: true });

async function make(size: Size, still = "", film = ""): Promise<void> {
  const path = (name: string) => name.replace("./", "public/");
  await draw(size, 0).png({ palette: true, dither: 1, effort: 7 }).toFile(path(still));
  await writeVideo(path(film), size, duration, (seconds) => draw(size, seconds).ensureAlpha().raw().toBuffer());
  console.log(still, film);
}

mkdirSync("public/studio", { recursive: true });
await make(landscape, poster, video);
await make(portrait, portraitPoster, portraitVideo);
