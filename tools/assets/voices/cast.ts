import { seededRandom } from "../../../src/core/random";
import type { RadioSpeaker } from "../../../src/radio/catalogue";
import { colour, level, mix, readSound, type Sound, sampleRate, secondsOf, sequence, silence } from "./studio";

const breath = 0.1; // s of quiet before the next voice

const compress = "compand 0.004,0.12 6:-70,-70,-45,-36,-24,-16,0,-9 -2 -30 0.004";
const colours: Record<RadioSpeaker, string> = {
  ROVAN: `highpass 70 equalizer 140 1q 2.5 equalizer 420 1q -2 equalizer 2400 1.2q 3.5 ${compress} pad 0 0.12 reverb 14 60 25`,
  "RESCUE RADIO": `highpass 300 equalizer 2300 0.8q 5 ${compress} overdrive 4 8 gain -5 lowpass 4600`,
  WOBBIN: `highpass 240 pitch 250 ${compress} echo 0.8 0.7 7 0.4 tremolo 42 25`,
  GOD: `pitch -200 bass 4 equalizer 2600 1q 4 ${compress} pad 0 0.9 reverb 70 45 100 100 35 -3 reverse fade h 0.7 reverse`,
  OSKID:
    "pitch -250 highpass 90 equalizer 1800 1q 4 overdrive 16 30 gain -9 pad 0 0.35 reverb 40 50 60 reverse fade h 0.25 reverse",
};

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
function overRadio(speech: Sound): Sound {
  const end = 0.1 + secondsOf(speech);
  return mix([0, hiss(0.05), 0.3], [0, hiss(end), 0.018], [0.1, speech], [end, hiss(0.1), 0.26]);
}

function withChirps(speech: Sound): Sound {
  const murmur = Array.from({ length: Math.floor(secondsOf(speech) / 1.1) }, () => chirp(chirps.murmur));
  return mix([0, chirp(chirps.hello), 0.7], [0.3, speech], [0.35, sequence([silence(0), ...murmur], 0.2), 0.13]);
}

const surroundings: Partial<Record<RadioSpeaker, (speech: Sound) => Sound>> = {
  "RESCUE RADIO": overRadio,
  WOBBIN: withChirps,
};

/** Wobbin's question, the only line without words. */
export const askInChirps = (): Sound => level(chirp(chirps.question));

/** Passes a file's sound on, unless it would run into the next voice, which begins `room` seconds after it. */
export function fit(file: string, sound: Sound, room: number): Sound {
  const excess = secondsOf(sound) + breath - room;
  if (excess > 0) throw new Error(`${file} is ${excess.toFixed(2)} s too long for its place.`);
  return sound;
}

/** A take in its speaker's colour. */
export function perform(speaker: RadioSpeaker, take: string, room = Infinity): Sound {
  const file = `tools/assets/voices/takes/${take}.opus`;
  const speech = level(colour(readSound(file), colours[speaker]));
  const surround = surroundings[speaker];
  return fit(file, surround ? level(surround(speech)) : speech, room);
}
