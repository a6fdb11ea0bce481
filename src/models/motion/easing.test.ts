import { expect, test } from "vitest";
import { smoothHeading, smoothLookYaw, smoothStride } from "./easing";

test("a body turns the shorter way, a head as far as its neck goes, and a long frame eases like 0.1 s", () => {
  expect(smoothHeading(3.1, -3.1, 0.05)).toBeGreaterThan(3.1);
  expect(smoothHeading(0, 1, 0.05, true)).toBeLessThan(smoothHeading(0, 1, 0.05));
  expect(smoothHeading(0, 1, 0.5)).toBe(smoothHeading(0, 1, 0.1));
  expect(smoothHeading(0, Number.NaN, 0.1)).toBe(0);
  expect(smoothLookYaw(0.36, 1, 0.1)).toBeCloseTo(0.36);
  expect(smoothLookYaw(0.3, 1, 0.1, true)).toBe(0);
  expect(smoothStride(1, false, 9, 0.1)).toBeCloseTo(Math.exp(-1));
});
