// Shoots the films and their pictures: npm run tool tools/assets/films.ts departure ride warden workshop
// A run draws for at most four minutes, and the next goes on where it ended. The frames stay under shots/films/:
// delete those that are to be drawn again.
import { existsSync, mkdirSync } from "node:fs";
import sharp, { type Sharp } from "sharp";
import { departureFilm, storyFilmShot, storyFilms } from "../../src/films/catalogue";
import { workshopCamera } from "../../src/films/haunting";
import { developed, fromRaster, layPicture, mixRasters, type Raster, readRaster } from "./films/raster";
import { onFilmSets, type Shoot } from "./films/shoot";
import { framesPerSecond, rideCut } from "./films/timings";
import { landscape, portrait, type Size, writeVideo } from "./films/video";
import { downGradient, glow, light, picture } from "./pictures/svg";
import { warden } from "./pictures/warden";

const patience = 240_000; // ms

const published = (path = "") => path.replace("./", "public/");
const frameFile = (reel: string, frame: number) => `shots/films/${reel}/${String(frame).padStart(4, "0")}.jpg`;

interface Reel {
  set: string;
  size: Size;
  from?: number; // the first frame that is drawn
  frames: number;
}

const reels: Record<string, Record<string, Reel>> = {
  departure: {
    departure: { set: "departure", size: landscape, frames: 240 },
    "departure-portrait": { set: "departure", size: portrait, frames: 240 },
  },
  ride: { ride: { set: "ride", size: landscape, frames: 288 } },
  warden: {
    warden: { set: "warden", size: landscape, from: 24, frames: 288 },
    "warden-portrait": { set: "warden", size: portrait, from: 24, frames: 288 },
  },
  workshop: {},
};

/** Single pictures, drawn larger: the file, its set, the second and the size. */
const stills: Record<string, readonly (readonly [name: string, set: string, seconds: number, size: Size])[]> = {
  ride: [["ride-picture", "ride", 287 / framesPerSecond, [1600, 900]]],
  workshop: [
    ["workshop", "workshop", 0, [1536, 1024]],
    ["snapshot", "snapshot", 0, [310, 480]],
  ],
};

/** False when the time ran out before all was drawn. */
async function draw(films: readonly string[]): Promise<boolean> {
  const missing = films.flatMap((film) => [
    ...(stills[film] ?? []).flatMap(([name, set, seconds, size]) =>
      existsSync(`shots/films/${name}.png`) ? [] : [{ set, work: [[`shots/films/${name}.png`, seconds]], size }],
    ),
    ...Object.entries(reels[film]).flatMap(([reel, { set, size, from = 0, frames }]) => {
      const work = Array.from({ length: frames }, (_, frame) => [frameFile(reel, frame), frame / framesPerSecond])
        .slice(from)
        .filter(([file]) => !existsSync(String(file)));
      return work.length > 0 ? [{ set, work, size }] : [];
    }),
  ]);
  if (missing.length === 0) return true;
  let left = missing.reduce((sum, { work }) => sum + work.length, 0);
  await onFilmSets(async (open) => {
    const end = Date.now() + patience;
    for (const { set, work, size } of missing) {
      if (Date.now() > end) return;
      const shoot: Shoot = await open(set);
      for (const [file, seconds] of work) {
        await shoot(String(file), size, Number(seconds));
        left--;
        if (Date.now() > end) return;
      }
    }
  });
  console.log(`${left} frames are left to draw.`);
  return left === 0;
}

async function publishPng(image: Sharp, path: string): Promise<void> {
  mkdirSync("public/cinematics", { recursive: true });
  const { size } = await image.removeAlpha().png({ palette: true, dither: 1, effort: 8, quality: 95 }).toFile(path);
  console.log(`${path}  ${Math.round(size / 1000)} KB`);
}

async function frameOf(reel: string, frame: number, size: Size, exposure?: number): Promise<Raster> {
  return readRaster(await developed(frameFile(reel, frame), size, exposure));
}

async function publishFilm(
  path: string,
  size: Size,
  frames: number,
  frameAt: (frame: number) => Promise<Raster>,
  mostKilobits?: number,
): Promise<void> {
  const seconds = frames / framesPerSecond;
  await writeVideo(path, size, seconds, async (_, frame) => (await frameAt(frame)).pixels, mostKilobits);
  console.log(path);
}

async function departure(): Promise<void> {
  const [{ poster, video, portraitPoster, portraitVideo }] = departureFilm;
  await publishPng(await developed(frameFile("departure", 0), landscape), published(poster));
  await publishPng(await developed(frameFile("departure-portrait", 0), portrait), published(portraitPoster));
  await publishFilm(published(video), landscape, 240, (frame) => frameOf("departure", frame, landscape));
  await publishFilm(published(portraitVideo), portrait, 240, (frame) => frameOf("departure-portrait", frame, portrait));
}

async function ride(): Promise<void> {
  const { poster, video } = storyFilmShot("ride");
  const [, cut] = departureFilm;
  const exposure = 1.25; // against the light
  await publishPng(await developed("shots/films/ride-picture.png", [1600, 900], exposure), published(poster));
  await publishFilm(published(video), landscape, 288, (frame) => frameOf("ride", frame, landscape, exposure));
  const cutFrame = (frame: number) => frameOf("ride", 288 - rideCut + frame, landscape, exposure);
  await publishFilm(published(cut.video), landscape, rideCut, cutFrame, 950);
}

/** From his drawn picture, through his eyes, into the street. */
async function wardenFilm(): Promise<void> {
  const drawn = await readRaster(sharp(Buffer.from(warden())));
  const eyes = [drawn.width / 2, 281] as const;
  const { video, portraitVideo, portraitPoster } = storyFilmShot("warden");
  const frameAt = async (reel: string, size: Size, frame: number) => {
    if (frame >= 42) return frameOf(reel, frame, size);
    const [width, height] = size;
    const cover = Math.max(width / drawn.width, height / drawn.height);
    const push = (frame / 42) ** 2;
    const scale = cover * (1 + 1.5 * push);
    const middle = [width / 2, (height - drawn.height * cover) / 2 + eyes[1] * cover] as const;
    const top = middle[1] + (height * 0.42 - middle[1]) * push - eyes[1] * scale;
    const close = layPicture(drawn, size, middle[0] - eyes[0] * scale, top, scale);
    return frame < 24 ? close : mixRasters(close, await frameOf(reel, frame, size), (frame - 24) / 18);
  };
  await publishPng(fromRaster(await frameAt("warden-portrait", portrait, 0)), published(portraitPoster));
  await publishFilm(published(video), landscape, 288, (frame) => frameAt("warden", landscape, frame));
  await publishFilm(published(portraitVideo), portrait, 288, (frame) => frameAt("warden-portrait", portrait, frame));
}

/** The framed snapshot's place in the workshop's picture, where the garage and the ghost look for it. */
const photo = { left: 1389, top: 136, width: 75, height: 116, frame: 6 } as const;

async function workshop(): Promise<void> {
  const { left, top, width, height, frame } = photo;
  const snapshot = await sharp("shots/films/snapshot.png")
    .resize(width - 2 * frame, height - 2 * frame)
    .modulate({ brightness: 0.8, saturation: 0.7 })
    .extend({ top: frame, bottom: frame, left: frame, right: frame, background: "#5b452c" })
    .png()
    .toBuffer();
  const shade = picture(
    1536,
    1024,
    `<defs><filter id="b"><feGaussianBlur stdDeviation="5"/></filter></defs>
    ${downGradient("floor", [0.55, "#04080a", 0], [1, "#04080a", 0.8])}<rect width="1536" height="1024" fill="url(#floor)"/>
    <rect x="${left + 3}" y="${top + 6}" width="${width}" height="${height}" opacity=".7" filter="url(#b)"/>`,
  );
  const room = await (await developed("shots/films/workshop.png", [1536, 1024])).png().toBuffer();
  const still = sharp(room).composite([{ input: Buffer.from(shade) }, { input: snapshot, left, top }]);
  const path = published(storyFilms.garage.picture);
  await publishPng(still, path);

  const source = await readRaster(sharp(path));
  const { video, portraitVideo, portraitPoster } = storyFilmShot("garage");
  const frameAt = async (mode: "landscape-film" | "portrait-film", size: Size, seconds: number) => {
    const { left, across } = workshopCamera(mode, seconds);
    const scale = (across * size[0]) / source.width;
    return lamplight(layPicture(source, size, left * size[0], 0, scale), size, seconds);
  };
  await publishPng(fromRaster(await frameAt("portrait-film", portrait, 0)), published(portraitPoster));
  for (const [path, mode, size] of [
    [video, "landscape-film", landscape],
    [portraitVideo, "portrait-film", portrait],
  ] as const) {
    await publishFilm(published(path), size, 312, (frame) => frameAt(mode, size, frame / framesPerSecond));
  }
}

/** Dust drifts through the lamp's light, which is never quite still. */
async function lamplight(room: Raster, [width, height]: Size, seconds: number): Promise<Raster> {
  const flicker = 0.1 + 0.03 * Math.sin(7.1 * seconds) + 0.025 * Math.sin(12.7 * seconds + 1);
  const motes = Array.from({ length: 46 }, (_, mote) => {
    const x =
      (((mote * 0.618 + seconds * (0.006 + 0.004 * (mote % 3))) % 1) + 0.02 * Math.sin(0.5 * seconds + mote)) * width;
    const y = ((mote * 0.379 + 1 - seconds * 0.008 * (1 + (mote % 4))) % 1) * 0.9 * height;
    const shine = 0.16 + 0.16 * Math.sin(1.3 * seconds + 2.1 * mote);
    return glow("mote", x, y, 3 + (mote % 5), undefined, Math.max(0, shine));
  });
  const air = picture(
    width,
    height,
    `<defs>${light("lamp", "#ffb768")}${light("mote", "#ffdcae")}</defs>${glow("lamp", 0.55 * width, 0.06 * height, 0.5 * width, 0.6 * height, flicker)}${motes.join("")}`,
  );
  return readRaster(fromRaster(room).composite([{ input: Buffer.from(air), blend: "screen" }]));
}

const makers: Record<string, () => Promise<void>> = { departure, ride, warden: wardenFilm, workshop };
const films = process.argv.slice(2);
if (await draw(films)) for (const film of films) await makers[film]();
