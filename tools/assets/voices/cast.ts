import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { seededRandom } from "../../../src/core/random";
import type { RadioSpeaker } from "../../../src/radio/catalogue";
import {
  colour,
  level,
  mix,
  readWave,
  run,
  type Sound,
  sampleRate,
  secondsOf,
  sequence,
  silence,
  trimSilence,
} from "./studio";

/** What is said, by which of the synthesiser's voices; a stretch below 1 hurries it. */
export interface Take {
  words: string;
  voice: string;
  stretch: number;
}

interface Delivery {
  tune?: { pitch: number; range: number }; // Hz; Rovan's voice takes none
  stretch: number;
  pause: number; // seconds between sentences
}

const deliveries = {
  rovan: { stretch: 0.92, pause: 0.24 },
  radio: { tune: { pitch: 178, range: 24 }, stretch: 1.06, pause: 0.2 },
  wobbin: { tune: { pitch: 210, range: 30 }, stretch: 1.3, pause: 0.3 },
  god: { tune: { pitch: 92, range: 12 }, stretch: 1.35, pause: 0.4 }, // at 1.3 or 1.4 this voice clicks
} satisfies Record<string, Delivery>;

const lexicon = "tools/assets/voices/names.lex"; // how the story's names are said
const exclamation = "pitch 140 gain 2 equalizer 2400 1q 2";

const compress = "compand 0.004,0.12 6:-70,-70,-45,-36,-24,-16,0,-9 -2 -30 0.004";
const colours = {
  rovan: `highpass 70 equalizer 140 1q 2.5 equalizer 420 1q -2 equalizer 2400 1.2q 3.5 ${compress} pad 0 0.12 reverb 14 60 25`,
  radio: `highpass 330 highpass 330 equalizer 2200 0.8q 8 ${compress} overdrive 5 10 gain -6 highpass 250 lowpass 3900 lowpass 3900`,
  wobbin: `highpass 240 pitch 250 ${compress} echo 0.8 0.7 7 0.4 tremolo 42 25`,
  god: `pitch -200 bass 4 equalizer 2600 1q 4 ${compress} pad 0 0.9 reverb 70 45 100 100 35 -3 reverse fade h 0.7 reverse`,
  oskid:
    "pitch -250 highpass 90 equalizer 1800 1q 4 overdrive 16 30 gain -9 pad 0 0.35 reverb 40 50 60 reverse fade h 0.25 reverse",
} as const;

/** From Hz, to Hz, seconds. */
type Sweep = readonly [number, number, number];

const chirps = {
  question: [
    [900, 1500, 0.09],
    [1700, 1250, 0.07],
    [1100, 1900, 0.12],
    [1500, 1400, 0.06],
    [1300, 800, 0.14],
    [950, 1050, 0.07],
    [1200, 1300, 0.07],
    [850, 2300, 0.34],
  ],
  hello: [
    [1000, 1600, 0.08],
    [1500, 2100, 0.11],
  ],
  murmur: [
    [1300, 1700, 0.11],
    [1900, 1400, 0.16],
    [1100, 1250, 0.08],
    [1500, 2000, 0.2],
    [1400, 1000, 0.13],
  ],
} satisfies Record<string, Sweep[]>;

function synthesise(program: string, args: (file: string) => string[]): Sound {
  const folder = mkdtempSync(join(tmpdir(), "voice-"));
  try {
    const file = join(folder, "take.wav");
    run(program, args(file));
    return trimSilence(readWave(file));
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Sentence by sentence, so that a punch line gets its pause and an exclamation its lift. */
function recite(take: Take, { tune, stretch, pause }: Delivery): Sound {
  const features = [`duration_stretch=${stretch * take.stretch}`];
  if (tune) features.push(`int_f0_target_mean=${tune.pitch}`, `int_f0_target_stddev=${tune.range}`);
  const options = ["-voice", take.voice, "-add_lex", lexicon, ...features.flatMap((feature) => ["--setf", feature])];
  const sentences = take.words.split(/(?<=[.!?])\s+/).map((sentence) => {
    const spoken = synthesise("flite", (file) => [...options, "-t", sentence, "-o", file]);
    return sentence.endsWith("!") ? colour(spoken, exclamation) : spoken;
  });
  return sequence(sentences, pause * take.stretch);
}

function hiss(seconds: number): Sound {
  const chance = seededRandom(7);
  return colour(
    silence(seconds).map(() => chance() - 0.5),
    "highpass 700 lowpass 3400 fade t 0.004 reverse fade t 0.03 reverse",
  );
}

function sweep([from, to, seconds]: Sweep): Sound {
  let phase = 0;
  return silence(seconds).map((_, i, { length }) => {
    const progress = i / length;
    phase += (2 * Math.PI * from * (to / from) ** progress) / sampleRate;
    return 0.2 * Math.sin(Math.PI * progress) ** 0.6 * Math.sin(phase + 0.5 * Math.sin(2 * phase));
  });
}

const chirp = (sweeps: Sweep[]) => sequence(sweeps.map(sweep), 0.045);

/** The channel opens with a click of squelch, hisses under the words and closes with a longer one. */
function overRadio(take: Take): Sound {
  const speech = level(colour(recite(take, deliveries.radio), colours.radio));
  const end = 0.1 + secondsOf(speech);
  return mix([0, hiss(0.05), 0.4], [0, hiss(end), 0.025], [0.1, speech], [end, hiss(0.1), 0.35]);
}

function asWobbin(take: Take): Sound {
  if (!take.words) return chirp(chirps.question);
  const speech = level(colour(recite(take, deliveries.wobbin), colours.wobbin));
  const murmur = Array.from({ length: Math.floor(secondsOf(speech) / 1.1) }, () => chirp(chirps.murmur));
  return mix([0, chirp(chirps.hello), 0.7], [0.3, speech], [0.35, sequence([silence(0), ...murmur], 0.2), 0.13]);
}

function shout({ words, voice }: Take): Sound {
  const spoken = synthesise("espeak-ng", (file) => [
    "-v",
    voice,
    "-s",
    "125",
    "-p",
    "72",
    "-g",
    "4",
    "-w",
    file,
    words,
  ]);
  return colour(spoken, colours.oskid);
}

const cast: Record<RadioSpeaker, (take: Take) => Sound> = {
  ROVAN: (take) => colour(recite(take, deliveries.rovan), colours.rovan),
  "RESCUE RADIO": overRadio,
  WOBBIN: asWobbin,
  GOD: (take) => colour(recite(take, deliveries.god), colours.god),
  OSKID: shout,
};

export function perform(speaker: RadioSpeaker, take: Take): Sound {
  return level(cast[speaker](take));
}
