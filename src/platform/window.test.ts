import { afterEach, expect, test, vi } from "vitest";
import { isCompactLayout, nextFrame } from "./window";

afterEach(() => vi.unstubAllGlobals());

test.each([
  [700, 400, true, true],
  [700, 400, false, false],
  [600, 900, false, true],
  [601, 900, false, false],
  [1300, 500, true, false],
  [1024, 768, true, false],
])("%i x %i with a coarse pointer %s is compact: %s", (width, height, coarse, compact) => {
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  vi.stubGlobal("matchMedia", () => ({ matches: coarse }));
  expect(isCompactLayout()).toBe(compact);
});

test("a hidden page doesn't wait for a frame that never comes", async () => {
  vi.stubGlobal("document", { hidden: true });
  vi.stubGlobal("requestAnimationFrame", () => 0);
  await expect(nextFrame()).resolves.toBeUndefined();
});
