/*
 * Makes sound effects from computed samples alone. Seeded noise or calculated waves are shaped by
 * `colour`, which takes a chain of effect words, and layered by `mix`, which takes a start second,
 * a sound and a gain. The results are either one finished sound or a list of cues whose seconds
 * the caller lays on its own timeline. Seeds are fixed, so a repeated call starts from the same
 * noise, and another order of draws changes what is heard.
 */
import { seededRandom } from "../../../src/core/random";
import { colour, mix, type Sound, sampleRate, silence } from "../voices/studio";

/** From its own second to its end, at a gain. */
export type Cue = readonly [at: number, sound: Sound, gain: number];

function hiss(seconds: number, seed: number): Sound {
  const draw = seededRandom(seed);
  return silence(seconds).map(() => draw() - 0.5);
}

/**
 * For 10 seconds this gives `fade t 0.4 10 0.4`: a linear rise over 0.4 s and a fall that ends at
 * second 10. The stop also cuts off what runs past it, such as a tail of reverb.
 */
const faded = (seconds: number, fade = 0.4) => `fade t ${fade} ${seconds} ${fade}`;

export function wind(seconds: number): Sound {
  return colour(
    hiss(seconds, 11),
    `highpass 120 lowpass 520 lowpass 700 tremolo 0.23 70 gain 8 ${faded(seconds, 0.8)}`,
  );
}

/** Sparse cracks over a low roar. */
export function fire(seconds: number): Sound {
  const draw = seededRandom(12);
  // About 1.2 samples in a thousand become a crack; a second draw, made just for those, gives its
  // height and sign.
  const cracks = silence(seconds).map(() => (draw() < 0.0012 ? 2 * draw() - 1 : 0));
  const roar = colour(hiss(seconds, 13), "lowpass 260 gain 6");
  return colour(mix([0, colour(cracks, "bandpass 2300 2q gain 14"), 1], [0, roar, 0.6]), faded(seconds));
}

export function radioStatic(seconds: number): Sound {
  return colour(hiss(seconds, 14), `highpass 900 lowpass 3200 tremolo 7 45 gain -6 ${faded(seconds)}`);
}

/** The workshop: mains hum, and something that drips. */
export function room(seconds: number): Sound {
  const hum = silence(seconds).map((_, index) => 0.06 * Math.sin((2 * Math.PI * 100 * index) / sampleRate));
  // A drop needs 0.4 s before the end: at 6 seconds the one at 5.2 stays (5.2 < 5.6), at 5.5
  // seconds it goes.
  const drops = [1.4, 4.1, 5.2, 8.6, 11.3].filter((at) => at < seconds - 0.4);
  const drop = colour(hiss(0.05, 15), "bandpass 1900 6q gain 10 pad 0 0.4 reverb 60");
  return colour(mix([0, hum], ...drops.map((at) => [at, drop, 0.5] as const)), faded(seconds));
}

/** A twin's uneven beat; `revs` gives its strokes a second at a time between 0 and 1. */
export function engine(seconds: number, revs: (progress: number) => number): Sound {
  let phase = 0;
  const beat = silence(seconds).map((_, index, { length }) => {
    // The phase is summed sample by sample because `revs` changes; multiplying the current rate by
    // the time would make the beat jump.
    phase += revs(index / length) / sampleRate;
    const stroke = phase % 1;
    const second = (phase + 0.42) % 1; // not quite half a turn later
    return Math.exp(-9 * stroke) - 0.3 + 0.8 * Math.exp(-9 * second);
  });
  const exhaust = colour(beat, "highpass 40 lowpass 900 overdrive 9 20 lowpass 1500 gain -4");
  const road = colour(hiss(seconds, 16), "highpass 200 lowpass 1100 gain 2");
  return colour(mix([0, exhaust], [0, road, 0.25]), faded(seconds, 0.25));
}

export function starter(): Sound {
  return colour(hiss(0.7, 17), "bandpass 420 2q tremolo 11 95 gain 8 fade t 0.02 0.7 0.1");
}

/** Many throats, no words. */
export function horde(seconds: number): Sound {
  const draw = seededRandom(18);
  const throats = Array.from({ length: 9 }, (_, voice): Cue => {
    const length = 2 + 2.5 * draw();
    let phase = 0;
    const pitch = 62 + 40 * draw();
    const moan = silence(length).map((_sample, index, { length: all }) => {
      const progress = index / all;
      phase += (pitch * (1 + 0.12 * Math.sin(5 * progress + voice))) / sampleRate;
      // A sawtooth under a sine arch, which starts at zero and sinks back towards it, so a moan
      // has no click at its edges. Progress stays below 1, so the sine is never negative and the
      // power of 1.5 is defined.
      return (2 * (phase % 1) - 1) * Math.sin(Math.PI * progress) ** 1.5;
    });
    // Starts so that the moan ends in time: 3 s of moan in 10 s begin between 0 and 7. If it is
    // longer than the whole, it begins at 0 and the last fade cuts it.
    return [draw() * Math.max(0, seconds - length), colour(moan, `bandpass ${380 + 60 * voice} 1q lowpass 1300`), 0.8];
  });
  const shuffle = colour(hiss(seconds, 19), "highpass 300 lowpass 1700 tremolo 1.6 85");
  return colour(mix([0, shuffle, 0.25], ...throats), `reverb 45 ${faded(seconds)}`);
}

export function footsteps(from: number, to: number, gap: number): Cue[] {
  const steps: Cue[] = [];
  // The gap must be above zero or the loop never ends. From 1 to 3 by 0.5 gives steps at 1, 1.5, 2
  // and 2.5, without one at 3.
  for (let at = from; at < to; at += gap) {
    steps.push([
      at,
      colour(hiss(0.12, 20 + steps.length), "lowpass 700 highpass 70 gain 10 fade t 0.004 0.12 0.1"),
      0.5,
    ]);
  }
  return steps;
}

export function water(seconds: number): Sound {
  const far = colour(hiss(seconds, 41), "lowpass 600 highpass 110 tremolo 0.31 75 gain 4");
  const near = colour(hiss(seconds, 42), "highpass 900 lowpass 3600 tremolo 0.47 92 gain -8");
  return colour(mix([0, far], [0, near]), faded(seconds, 1));
}

/** A soft double note, every so often. */
export function beacon(from: number, to: number, gap: number): Cue[] {
  const note = (hertz: number) =>
    silence(0.5).map(
      (_, index) => Math.sin((2 * Math.PI * hertz * index) / sampleRate) * Math.exp((-9 * index) / sampleRate),
    );
  const call = colour(mix([0, note(880)], [0.16, note(1320), 0.7]), "gain -12 pad 0 0.8 reverb 55");
  // Only whole gaps count: from 2 to 10 by 3 gives calls at 2 and 5, but none at 8. An end before
  // the start gives an empty list.
  return Array.from({ length: Math.floor((to - from) / gap) }, (_, index) => [from + index * gap, call, 0.5]);
}

/** What the Warden's eyes do to the silence. */
export function flare(): Sound {
  const swell = silence(1.6).map((_, index, { length }) => {
    const progress = index / length;
    const time = index / sampleRate;
    // Climbs as a cube to 1 at 35% of the length (0.56 s), where the decay takes over at 1 too, so
    // there is no step; about 0.04 is left at the end.
    const rise = progress < 0.35 ? (progress / 0.35) ** 3 : Math.exp(-5 * (progress - 0.35));
    return rise * (Math.sin(2 * Math.PI * 73.4 * time) + 0.5 * Math.sin(2 * Math.PI * 587 * time));
  });
  return colour(
    mix([0, swell, 0.5], [0.3, colour(hiss(1, 21), "highpass 2500 fade t 0.25 1 0.7"), 0.2]),
    "pad 0 0.6 reverb 60",
  );
}
