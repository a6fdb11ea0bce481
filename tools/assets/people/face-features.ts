// Two invented faces: what a picture of them and a close mesh show finer than the plain head. Lengths are metres on the
// modelled head; `aside` counts from its middle.
import { clampNumber } from "../../../src/core/run-state";
import { bell } from "../../../src/models/people/head-surface";
import { eyePlace, mouthHeight, type PersonIdentity } from "../../../src/models/people/sculpted-head";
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
    hair: [0x14100e, 0x221b18, 0x31261f, 0x43332a],
    brow: 1,
    age: 0.7,
    hairline: (aside) =>
      0.284 + 0.006 * bell(aside, 0.05, 0.02) - 0.05 * ramp(0.06, 0.1, aside) - 0.04 * ramp(0.09, 0.112, aside),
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
    age: 1.5,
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
export function lipEdges(aside: number, full: number): { top: number; line: number; bottom: number } {
  const reach = clampNumber(aside / 0.034, 0, 1);
  const open = 1 - reach ** 2.2;
  const bow = 1 - 0.28 * bell(aside, 0, 0.0045);
  const line = mouthHeight - 0.0012 * reach ** 2 + 0.0007 * bell(aside, 0, 0.006);
  return { top: line + 0.0092 * full * open * bow, line, bottom: line - 0.0112 * full * open ** 1.2 };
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

/** What stands out or lies deeper than on the plain head: the nose's wings, lips and folds. */
export function finerDepth(x: number, y: number, { age, fullLips }: FaceLook): number {
  const aside = Math.abs(x);
  const wings = 0.0075 * bell(aside, 0.0175, 0.0068) * bell(y, 0.1425, 0.0075);
  const besideWings = 0.004 * bell(aside, 0.0265, 0.0028) * bell(y, 0.143, 0.009);
  const nostrils = 0.006 * bell(aside, 0.0105, 0.0042) * bell(y, 0.1375, 0.0028);
  const foldLine = 0.028 + 0.6 * Math.max(0, 0.146 - y);
  const smileFolds = 0.0019 * bell(aside, foldLine, 0.0032) * ramp(0.088, 0.112, y) * ramp(0.152, 0.138, y);

  const { top, line, bottom } = lipEdges(aside, fullLips);
  const lowerLip = 0.0032 * fullLips * bell(y, (line + bottom) / 2, 0.0055);
  const upperLip = 0.0022 * fullLips * bell(y, (line + top) / 2, 0.0045);
  const lips = ramp(0.036, 0.028, aside) * (lowerLip + upperLip - 0.0036 * bell(y, line, 0.0013));
  const chinFold = 0.003 * bell(x, 0, 0.022) * bell(y, bottom - 0.0055, 0.0045);

  const wave = 0.0016 * Math.sin(52 * x) + 0.0012 * Math.cos(31 * x);
  const worry = [0.243, 0.2545, 0.2655].reduce((sum, height) => sum + bell(y, height + wave, 0.0013), 0);
  const frown = 0.0007 * bell(aside, 0.0075 + 0.1 * (y - 0.215), 0.0016) * bell(y, 0.2185, 0.0095);
  const forehead = 0.00042 * worry * ramp(0.066, 0.035, aside) + frown;
  const level = y - eyePlace.height;
  const rays = Math.sin(11 * Math.atan2(level + 0.001, aside - 0.061)) * bell(aside, 0.071, 0.0065);
  const crowsFeet = 0.00028 * rays * ramp(0.0635, 0.067, aside) * bell(level, 0, 0.011);
  return wings - besideWings - nostrils + lips - chinFold + age * (crowsFeet - smileFolds - forehead);
}

/** How thickly the hero's beard grows: over the jaw, round the mouth and up to the ears. */
export function beardCover(x: number, y: number): number {
  const aside = Math.abs(x);
  const cheekLine = 0.101 + 0.012 * bell(aside, 0.028, 0.014) + 0.046 * ramp(0.05, 0.1, aside);
  const cheek =
    ramp(cheekLine + 0.006, cheekLine - 0.007, y) * ramp(0.027, 0.036, aside + 0.35 * Math.max(0, 0.095 - y));
  const moustacheTop = 0.1265 - 0.32 * aside;
  const moustache =
    ramp(moustacheTop + 0.0025, moustacheTop - 0.0035, y) *
    ramp(0.1065, 0.1105, y + 0.12 * aside) *
    ramp(0.044, 0.036, aside);
  const chin = ramp(0.084, 0.078, y + 0.12 * aside);
  const patch = 0.85 * bell(x, 0, 0.0075) * ramp(0.0885, 0.085, y);
  return Math.max(cheek, moustache * (1 - 0.35 * bell(x, 0, 0.0035)), chin, patch);
}
