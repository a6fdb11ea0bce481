// Two invented faces: what a picture of them and a close mesh show finer than the plain head. Lengths are metres on the
// modelled head; `aside` counts from its middle.
import { clampNumber } from "../../../src/core/geometry";
import { bell, piecewise } from "../../../src/models/people/heads/head-surface";
import { eyePlace, mouthHeight, type PersonIdentity } from "../../../src/models/people/heads/sculpted-head";
import { ramp } from "../textures/fields";

/** What sets the two men apart. */
export interface FaceLook {
  seed: number;
  skin: number;
  flush: number; // where blood shows through
  lips: number;
  fullLips: number; // height of the lips against the hero's
  iris: number;
  irisEdge: number;
  hair: readonly number[]; // from dark to light
  brow: number; // thickness against the hero's
  age: number; // how deep the folds are
  gaunt: number; // how far the cheeks fall in, m
  scowl: number; // how far the brows come down inside, m
  sulk: number; // how far the mouth's corners hang, m
  socket: number; // how dark it is around the eyes, 0 to 1
  hairline: (aside: number) => number;
  bearded: boolean;
}

export const faceLooks: Readonly<Record<PersonIdentity, FaceLook>> = {
  rovan: {
    seed: 71,
    skin: 0xa97d62,
    flush: 0x9c5a48,
    lips: 0x94594c,
    fullLips: 1,
    iris: 0x6b4a2c,
    irisEdge: 0x2b1a10,
    hair: [0x14100e, 0x1e1815, 0x2a211c, 0x3a2c24],
    brow: 1,
    age: 0.7,
    gaunt: 0.0015,
    scowl: 0.0018,
    sulk: 0.0012,
    socket: 0.2,
    hairline: (aside) =>
      0.277 + 0.008 * bell(aside, 0.052, 0.02) - 0.05 * ramp(0.06, 0.1, aside) - 0.04 * ramp(0.09, 0.112, aside),
    bearded: true,
  },
  warden: {
    seed: 97,
    skin: 0xb48a74,
    flush: 0x9a6a5e,
    lips: 0x98716a,
    fullLips: 0.62,
    iris: 0x9fd6f2,
    irisEdge: 0x35708f,
    hair: [0x1b1917, 0x2c2927, 0x4a4743, 0x77736d],
    brow: 0.75,
    age: 1.7,
    gaunt: 0.0075,
    scowl: 0.0058,
    sulk: 0.0034,
    socket: 0.5,
    hairline: (aside) => 0.315 + 0.018 * bell(aside, 0.055, 0.025) - 0.1 * ramp(0.075, 0.108, aside),
    bearded: false,
  },
};

export const eyeShape = { halfWidth: 0.0165, upper: 0.0054, lower: 0.0044, iris: 0.0066, pupil: 0.0027 } as const;

/** The lids' edges above the eye's middle, from its inner corner at -1 to the outer at 1. */
export function lids(along: number): { upper: number; lower: number } {
  const tilt = 0.0007 * along;
  const open = Math.max(0, 1 - along * along);
  return {
    upper: tilt + eyeShape.upper * open ** 0.7 * (1 - 0.12 * along),
    lower: tilt - eyeShape.lower * open ** 0.85 * (1 + 0.15 * along),
  };
}

/** 0 at the mouth's middle line; the lips end where it answers nothing. */
export function lipEdges(aside: number, { fullLips, sulk }: FaceLook): { top: number; line: number; bottom: number } {
  const reach = clampNumber(aside / 0.034, 0, 1);
  const open = 1 - reach ** 2.2;
  const bow = 1 - 0.28 * bell(aside, 0, 0.0045);
  const line = mouthHeight - sulk * reach ** 2 + 0.0007 * bell(aside, 0, 0.006);
  return { top: line + 0.0092 * fullLips * open * bow, line, bottom: line - 0.0112 * fullLips * open ** 1.2 };
}

/** Lids and the bags under them, as a picture shows them. */
export function lidDepth(x: number, y: number, age: number): number {
  const along = (Math.abs(x) - eyePlace.aside) / eyeShape.halfWidth;
  if (Math.abs(along) > 1.3) return 0;
  const { upper, lower } = lids(clampNumber(along, -1, 1));
  const level = y - eyePlace.height;
  const lid = 0.0016 * bell(level, upper + 0.0016, 0.0016) - 0.0016 * bell(level, upper + 0.0048, 0.0014);
  const bag = 0.0011 * bell(level, lower - 0.0014, 0.0015) - 0.0007 * age * bell(level, lower - 0.0062, 0.0018);
  return ramp(1.3, 0.9, Math.abs(along)) * (lid + bag);
}

/** What stands out or lies deeper than on the plain head: the nose's wings, the lips and the hollows beside them. */
export function finerDepth(x: number, y: number, look: FaceLook): number {
  const { fullLips, gaunt } = look;
  const aside = Math.abs(x);
  const wings = 0.0075 * bell(aside, 0.0175, 0.0068) * bell(y, 0.1425, 0.0075);
  const besideWings = 0.004 * bell(aside, 0.0265, 0.0028) * bell(y, 0.143, 0.009);
  const nostrils = 0.006 * bell(aside, 0.0105, 0.0042) * bell(y, 0.1375, 0.0028);
  const { top, line, bottom } = lipEdges(aside, look);
  const lowerLip = 0.0032 * fullLips * bell(y, (line + bottom) / 2, 0.0055);
  const upperLip = 0.0022 * fullLips * bell(y, (line + top) / 2, 0.0045);
  const lips = ramp(0.036, 0.028, aside) * (lowerLip + upperLip - 0.0036 * bell(y, line, 0.0013));
  const chinFold = 0.003 * bell(x, 0, 0.022) * bell(y, bottom - 0.0055, 0.0045);
  const cheeks = gaunt * bell(aside, 0.076 - 0.25 * (0.11 - y), 0.02) * bell(y, 0.112, 0.026);
  return wings - besideWings - nostrils + lips - chinFold - cheeks;
}

/** Folds too narrow for a mesh: beside the mouth, on the forehead and at the eyes' corners. */
export function creaseDepth(x: number, y: number): number {
  const aside = Math.abs(x);
  const smileLine = 0.0265 + 0.3 * Math.max(0, 0.146 - y);
  const smile = 0.0014 * bell(aside, smileLine, 0.0034) * ramp(0.08, 0.11, y) * ramp(0.152, 0.138, y);
  const wave = 0.0016 * Math.sin(52 * x) + 0.0012 * Math.cos(31 * x);
  const worry = [0.243, 0.2545, 0.2655].reduce((sum, height) => sum + bell(y, height + wave, 0.0013), 0);
  const frown = 0.0009 * bell(aside, 0.0075 + 0.1 * (y - 0.215), 0.0016) * bell(y, 0.2175, 0.0095);
  const level = y - eyePlace.height;
  const rays = Math.sin(11 * Math.atan2(level + 0.001, aside - 0.061)) * bell(aside, 0.071, 0.0065);
  const crowsFeet = 0.00028 * rays * ramp(0.0635, 0.067, aside) * bell(level, 0, 0.011);
  return crowsFeet - smile - frown - 0.00042 * worry * ramp(0.066, 0.035, aside);
}

/** How high the hero's beard reaches, by the distance from the middle. */
const beardTop = [
  [0, 0.1272],
  [0.014, 0.1262],
  [0.03, 0.1175],
  [0.044, 0.1085],
  [0.058, 0.1105],
  [0.08, 0.129],
  [0.1, 0.148],
] as const;

/** How thickly the hero's beard grows: over the jaw and up to the ears, but not on the mouth. */
export function beardCover(x: number, y: number): number {
  const aside = Math.abs(x);
  const top = piecewise(beardTop, aside);
  const fromMouth = Math.hypot(
    x / 0.0345,
    (y - (y < mouthHeight ? 0.1 : 0.0985)) / (y < mouthHeight ? 0.0165 : 0.0118),
  );
  const underLip = 0.55 * bell(aside, 0.017, 0.0085) * bell(y, 0.0805, 0.0045);
  return ramp(top + 0.003, top - 0.0045, y) * ramp(0.94, 1.16, fromMouth) * (1 - underLip);
}
