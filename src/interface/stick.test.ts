import { expect, test } from "vitest";
import { inSimpleStickZone, placeSimpleStick, stickVector } from "./stick";

test.each([
  [0.13, 0],
  [0.565, 0.5],
  [3, 1],
  [Number.NaN, 0],
])("a push of %d radii gives %d of full speed", (push, speed) => {
  expect(stickVector(0, push).z).toBeCloseTo(speed);
});

test.each([false, true])("the simple stick keeps to its corner, left-handed: %s", (leftHanded) => {
  const side = (x: number) => (leftHanded ? 1000 - x : x);
  const dock = { left: side(70) - 50, top: 380, width: 100, height: 100 };
  const inZone = (x: number, y: number) => inSimpleStickZone(side(x), y, 1000, 500, leftHanded);
  expect([inZone(320, 325), inZone(321, 400), inZone(100, 324)]).toEqual([true, false, false]);
  expect(placeSimpleStick(side(320), 325, dock, 1000, 500, leftHanded)).toEqual({ x: side(270), y: 375 });
  expect(placeSimpleStick(side(5), 495, dock, 1000, 500, leftHanded)).toEqual({ x: side(70), y: 430 });
});
