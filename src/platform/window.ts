/**
 * Whether fingers play; the style sheets ask the same. In Firefox a phone's screen that also takes a pen isn't coarse, but it
 * can't hover.
 */
export const touchQuery = "(pointer: coarse), (pointer) and (hover: none)";

const phoneSize = { shortSide: 600, longSide: 1200 } as const; // px

/** Whether the window is a phone's, or as narrow as one. */
export function isCompactLayout(): boolean {
  if (innerWidth <= phoneSize.shortSide) return true;
  return (
    Math.min(innerWidth, innerHeight) <= phoneSize.shortSide &&
    Math.max(innerWidth, innerHeight) <= phoneSize.longSide &&
    matchMedia(touchQuery).matches
  );
}

/** Asked for in the game or on the device. */
export function isMotionReduced({ reducedMotion }: { reducedMotion: boolean }): boolean {
  return reducedMotion || matchMedia("(prefers-reduced-motion: reduce)").matches;
}

/** Whether a film covers the page. */
export function isFilmShowing(): boolean {
  return document.body.dataset.intro === "true";
}

/** Resolves after the next paint; at once on a hidden page, which gets no frames. */
export function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    const afterPaint = () => setTimeout(resolve, 0);
    if (document.hidden) afterPaint();
    else requestAnimationFrame(afterPaint);
  });
}
