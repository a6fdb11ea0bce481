import { seededRandom } from "../../../src/core/random";
import { type Sound, sampleRate, silence } from "../voices/studio";
import { type Bar, bars, dynamics, hertzOf, meter } from "./bars";
import type { Drum, Instrument } from "./instruments";

/** Plays all the bars once. What rings on past the last is heard over the first. */
export type Player = () => Sound;

/** A pattern has a sign for each step: "X" is hard, "x" firm, "o" soft, "=" holds and "." rests. */
export interface Groove {
  patterns: Record<string, string>;
  form: string; // the pattern of each bar, by its letter; a letter without one rests
}

interface Stroke {
  step: number;
  seconds: number;
  force: number;
}

type Strike = (step: number, force: number, sound: Sound) => void;

const forces: Record<string, number> = { X: 1, x: 0.72, o: 0.38 };
const feel = { swing: 0.007, unevenness: 0.14 } as const; // s that every second step is late; share of the force
const chance = seededRandom(16);

export const loopSeconds = bars.length * meter.stepsPerBar * meter.stepSeconds;

function player(playBar: (bar: Bar, index: number, strike: Strike) => void): Player {
  return () => {
    const loop = silence(loopSeconds);
    bars.forEach((bar, index) => {
      playBar(bar, index, (step, force, sound) => {
        const second = (index * meter.stepsPerBar + step) * meter.stepSeconds + (step % 2) * feel.swing;
        const start = Math.round(second * sampleRate);
        const gain = force * (1 - feel.unevenness * chance());
        for (let at = 0; at < sound.length; at++) loop[(start + at) % loop.length] += sound[at] * gain;
      });
    });
    return loop;
  };
}

function strokesOf({ patterns, form }: Groove, index: number): Stroke[] {
  const pattern = patterns[form.replaceAll(" ", "")[index]] ?? "";
  return [...pattern.matchAll(/[Xxo]=*/g)].map(({ 0: signs, index: step }) => ({
    step,
    seconds: signs.length * meter.stepSeconds,
    force: forces[signs[0]],
  }));
}

export function drummer(drum: Drum, groove: Groove): Player {
  return player((_, index, strike) => {
    for (const { step, force } of strokesOf(groove, index)) strike(step, force, drum(force));
  });
}

/** Plays each bar's root, times the ratio that its step is given. */
export function rootPlayer(instrument: Instrument, groove: Groove, ratios: (step: number) => number): Player {
  return player(({ root }, index, strike) => {
    for (const { step, seconds, force } of strokesOf(groove, index))
      strike(step, force, instrument(hertzOf(root) * ratios(step), seconds, force * dynamics[index]));
  });
}

export function chordPlayer(instrument: Instrument): Player {
  const seconds = meter.stepsPerBar * meter.stepSeconds;
  return player(({ chord }, index, strike) => {
    const force = dynamics[index];
    for (const note of chord.split(" ")) strike(0, force, instrument(hertzOf(note), seconds, force ** 2));
  });
}

/** Runs through each chord an octave up; `order` names the chord's note for each step. */
export function arpeggist(instrument: Instrument, groove: Groove, order: string): Player {
  return player(({ chord }, index, strike) => {
    const notes = chord.split(" ");
    for (const { step, seconds, force } of strokesOf(groove, index))
      strike(step, force, instrument(2 * hertzOf(notes[Number(order[step])]), seconds, force * dynamics[index]));
  });
}

/** Plays a written line, at `ratio` times its pitch, from one bar on. */
export function soloist(instrument: Instrument, line: "tune" | "answer", ratio = 1, firstBar = 0): Player {
  return player((bar, index, strike) => {
    if (index < firstBar) return;
    let step = 0;
    for (const [note, steps] of bar[line].split(" ").map((written) => written.split(":"))) {
      const seconds = Number(steps) * meter.stepSeconds;
      const force = dynamics[index] * Math.min(1, 0.7 + 0.4 * seconds); // long notes are leant on
      if (note !== "-") strike(step, force, instrument(hertzOf(note) * ratio, seconds, force));
      step += Number(steps);
    }
    if (step !== meter.stepsPerBar) throw new Error(`The ${line} of bar ${index + 1} has ${step} steps.`);
  });
}
