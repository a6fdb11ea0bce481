/*
 * Keeps the film data as plain records: lists of shots, the sound tracks that go with them, and
 * the short story films. A story film is stored once as title, length, picture and captions, and
 * `storyFilmShot` and `filmStems` work out its file paths from its key. The longer lists reuse
 * shared shots, pictures and captions, so an edit to one of those can show in more than one film.
 */
import type { StoryFilmId } from "../core/services/page";
import type { FilmTracks } from "../sound/opening-soundtrack";
import type { FilmCaption, FilmShot } from "./film";

export const studioShots: readonly FilmShot[] = [
  {
    id: "studio",
    title: "Quinvale Studio",
    duration: 6.4,
    poster: "./studio/quinvale-warden-v3.png",
    video: "./studio/quinvale-warden-v3.mp4",
    portraitPoster: "./studio/quinvale-warden-v3-portrait.png",
    portraitVideo: "./studio/quinvale-warden-v3-portrait.mp4",
  },
];
export const studioTracks: FilmTracks = {
  music: "./audio/quinvale-music-v3.mp3",
  effects: "./audio/quinvale-effects-v3.mp3",
};

const workshopPicture = "./portraits/rovan-workshop-map-v3.png";
const ridePicture = "./cinematics/rovan-the-ride-messages-v5.png";

/**
 * Both the hero's intro and the departure film contain this shot. The departure copies it with its
 * own duration, so a changed path or title reaches both.
 */
const rideShot: FilmShot = {
  id: "ride",
  title: "The ride to Riverside",
  duration: 5,
  poster: ridePicture,
  video: "./cinematics/rovan-ride-likeness-v2.mp4",
};
const roadStill: FilmShot = {
  id: "road-still",
  title: "Rovan on the road: Get to Simcoe for Safety. Rovan was here.",
  duration: 6,
  poster: ridePicture,
};

/**
 * Caption times count from the start of their own shot: the call comes after a four-second title,
 * yet its first line stands at 0.
 */
export const heroIntroShots: readonly FilmShot[] = [
  { id: "original", title: "Rovan: Emberwake", duration: 4, poster: "./portraits/rovan-emberwake.png" },
  {
    id: "call",
    title: "The call",
    duration: 6.3,
    poster: workshopPicture,
    video: "./cinematics/garage-film-v1.mp4",
    portraitPoster: "./cinematics/garage-film-v1-portrait.png",
    portraitVideo: "./cinematics/garage-film-v1-portrait.mp4",
    captions: [
      { at: 0, speaker: "RESCUE RADIO", line: "Riverside... Is anybody there?" },
      { at: 3.3, speaker: "ROVAN", line: "Hold on. I'm coming." },
    ],
  },
  rideShot,
  roadStill,
];
export const heroTracks: FilmTracks = {
  music: "./audio/rovan-music-v3.mp3",
  effects: "./audio/rovan-effects-v2.mp3",
  voice: "./audio/rovan-voice-v2.mp3",
};

interface StoryFilm {
  title: string;
  duration: number; // s
  picture: string;
  captions: readonly FilmCaption[];
}

/**
 * The keys are also parts of file names, so renaming one changes which video and audio files are
 * asked for.
 */
export const storyFilms: Readonly<Record<StoryFilmId, StoryFilm>> = {
  garage: {
    title: "Before the ride",
    duration: 13,
    picture: workshopPicture,
    captions: [
      { at: 0.8, speaker: "RESCUE RADIO", line: "Riverside calling. The gates won't hold much longer." },
      { at: 5.4, speaker: "ROVAN", line: "This is Rovan. Keep that channel open. Nobody gets left behind." },
    ],
  },
  ride: {
    title: "The road to Riverside",
    duration: 12,
    picture: ridePicture,
    captions: [
      {
        at: 0.7,
        speaker: "ROVAN / CB RADIO",
        line: "Riverside, this is Rovan. I'm on the road. Keep your people inside.",
      },
      { at: 6.9, speaker: "RESCUE RADIO", line: "We see your light. Please hurry." },
    ],
  },
  warden: {
    title: "The Warden",
    duration: 12,
    picture: "./portraits/warden-stack-hands-v3.png",
    captions: [
      {
        at: 0.8,
        speaker: "RESCUE RADIO",
        line: "Rovan, that one isn't following the horde. He's commanding it.",
      },
      { at: 5.8, speaker: "ROVAN", line: "Then I break his formation. There's still someone in there." },
    ],
  },
};

/** The ride was filmed only lying down. */
export function storyFilmShot(key: StoryFilmId): FilmShot {
  const { title, duration, picture, captions } = storyFilms[key];
  const shot = { id: `story-${key}`, title, duration, captions, poster: picture };
  // Returning here keeps the portrait paths out of the shot. `garage`, by contrast, goes on to
  // `./cinematics/garage-film-v1.mp4` and its two portrait files.
  if (key === "ride") return { ...shot, video: "./cinematics/ride-film-v3.mp4" };
  const film = `./cinematics/${key}-film-v1`;
  return {
    ...shot,
    video: `${film}.mp4`,
    portraitPoster: `${film}-portrait.png`,
    portraitVideo: `${film}-portrait.mp4`,
  };
}

/**
 * Each path is built from the key, so `warden` gives `./audio/warden-music-v1.mp3`; the voice
 * carries a version number of its own.
 */
export function filmStems(key: StoryFilmId): FilmTracks {
  return {
    music: `./audio/${key}-music-v1.mp3`,
    effects: `./audio/${key}-effects-v1.mp3`,
    voice: `./audio/${key}-voice-v2.mp3`,
  };
}

/**
 * The garage captions fit because the last one starts at 5.4 s, inside this ten-second shot. The
 * ride then lasts 121 / 24, about 5.04 s, and the whole film about 19.04 s.
 */
export const departureFilm: readonly FilmShot[] = [
  {
    id: "departure",
    title: "Rovan's departure",
    duration: 10,
    poster: "./cinematics/rovan-departure-keyframe-v2.png",
    video: "./cinematics/departure-v2.mp4",
    portraitPoster: "./cinematics/departure-v2-portrait.png",
    portraitVideo: "./cinematics/departure-v2-portrait.mp4",
    captions: storyFilms.garage.captions,
  },
  { ...rideShot, duration: 121 / 24 },
  { ...roadStill, duration: 4 },
];
export const departureTracks: FilmTracks = {
  music: "./audio/departure-music-v2.mp3",
  effects: "./audio/departure-effects-v2.mp3",
  voice: filmStems("garage").voice,
};
