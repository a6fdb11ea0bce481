import { expect, test } from "vitest";
import { cameraDistanceFor, cameraObstacles, cameraViewHeight, lookoutClear } from "./street-camera";

test("the view spans the same street on desktops and phones", () => {
  expect(cameraDistanceFor(cameraViewHeight(1280, 720, "standard", false))).toBeCloseTo(25.41);
  expect(cameraViewHeight(844, 390, "standard", true)).toBeCloseTo(12.09);
  expect(cameraViewHeight(390, 844, "close", true)).toBeCloseTo(18.92);
});

test("the lookout shoots over a wreck, but not through a building", () => {
  const block = { x: 0, z: 0, w: 2, d: 2 };
  const perch = { x: -6, y: 7, z: 0 };
  const boss = { kind: "boss", x: 6, z: 0 } as const;
  const building = cameraObstacles([block], [{ ...block, y: 9 }]);
  expect(lookoutClear(cameraObstacles([block], []), perch, boss)).toBe(true);
  expect(lookoutClear(building, perch, boss)).toBe(false);
  expect(lookoutClear(building, perch, { ...boss, x: -0.9 })).toBe(true);
});
