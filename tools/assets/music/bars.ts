/** A bar has sixteen steps. A line lists `note:steps`, with "-" for a rest. */
export interface Bar {
  root: string;
  chord: string; // close to its neighbours, so that the voices move by step
  tune: string;
  answer: string; // a second voice, which moves where the tune holds or rests
}

export const meter = { stepsPerBar: 16, stepSeconds: 0.125 } as const; // 120 beats a minute

function bar(root: string, chord: string, tune: string, answer = "-:16"): Bar {
  return { root, chord, tune, answer };
}

/** In D minor. The motif is a leap up and a walk back down: out into the street, and home again. */
export const bars: readonly Bar[] = [
  // The motif, then the same with a wider leap
  bar("D2", "F3 A3 D4 E4", "D4:6 A4:6 G4:2 F4:2"),
  bar("D2", "F3 A3 C4 F4", "E4:3 F4:3 D4:6 -:4", "-:10 A5:2 F5:2 E5:2"),
  bar("Bb1", "F3 Bb3 D4 F4", "D4:6 Bb4:6 A4:2 G4:2", "D5:8 -:8"),
  bar("C2", "G3 C4 D4 G4", "F4:3 G4:3 E4:6 -:4", "-:10 G5:2 E5:2 C5:2"),
  // It climbs on, and ends as a question
  bar("D2", "F3 A3 D4 F4", "D4:6 A4:6 C5:2 D5:2", "F5:8 -:8"),
  bar("F2", "F3 A3 C4 G4", "C5:3 A4:3 F4:6 G4:2 A4:2"),
  bar("G1", "G3 Bb3 D4 F4", "Bb4:6 A4:6 G4:2 F4:2", "D5:16"),
  bar("A1", "E3 A3 C#4 E4", "E4:12 -:4", "C#5:6 -:2 A4:2 C#5:2 E5:2 G5:2"),
  // In the major, over a bass that walks down
  bar("Bb1", "F3 Bb3 D4 F4", "F4:6 D5:6 C5:2 Bb4:2", "F5:16"),
  bar("A1", "F3 A3 C4 F4", "A4:3 Bb4:3 C5:6 -:4", "-:10 A5:2 G5:2 F5:2"),
  bar("G1", "G3 Bb3 D4 F4", "G4:6 D5:6 E5:2 F5:2", "Bb5:12 A5:4"),
  bar("F2", "F3 A3 D4 F4", "E5:3 F5:3 D5:6 A4:4", "A5:8 -:8"),
  // The peak, on a chord from outside the key, and the way back
  bar("Eb2", "G3 Bb3 Eb4 G4", "G5:6 F5:6 Eb5:2 D5:2", "Bb5:16"),
  bar("G1", "G3 Bb3 D4 G4", "Bb4:3 C5:3 D5:6 G4:4", "-:8 Bb5:2 A5:2 G5:4"),
  bar("A1", "G3 A3 D4 E4", "E5:6 D5:6 A4:4", "A5:16"),
  bar("A1", "G3 A3 C#4 E4", "C#5:8 -:8", "-:8 G5:2 F5:2 E5:2 C#5:2"),
];

/** How hard each bar is played: the piece gathers strength towards its peak, and lets go for the return. */
export const dynamics = [0.74, 0.72, 0.76, 0.76, 0.8, 0.82, 0.84, 0.8, 0.88, 0.88, 0.92, 0.95, 1, 0.95, 0.9, 0.82];

const naturals = "C D EF G A B";

export function hertzOf(note: string): number {
  const [, letter, accidental, octave] = /^([A-G])([#b]?)(\d)$/.exec(note) ?? [];
  if (!letter) throw new Error(`"${note}" is no note.`);
  const shift = accidental === "#" ? 1 : accidental === "b" ? -1 : 0;
  return 440 * 2 ** (Number(octave) - 4 + (naturals.indexOf(letter) + shift - naturals.indexOf("A")) / 12);
}
