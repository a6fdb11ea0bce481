import { expect, test } from "vitest";
import { isBodySeen, isInAlley, isOnScreen, type ViewCamera } from "./street-view";

/** 10 m above (4, 0), looking straight down with a right-angled view that is twice as wide; it sees 1 to 21 m deep. */
const camera: ViewCamera = {
  position: { x: 4, y: 10, z: 0 },
  matrixWorldInverse: { elements: [1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, -4, 0, -10, 1] },
  projectionMatrix: { elements: [0.5, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1.1, -1, 0, 0, -2.1, 0] },
};

test.each([
  ["just inside the side", 21.5, 0, 1, true],
  ["on the side's rim", 21.8, 0, 1, false],
  ["just inside the top", 4, -8.7, 1, true],
  ["on the top's rim", 4, -8.9, 1, false],
  ["the ground under that", 4, -8.9, 0, true],
  ["behind the camera", 4, 0, 15, false],
  ["beyond the far plane", 4, 0, -12, false],
])("on screen: %s", (_name, x, z, height, seen) => {
  expect(isOnScreen(camera, x, z, height)).toBe(seen);
});

test.each([
  ["in the open", -6, 0, 2, true],
  ["beside the picture", -20, 0, 2, false],
  ["behind a house", 14, 0, 2, false],
  ["half behind its corner", 14, 3, 2, true],
  ["taller than the house", 14, 0, 7, true],
  ["so far behind it that the head shows over the roof", 22, 0, 2, true],
])("the player's eyes on somebody %s", (_name, x, z, height, seen) => {
  const house = { x: 10, z: 0, w: 4, d: 4, y: 6 };
  expect(isBodySeen(camera, [house], { x, z }, { height, radius: 0.6 })).toBe(seen);
});

test("an alley needs tall walls close on two opposite sides", () => {
  const wall = (x: number, z: number, height = 6) => ({ x, z, w: 10, d: 10, height });
  const origin = { x: 0, z: 0 };
  expect(isInAlley(origin, [wall(-7, 0), wall(7, 0)])).toBe(true);
  expect(isInAlley(origin, [wall(6, -7), wall(0, 9)])).toBe(true);
  expect(isInAlley(origin, [wall(-7, 0), wall(0, 7)])).toBe(false);
  expect(isInAlley(origin, [wall(-7, 0), wall(7, 0, 2.75)])).toBe(false);
  expect(isInAlley(origin, [wall(-7, 0), wall(9.3, 0)])).toBe(false);
  expect(isInAlley({ x: 0, z: 6.6 }, [wall(-7, 0), wall(7, 0)])).toBe(false);
});
