// Records the films' stems into public/audio: all of them, or those of the films that are named.
import { mkdirSync } from "node:fs";
import type { storyFilmIds } from "../../src/core/services/page";
import {
  departureFilm,
  departureTracks,
  filmStems,
  heroIntroShots,
  heroTracks,
  storyFilmShot,
  studioShots,
  studioTracks,
} from "../../src/films/catalogue";
import { coastalMemory, coastalTracks } from "../../src/films/coastal/story";
import type { FilmShot } from "../../src/films/film";
import { type RadioLineId, radioClips } from "../../src/radio/catalogue";
import type { FilmTracks } from "../../src/sound/opening-soundtrack";
import * as noises from "./films/noises";
import { playScore, scores } from "./films/scores";
import { departureMoments, studioFlareAt } from "./films/timings";
import { fit, perform } from "./voices/cast";
import { colour, level, mix, readSound, type Sound, silence, writeMp3 } from "./voices/studio";

const stemConfig = { underVoice: 0.5, fadeOut: 0.9 } as const; // gain; s

interface Film {
  seconds: number;
  tracks: FilmTracks;
  effects: () => noises.Cue[];
  voice?: () => (readonly [at: number, sound: Sound])[];
}

const lengthOf = (shots: readonly FilmShot[]) => shots.reduce((sum, { duration }) => sum + duration, 0);

/** Exactly so long, and silent at its end. */
function cut(sound: Sound, seconds: number): Sound {
  const whole = mix([0, silence(seconds)], [0, sound]).slice(0, silence(seconds).length);
  return colour(whole, `fade t 0.02 ${seconds} ${stemConfig.fadeOut}`).slice(0, whole.length);
}

function speakShots(shots: readonly FilmShot[]): (readonly [number, Sound])[] {
  return shots.flatMap(({ id, captions = [], duration }, index) => {
    const start = lengthOf(shots.slice(0, index));
    return captions.map(({ at, speaker }, line) => {
      const who = speaker.startsWith("ROVAN") ? "ROVAN" : "RESCUE RADIO";
      const end = captions[line + 1]?.at ?? duration;
      return [start + at, perform(who, `${id}-${line + 1}`, end - at)] as const;
    });
  });
}

function clip(id: RadioLineId, room: number): Sound {
  const file = `public/${radioClips[id]}`;
  return fit(file, readSound(file), room);
}

const story = (key: (typeof storyFilmIds)[number], effects: () => noises.Cue[]): Film => {
  const shot = storyFilmShot(key);
  return { seconds: shot.duration, tracks: filmStems(key), effects, voice: () => speakShots([shot]) };
};
const cruise = (progress: number) => 26 + 16 * Math.min(1, 1.6 * progress) + 3 * Math.sin(9 * progress);

const films: Record<keyof typeof scores, Film> = {
  quinvale: {
    seconds: lengthOf(studioShots),
    tracks: studioTracks,
    effects: () => [
      [0, noises.wind(6.4), 0.6],
      [studioFlareAt - 0.5, noises.flare(), 1],
    ],
  },
  rovan: {
    seconds: lengthOf(heroIntroShots),
    tracks: heroTracks,
    effects: () => [
      [0, noises.fire(4.4), 0.8],
      [4, noises.radioStatic(6.3), 0.25],
      [10.3, noises.engine(11, cruise), 0.7],
    ],
    voice: () => speakShots(heroIntroShots),
  },
  garage: story("garage", () => [
    [0, noises.room(13), 1],
    [0.3, noises.radioStatic(5), 0.2],
  ]),
  ride: story("ride", () => [[0, noises.engine(12, cruise), 0.8]]),
  warden: story("warden", () => [
    [0, noises.wind(12), 0.25],
    [0.4, noises.horde(11.6), 1],
  ]),
  departure: {
    seconds: lengthOf(departureFilm),
    tracks: departureTracks,
    effects: () => {
      const { walk, mount, ignition } = departureMoments;
      const ride = lengthOf(departureFilm) - ignition - 0.5;
      return [
        [0, noises.radioStatic(6), 0.15],
        ...noises.footsteps(walk, mount, 0.52),
        [ignition - 0.2, noises.starter(), 0.8],
        [ignition + 0.5, noises.engine(ride, (progress) => 14 + 30 * Math.min(1, 3 * progress)), 0.8],
      ];
    },
  },
  "coastal-memory": {
    seconds: coastalMemory.duration,
    tracks: coastalTracks,
    effects: () => [
      [0, noises.water(54.9), 1],
      ...noises.beacon(0.8, 28, 3.4),
      [42, noises.engine(12.9, (progress) => 18 + 8 * Math.min(1, 3 * progress)), 0.3],
    ],
    voice: () => {
      const { duration, beats } = coastalMemory;
      const { memory, decoded, boarding, delivered } = beats;
      return [
        [memory, clip("coast-memory", decoded - memory)],
        [decoded, clip("coast-decoded", boarding - decoded)],
        [boarding, clip("coast-boarding", delivered - boarding)],
        [delivered, clip("coast-delivered", duration - delivered)],
      ];
    },
  },
};

function write(path: string | undefined, sound: Sound, seconds: number): void {
  if (!path) return;
  writeMp3(cut(sound, seconds), path.replace("./", "public/"));
  console.log(path);
}

function record(name: keyof typeof scores): void {
  const { seconds, tracks, effects, voice } = films[name];
  const quieter = (sound: Sound) => level(sound).map((sample) => sample * stemConfig.underVoice);
  write(tracks.music, quieter(cut(playScore(scores[name]), seconds)), seconds);
  write(tracks.effects, quieter(cut(mix(...effects()), seconds)), seconds);
  if (voice) write(tracks.voice, mix(...voice()), seconds);
}

const names = Object.keys(films).filter((name): name is keyof typeof scores => name in scores);
const asked = process.argv.slice(2);
mkdirSync("public/audio", { recursive: true });
for (const name of names) if (asked.length === 0 || asked.includes(name)) record(name);
