// Six moments of each video, from its first frame to its last, or a row of pictures.

import { departureFilm, heroIntroShots, storyFilmShot, studioShots } from "../src/films/catalogue";
import { coastalStills } from "../src/films/coastal/story";
import type { Tab } from "./browser/tab";

const sheetConfig = { columns: 6, width: 213, gap: 3 } as const; // px
/**
 * Either may be missing; filmSheets drops the undefined ones.
 */
const videosOf = ({ video, portraitVideo }: { video?: string; portraitVideo?: string }) => [video, portraitVideo];

const reels = {
  studio: videosOf(studioShots[0]),
  garage: videosOf(storyFilmShot("garage")),
  departure: videosOf(departureFilm[0]),
  ride: [...videosOf(storyFilmShot("ride")), heroIntroShots[2].video],
  warden: videosOf(storyFilmShot("warden")),
};
/**
 * The same poster can come up more than once here, so filmSheets passes the list through a Set.
 */
const pictures = [
  ...departureFilm,
  ...heroIntroShots,
  ...(["garage", "ride", "warden"] as const).map(storyFilmShot),
  ...studioShots,
].flatMap(({ poster, portraitPoster }) => [poster, portraitPoster]);

/** The media of each sheet. */
export const filmSheets: Readonly<Record<string, readonly string[]>> = {
  ...Object.fromEntries(
    Object.entries(reels).map(([name, videos]) => [name, videos.filter((path) => path !== undefined)]),
  ),
  pictures: [
    ...new Set([...pictures, ...coastalStills, "./portraits/warden-ice-blue-v2.png", "./portraits/wobbin-card-v1.png"]),
  ].filter((path) => path !== undefined),
};

/** Runs in the page. */
async function layOut({
  media,
  columns,
  width,
  gap,
}: typeof sheetConfig & { media: readonly string[] }): Promise<void> {
  // Only the body is emptied: the page keeps its address, against which the relative media paths
  // resolve.
  document.body.replaceChildren();
  document.body.style.cssText = `display: grid; grid-template-columns: repeat(${columns}, ${width}px); gap: ${gap}px; margin: 0`;
  const show = (source: HTMLVideoElement | HTMLImageElement, high: number, wide: number) => {
    const tile = document.createElement("canvas");
    tile.width = width;
    // Keeps the source's proportions: 1280 by 720 becomes 213 by 120.
    tile.height = Math.round((width * high) / wide);
    tile.getContext("2d")?.drawImage(source, 0, 0, tile.width, tile.height);
    document.body.append(tile);
  };
  // One after another, so that tiles keep the order of the media. A video yields as many tiles as
  // there are columns and so fills a row.
  for (const path of media) {
    if (!path.endsWith(".mp4")) {
      const picture = new Image();
      picture.src = path;
      await picture.decode();
      show(picture, picture.naturalHeight, picture.naturalWidth);
      continue;
    }
    const video = document.createElement("video");
    video.muted = true;
    video.src = path;
    await new Promise((resolve, reject) => {
      video.onloadeddata = resolve;
      video.onerror = () => reject(new Error(`${path} does not play.`));
    });
    for (let moment = 0; moment < columns; moment++) {
      // Asked for before the seek, or the new frame could be presented before anybody waits for
      // it.
      const presented = new Promise((resolve) => video.requestVideoFrameCallback(resolve));
      // Stays just inside both ends: a video of 10 s is shown at 0.02 s, then every 1.988 s up to
      // 9.96 s.
      video.currentTime = 0.02 + (moment / (columns - 1)) * (video.duration - 0.06);
      await presented; // "seeked" comes before the picture
      show(video, video.videoHeight, video.videoWidth);
    }
  }
}

export async function showFilmSheet({ page }: Tab, media: readonly string[]): Promise<void> {
  const { columns, width, gap } = sheetConfig;
  await page.evaluate(layOut, { ...sheetConfig, media });
  // The height is known only after every tile is in place, as each row is as high as its media
  // need. The width comes to 6 × 216 = 1296 px, one gap more than the grid takes.
  const height = await page.evaluate(() => document.body.scrollHeight);
  await page.setViewportSize({ width: columns * (width + gap), height });
}
