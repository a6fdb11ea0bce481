/** The next state of the generator that every seeded draw in the game shares. */
export function nextSeed(seed: number): number {
  return (Math.imul(seed, 1664525) + 1013904223) >>> 0;
}

/** A source of numbers in [0, 1) that gives the same ones for the same seed. */
export function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = nextSeed(state);
    return state / 2 ** 32;
  };
}

let source: () => number = Math.random;

/** The rules' chance, in [0, 1). */
export function random(): number {
  return source();
}

/** Makes all further chance repeatable. */
export function seedRandom(seed: number): void {
  source = seededRandom(seed);
}
