// The shape of both men's heads: a surface around y whose front is sculpted. The face pictures, the head that the game
// builds and the delivered heads all come from it. Heights and lengths are metres from the base of the neck; +z is ahead.
import { MathUtils } from "three";
import { bell, piecewise } from "./head-surface";

export type PersonIdentity = "rovan" | "warden";

type Row = readonly [height: number, value: number];

/** A bump that fades out around a centre: at the middle of the face, or at `aside` on both sides of it. */
type Feature = readonly [depth: number, aside: number, width: number, height: number, spread: number];

interface HeadShape {
  halfWidth: readonly Row[]; // of the front half
  pictureRow: readonly Row[]; // 0 is the picture's lower edge
  features: readonly Feature[];
}

/** One cut across the head. */
export interface HeadRing {
  y: number;
  halfWidth: number;
  backHalfWidth: number;
  frontDepth: number;
  backDepth: number;
  pictureRow: number;
  pictureSqueeze: number; // how much more of a wide jaw the picture's sides must cover
}

export interface HeadPoint {
  x: number;
  z: number;
  u: number;
  blend: number; // how much of the picture shows there
}

export const headHeight = 0.375;
export const eyePlace = { aside: 0.047, height: 0.196 } as const;
export const mouthHeight = 0.099;

const crownBase = 0.27;

const anyFace: readonly Feature[] = [
  [0.007, 0, 0.045, 0.103, 0.013], // upper lip
  [0.003, 0.047, 0.018, 0.199, 0.005], // lids
  [-0.002, 0.047, 0.018, 0.185, 0.006],
  [-0.0015, 0.047, 0.018, 0.178, 0.009], // under the eyes
  [0.0016, 0.047, 0.018, 0.202, 0.0024], // edges of the lids
  [0.0016, 0.047, 0.018, 0.191, 0.0022],
  [-0.003, 0.014, 0.005, 0.139, 0.005], // nostrils and their wings
  [0.0025, 0.019, 0.008, 0.143, 0.007],
  [-0.0015, 0, 0.006, 0.119, 0.009], // groove above the lip
  [-0.002, 0, 0.032, 0.099, 0.0025], // mouth line
  [0.002, 0, 0.031, 0.094, 0.004], // lower lip
  [-0.0018, 0.031, 0.006, 0.122, 0.019], // folds of a smile
  [0.003, 0, 0.045, 0.065, 0.018], // chin
];

const shapes: Readonly<Record<PersonIdentity, HeadShape>> = {
  rovan: {
    halfWidth: [
      [0, 0.03],
      [0.025, 0.088],
      [0.065, 0.109],
      [0.11, 0.125],
      [0.17, 0.129],
      [0.24, 0.126],
      [0.3, 0.129],
      [0.34, 0.104],
      [0.363, 0.057],
      [headHeight, 0.001],
    ],
    pictureRow: [
      [0, 0.037],
      [0.397, 1.037],
    ],
    features: [
      ...anyFace,
      [0.034, 0, 0.025, 0.147, 0.023], // nose and its bridge
      [0.019, 0, 0.021, 0.178, 0.043],
      [-0.006, 0.047, 0.023, 0.196, 0.013], // eye sockets
      [0.012, 0.073, 0.03, 0.153, 0.027], // cheekbones
      [0.008, 0, Number.POSITIVE_INFINITY, 0.219, 0.01], // brow
    ],
  },
  warden: {
    halfWidth: [
      [0, 0.032],
      [0.025, 0.077],
      [0.055, 0.097],
      [0.11, 0.109],
      [0.17, 0.121],
      [0.2, 0.127],
      [0.24, 0.125],
      [0.3, 0.127],
      [0.34, 0.103],
      [0.363, 0.057],
      [headHeight, 0.001],
    ],
    pictureRow: [
      [0, 0.025],
      [0.035, 0.08],
      [0.103, 0.266],
      [0.147, 0.365],
      [0.196, 0.518],
      [0.24, 0.664],
      [0.3, 0.815],
      [headHeight, 0.99],
    ],
    features: [
      ...anyFace,
      [0.027, 0, 0.031, 0.147, 0.023],
      [0.014, 0, 0.021, 0.178, 0.043],
      [-0.0035, 0.047, 0.023, 0.196, 0.013],
      [0.007, 0.073, 0.03, 0.153, 0.027],
      [-0.009, 0.086, 0.026, 0.064, 0.05], // hollow cheeks
      [0.003, 0.05, 0.037, 0.219, 0.02],
    ],
  },
};

/** Where the picture shows a height of the head, from 0 at its lower edge. */
export function pictureRowAt(identity: PersonIdentity, y: number): number {
  return piecewise(shapes[identity].pictureRow, y);
}

/** The height of the head that a row of the picture shows. */
export function heightInPicture(identity: PersonIdentity, row: number): number {
  return piecewise(
    shapes[identity].pictureRow.map(([height, value]): Row => [value, height]),
    row,
  );
}

export function headRing(identity: PersonIdentity, y: number): HeadRing {
  const crown = y > crownBase ? Math.sqrt(Math.max(0.0001, 1 - ((y - crownBase) / (headHeight - crownBase)) ** 2)) : 1;
  const chin = bell(y, 0.018, 0.04);
  return {
    y,
    halfWidth: piecewise(shapes[identity].halfWidth, y),
    backHalfWidth: (0.055 + 0.068 * bell(y, 0.185, 0.13)) * crown,
    frontDepth: (0.085 + 0.013 * bell(y, 0.21, 0.11) - 0.013 * chin) * crown,
    backDepth: (0.055 + 0.052 * bell(y, 0.21, 0.12)) * crown,
    pictureRow: pictureRowAt(identity, y),
    pictureSqueeze: identity === "warden" ? 0.07 * bell(y, 0.11, 0.06) : 0,
  };
}

/** How far the sculpted features stand out at a point of the face. */
export function featureDepth(identity: PersonIdentity, x: number, y: number): number {
  let depth = 0;
  for (const [amount, aside, width, height, spread] of shapes[identity].features) {
    const across = aside ? bell(x, -aside, width) + bell(x, aside, width) : bell(x, 0, width);
    depth += amount * across * bell(y, height, spread);
  }
  return depth;
}

/** A point of a cut. The angle is 0 at the front and grows towards +x. */
export function headPoint(identity: PersonIdentity, ring: HeadRing, angle: number): HeadPoint {
  const ahead = Math.cos(angle);
  const front = Math.max(0, ahead);
  const width = MathUtils.lerp(ring.halfWidth, ring.backHalfWidth, MathUtils.smoothstep(-ahead, 0, 0.65));
  const x = Math.sin(angle) * width;
  const z = ahead * (ahead < 0 ? ring.backDepth : ring.frontDepth) + front ** 3 * featureDepth(identity, x, ring.y);
  const pictureWidth = 0.46 + 0.27 * (1 - front) ** 2 + ring.pictureSqueeze * (1 - front) ** 0.6;
  return { x, z, u: 0.5 + x / pictureWidth, blend: MathUtils.smoothstep(ahead, -0.08, 0.52) };
}
