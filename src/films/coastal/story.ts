import type { FilmTracks } from "../../sound/opening-soundtrack";
import type { FilmShot } from "../film";

/** How Wobbin's memory, found in a shore beacon, reaches the boat's crew. */
export const coastalMemory = {
  title: "Wobbin's way home",
  duration: 54.91, // s
  beats: { memory: 1.2, decoded: 13.85, boarding: 28.885, delivered: 41.135 }, // s
  captions: [
    {
      at: 1.2,
      speaker: "RESCUE RADIO",
      line: "Rovan, Wobbin recognizes that shore beacon. His maker left a memory there. Restore the signal, then keep it clear while I decode it.",
    },
    { at: 10.2, speaker: "ROVAN", line: "Hang on, little guy. Let's hear what he left you." },
    {
      at: 13.85,
      speaker: "RESCUE RADIO",
      line: "I've got it. Wobbin was his dog's name. He built this little robot so his friend could keep helping people. Get that memory to the shore crew, Rovan.",
    },
    {
      at: 23.475,
      speaker: "ROVAN",
      line: "Your maker gave you a good heart, Wobbin. Come on, let's get these people home.",
    },
    {
      at: 28.885,
      speaker: "RESCUE RADIO",
      line: "Rovan, the crew is boarding. Cover the landing. Keep moving inside that ring, and fight. Wobbin found a way home for them.",
    },
    { at: 36.885, speaker: "ROVAN", line: "Everybody aboard! Little buddy, your maker would be proud." },
    {
      at: 41.135,
      speaker: "RESCUE RADIO",
      line: "Memory delivered. The shore crew has Wobbin's route and the evacuation is open. His maker's work is still saving lives.",
    },
    { at: 49.66, speaker: "ROVAN", line: "Stack hands, little buddy. We did good." },
  ],
} as const;

const stillPath = (name: string) => `./cinematics/${name}.webp`;

export const coastalStills = [
  "coastal-memory-likeness-v2",
  "coastal-boarding-likeness-v2",
  "coastal-home-likeness-v2",
].map(stillPath);

export const coastalMemoryShot: FilmShot = {
  id: "coastal-memory",
  title: coastalMemory.title,
  duration: coastalMemory.duration,
  captions: coastalMemory.captions,
  poster: coastalStills[0],
};

export const coastalTracks: FilmTracks = {
  music: "./audio/coastal-memory-music-v1.mp3",
  effects: "./audio/coastal-memory-effects-v1.mp3",
  voice: "./audio/coastal-memory-voice-v1.mp3",
};
