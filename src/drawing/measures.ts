export type Triple = readonly [x: number, y: number, z: number];
export type Pair = readonly [number, number];

export const sides = [-1, 1] as const;
export const quarterTurn = Math.PI / 2;

/** Turns for what is built upright: to lie along z (a ring: flat on the ground), or along x. */
export const tipForward: Triple = [quarterTurn, 0, 0];
export const tipSideways: Triple = [0, 0, quarterTurn];

/** 0, 1, … count - 1. */
export function upTo(count: number): number[] {
  return Array.from({ length: count }, (_, index) => index);
}

/** from, from + step, … while below the limit. */
export function stepsBelow(from: number, limit: number, step: number): number[] {
  const steps: number[] = [];
  for (let value = from; value < limit; value += step) steps.push(value);
  return steps;
}
