import type { HandPose } from "./skeleton";

const degrees = (...angles: number[]) =>
  angles.map((angle) => (angle * Math.PI) / 180) as [number, number, number, number?];

const gripThumb = [
  [-0.55, -0.35, 0.75],
  [0.05, -0.5, 0.85],
  [0.75, -0.45, 0.45],
] as const;

/** "fist" holds a bar; the others are what the game blends towards. */
export const poses = {
  flat: {
    fingers: [degrees(0, 0, 0), degrees(0, 0, 0), degrees(0, 0, 0), degrees(0, 0, 0)],
    thumb: [
      [-0.028, -0.031, 0.014],
      [-0.014, -0.029, 0.008],
      [-0.006, -0.024, 0.004],
    ],
  },
  fist: {
    fingers: [degrees(40, 48, 28), degrees(42, 50, 30), degrees(44, 52, 30), degrees(46, 54, 32)],
    thumb: gripThumb,
  },
  trigger: {
    fingers: [degrees(14, 34, 22, 4), degrees(42, 50, 30), degrees(44, 52, 30), degrees(46, 54, 32)],
    thumb: gripThumb,
  },
  open: {
    fingers: [degrees(12, 16, 8, 4), degrees(14, 18, 10), degrees(17, 20, 12), degrees(20, 22, 14, -5)],
    thumb: [
      [-0.75, -0.35, 0.5],
      [-0.6, -0.65, 0.45],
      [-0.4, -0.8, 0.4],
    ],
  },
} as const satisfies Record<string, HandPose>;
