/** The longest step of the layers that bounce or ring down. */
export const longestStep = 0.1; // s

/** A frame's time as a layer takes it: a step that is negative or no number counts as none. */
export function safeStep(dt: number, cap = Infinity): number {
  return Number.isFinite(dt) && dt > 0 ? Math.min(dt, cap) : 0;
}
