import { readFileSync } from "node:fs";
import { join } from "node:path";
import sharp from "sharp";
import { expect, test } from "vitest";
import { vehicleKinds, weaponKinds } from "../core/tables";
import { arsenalImage } from "../interface/panels/dossiers";
import type { FilmTracks } from "../sound/opening-soundtrack";
import {
  departureFilm,
  departureTracks,
  filmStems,
  heroIntroShots,
  heroTracks,
  storyFilmShot,
  studioShots,
  studioTracks,
} from "./catalogue";
import { coastalMemoryShot, coastalStills, coastalTracks } from "./coastal/story";
import type { FilmShot } from "./film";

const stories = (["garage", "ride", "warden"] as const).map((key) => ({ shot: storyFilmShot(key), key }));
const films: readonly (readonly [shots: readonly FilmShot[], tracks: FilmTracks])[] = [
  [studioShots, studioTracks],
  [heroIntroShots, heroTracks],
  [departureFilm, departureTracks],
  [[coastalMemoryShot], coastalTracks],
  ...stories.map(({ shot, key }) => [[shot], filmStems(key)] as const),
];
const shots = films.flatMap(([film]) => film);
const published = (path: string) => join("public", path);

/** Where a film's index begins, and what its header says. */
function readVideo(path: string) {
  const file = readFileSync(published(path));
  const header = file.indexOf("mvhd") + 4;
  const track = file.indexOf("tkhd") + 4;
  return {
    indexFirst: header < file.indexOf("mdat"),
    tracks: file.toString("latin1").split("tkhd").length - 1,
    seconds: file.readUInt32BE(header + 16) / file.readUInt32BE(header + 12),
    size: [file.readUInt16BE(track + 76), file.readUInt16BE(track + 80)],
    bytes: file.length,
  };
}

test("every film has its videos, silent, in their size and long enough for their shot", () => {
  const videos = new Map<string, { size: number[]; seconds: number }>();
  for (const { video, portraitVideo, duration } of shots) {
    // The garage's film is cut off in the hero's intro, and the ride's lasts as long as the departure shows it.
    const seconds = Math.max(duration, videos.get(video ?? "")?.seconds ?? 0);
    if (video) videos.set(video, { size: [1280, 720], seconds });
    if (portraitVideo) videos.set(portraitVideo, { size: [720, 1280], seconds });
  }
  expect(videos.size).toBe(10);
  for (const [path, { size, seconds }] of videos) {
    const video = readVideo(path);
    expect(video, path).toMatchObject({ indexFirst: true, tracks: 1, size });
    expect(Math.abs(video.seconds - seconds), path).toBeLessThan(1 / 24);
    expect(video.bytes / video.seconds, path).toBeLessThan(150_000);
  }
});

test("every recording lasts as long as its film", () => {
  for (const [film, tracks] of films) {
    const seconds = film.reduce((sum, { duration }) => sum + duration, 0);
    for (const path of Object.values(tracks)) {
      const isBorrowed = film === departureFilm && path === departureTracks.voice; // from the garage's film
      const recorded = readFileSync(published(path)).length / 8000; // 64 kbit/s
      expect(Math.abs(recorded - (isBorrowed ? 13 : seconds)), path).toBeLessThan(0.15);
    }
  }
});

test("every picture that the films, the armoury and the page show has its size", async () => {
  const [wide, tall] = [
    [1280, 720],
    [720, 1280],
  ];
  const pictures: [path: string, size: number[]][] = [
    ["studio/quinvale-warden-v3.png", wide],
    ["cinematics/rovan-departure-keyframe-v2.png", wide],
    ["cinematics/rovan-the-ride-messages-v5.png", [1600, 900]],
    ["portraits/rovan-emberwake.png", [1920, 1080]],
    ["portraits/rovan-workshop-map-v3.png", [1536, 1024]],
    ["portraits/warden-stack-hands-v3.png", [1536, 1024]],
    ["portraits/warden-ice-blue-v2.png", [1024, 1024]],
    ["portraits/wobbin-hovering-v1.png", [1920, 1080]],
    ["portraits/wobbin-card-v1.png", [512, 512]],
    ["textures/coastal-horizon-v1.webp", [2048, 1024]],
    ...coastalStills.map((path): [string, number[]] => [path, [1920, 1080]]),
    ...[32, 180, 192, 512].map((side): [string, number[]] => [`icons/rovan-${side}-v1.png`, [side, side]]),
    ...[...weaponKinds, ...vehicleKinds].map((kind): [string, number[]] => [arsenalImage(kind), [960, 600]]),
    ...shots.flatMap(({ portraitPoster }): [string, number[]][] => (portraitPoster ? [[portraitPoster, tall]] : [])),
  ];
  const listed = pictures.map(([path]) => join(path));
  expect(listed).toEqual(expect.arrayContaining(shots.map(({ poster }) => join(poster))));
  for (const [path, size] of pictures) {
    const { width, height } = await sharp(published(path)).metadata();
    expect([width, height], path).toEqual(size);
  }
});

test("the page itself asks for the first picture that it shows, in either shape", () => {
  const page = readFileSync("pages/index.html", "utf8");
  const [{ poster, portraitPoster }] = studioShots;
  const pictures = [...page.matchAll(/<(?:source|img) .*src(?:set)?="(.*)"/g)].map(([, path]) => `.${path}`);
  expect(pictures).toEqual([poster, portraitPoster]);
});
