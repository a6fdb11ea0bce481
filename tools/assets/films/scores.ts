/*
 * Keeps short pieces of music as text and renders them to sound. Bars are read in order and split
 * into root, chord and tune; every written note becomes an instrument's sound with a start in
 * seconds from the beginning of the piece. All of them land in one flat list, which is mixed,
 * turned down and given reverb. Starts come from the bar's index times its length, so a new bar
 * length stretches the whole piece.
 */
import { hertzOf } from "../music/bars";
import { bass, horn, type Instrument, keys, lead, pad, pluck } from "../music/instruments";
import { colour, mix, type Sound, silence } from "../voices/studio";

/** A film's few bars, each "root / chord / tune", whose notes share the bar evenly; "-" rests and "=" holds. */
interface Score {
  /**
   * Sets the length of the piece with the number of bars: four bars of 1.55 s last 6.2 s, plus the
   * ring of the reverb.
   */
  barSeconds: number;
  tune: Instrument;
  /**
   * Split literally at " / " and at single spaces, so a doubled space would make an empty sign
   * that is neither rest nor note.
   */
  bars: readonly string[];
  pulse?: true; // the bass plays on each quarter instead of once
}

/**
 * `satisfies` checks each entry as a score, yet keeps the names as known keys for the type
 * checker.
 */
export const scores = {
  // Two bars of cold, then his eyes
  quinvale: {
    barSeconds: 1.55,
    tune: horn,
    bars: [
      "D2 / D3 A3 / - - D4 =",
      "D2 / D3 Bb3 F4 / F4 = E4 =",
      "Eb2 / G3 Bb3 Eb4 / G4 = = =",
      "D2 / D3 A3 D4 / D4 = = -",
    ],
  },
  rovan: {
    barSeconds: 2.6,
    tune: lead,
    pulse: true,
    bars: [
      "D2 / F3 A3 D4 / D4 = A4 =",
      "Bb1 / F3 Bb3 D4 / G4 = F4 =",
      "G1 / G3 Bb3 D4 / - - D4 E4",
      "A1 / E3 A3 C#4 / E4 = = -",
      "D2 / F3 A3 D4 / D4 = A4 =",
      "F2 / F3 A3 C4 / C5 = A4 =",
      "Bb1 / F3 Bb3 D4 / F4 = D5 =",
      "D2 / F#3 A3 D4 / D5 = = =",
    ],
  },
  garage: {
    barSeconds: 3.2,
    tune: keys,
    bars: [
      "D2 / F3 A3 E4 / - A4 G4 F4",
      "Bb1 / F3 Bb3 D4 / D4 = - F4",
      "G1 / G3 Bb3 D4 / - Bb4 A4 G4",
      "A1 / G3 A3 D4 / E4 = = -",
    ],
  },
  ride: {
    barSeconds: 2,
    tune: lead,
    pulse: true,
    bars: [
      "D2 / F3 A3 D4 / D4 = F4 A4",
      "C2 / G3 C4 E4 / G4 = E4 =",
      "Bb1 / F3 Bb3 D4 / F4 = D4 Bb4",
      "F2 / F3 A3 C4 / A4 = = -",
      "G1 / G3 Bb3 D4 / Bb4 = D5 =",
      "A1 / G3 A3 C#4 / C#5 = E5 =",
    ],
  },
  warden: {
    barSeconds: 2.9,
    tune: horn,
    bars: [
      "D2 / D3 A3 / D4 = Eb4 =",
      "D2 / D3 Bb3 / D4 = = -",
      "Bb1 / F3 Bb3 D4 / F4 = G4 =",
      "D2 / F3 A3 D4 / A4 = = -",
    ],
  },
  departure: {
    barSeconds: 2.4,
    tune: keys,
    bars: [
      "D2 / F3 A3 E4 / - A4 G4 F4",
      "Bb1 / F3 Bb3 D4 / D4 = = -",
      "G1 / G3 Bb3 D4 / Bb4 = A4 G4",
      "A1 / G3 A3 C#4 / E4 = = -",
      "D2 / F3 A3 D4 / D4 = A4 =",
      "F2 / F3 A3 C4 / C5 = A4 =",
      "Bb1 / F3 Bb3 D4 / F4 = D5 =",
      "D2 / F#3 A3 D4 / D5 = = =",
    ],
  },
  "coastal-memory": {
    barSeconds: 3.4,
    tune: keys,
    bars: [
      "F2 / F3 A3 C4 / - C5 A4 F4",
      "D2 / F3 A3 D4 / G4 = F4 -",
      "Bb1 / F3 Bb3 D4 / - D5 Bb4 F4",
      "C2 / G3 C4 E4 / G4 = = -",
      "F2 / F3 A3 C4 / A4 = C5 =",
      "A1 / G3 A3 C#4 / E5 = C#5 =",
      "D2 / F3 A3 D4 / D5 = A4 =",
      "Bb1 / F3 Bb3 D4 / Bb4 = = -",
      "F2 / F3 A3 C4 / - C5 A4 F4",
      "C2 / E3 G3 C4 / G4 = E4 =",
      "Bb1 / F3 Bb3 D4 / D5 = F5 =",
      "C2 / G3 Bb3 E4 / G5 = E5 =",
      "F2 / F3 A3 C4 / F5 = C5 A4",
      "Bb1 / F3 Bb3 D4 / D5 = Bb4 =",
      "C2 / G3 C4 E4 / C5 = = -",
      "F2 / F3 A3 C4 / F4 = = =",
    ],
  },
} satisfies Record<string, Score>;

type Note = [at: number, sound: Sound, gain: number];

function tuneNotes(written: string, start: number, seconds: number, tune: Instrument): Note[] {
  const signs = written.split(" ");
  const beat = seconds / signs.length;
  return signs.flatMap((sign, index) => {
    // Neither sign makes a sound. Each bar is read alone, so a "=" that opens a bar cannot prolong
    // the note before the bar line.
    if (sign === "-" || sign === "=") return [];
    // A note lasts until the next sign that is not "=", or to the end of the bar. In "F4 = E4 ="
    // over 1.55 s a beat is 0.3875 s, so F4 gets 0.775 s and E4 starts there. It sounds for 95% of
    // that, which leaves a small gap.
    const next = signs.findIndex((later, at) => at > index && later !== "=");
    const length = ((next < 0 ? signs.length : next) - index) * beat;
    return [[start + index * beat, tune(hertzOf(sign), length * 0.95, 0.6), 0.5] satisfies Note];
  });
}

function barNotes({ barSeconds, tune, pulse }: Score, bar: string, index: number): Note[] {
  const [root, chord, melody] = bar.split(" / ");
  const start = index * barSeconds;
  const beat = barSeconds / 4;
  // With a pulse the root is struck four times, the last an octave up because its frequency is
  // doubled. In a bar of 2 s each stroke sounds 0.4 s of its 0.5 s. Otherwise one pluck covers 90%
  // of the bar.
  const low: Note[] = pulse
    ? [0, 1, 2, 3].map((step) => [
        start + step * beat,
        bass(hertzOf(root) * (step === 3 ? 2 : 1), beat * 0.8, 0.7),
        0.5,
      ])
    : [[start, pluck(hertzOf(root), barSeconds * 0.9, 0.5), 0.5]];
  const chords = chord.split(" ").map((note): Note => [start, pad(hertzOf(note), barSeconds, 0.35), 0.3]);
  return [...low, ...chords, ...tuneNotes(melody, start, barSeconds, tune)];
}

export function playScore(score: Score): Sound {
  const notes = score.bars.flatMap((bar, index) => barNotes(score, bar, index));
  // The sum of many overlapping notes is brought down to a tenth before the effects, so that the
  // reverb has room to add to it. The short silence keeps one layer in the mix even if a score has
  // no bars.
  return colour(
    mix([0, silence(0.1)], ...notes).map((sample) => 0.1 * sample),
    "highpass 45 reverb 60 50 100 0 20 -2",
  );
}
