/*
 * Checks the camera arithmetic without a renderer: the metres the view spans, where ground points
 * land in the window, and whether a sight line clears a block. A bare camera and hand-made blocks
 * are enough input for it.
 */
import { PerspectiveCamera } from "three";
import { expect, test } from "vitest";
import {
  cameraDistanceFor,
  cameraLens,
  cameraObstacles,
  cameraOffset,
  cameraViewHeight,
  lookoutClear,
  screenPoint,
} from "./street-camera";

test("the view spans the same street on desktops and phones", () => {
  expect(cameraDistanceFor(cameraViewHeight(1280, 720, "standard", false))).toBeCloseTo(25.41);
  // A window under 500 px high starts from 11.8 m instead of 14: 11.8 * 1.25 / 1.22 = 12.09.
  expect(cameraViewHeight(844, 390, "standard", true)).toBeCloseTo(12.09);
  expect(cameraViewHeight(390, 844, "close", true)).toBeCloseTo(18.92);
});

test.each([20, 40, 80])("what lies %i m towards the camera or past it is below the hero on the screen", (metres) => {
  const size = { width: 960, height: 540 };
  const camera = new PerspectiveCamera(cameraLens.fov, size.width / size.height, cameraLens.near, cameraLens.far);
  camera.position.copy(cameraOffset).setLength(25);
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  // With the camera 25 m from the origin, the point at 20 m is still in front of it, while those
  // at 40 and 80 m are behind.
  expect(screenPoint(camera, size, 0, metres).y).toBeGreaterThan(size.height);
  expect(screenPoint(camera, size, metres, metres).x).toBeGreaterThan(size.width / 2);
  expect(screenPoint(camera, size, -metres, metres).x).toBeLessThan(size.width / 2);
});

test("the lookout shoots over a wreck, but not through a building", () => {
  const block = { x: 0, z: 0, w: 2, d: 2 };
  const perch = { x: -6, y: 7, z: 0 };
  const boss = { kind: "boss", x: 6, z: 0 } as const;
  const building = cameraObstacles([block], [{ ...block, y: 9 }]);
  expect(lookoutClear(cameraObstacles([block], []), perch, boss)).toBe(true);
  expect(lookoutClear(building, perch, boss)).toBe(false);
  // The line meets the wall about 0.13 m before the boss, which is within the 0.2 m graze.
  expect(lookoutClear(building, perch, { ...boss, x: -0.9 })).toBe(true);
});
