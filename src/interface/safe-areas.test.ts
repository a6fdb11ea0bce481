import { OrthographicCamera, PerspectiveCamera } from "three";
import { expect, test } from "vitest";
import { labelFits } from "../core/street/label-fit";
import { safeAreaBox } from "./safe-areas";

test("a HUD box is measured from the window's centre, with its margin", () => {
  const corner = { left: 0, top: 0, width: 200, height: 100 };
  expect(safeAreaBox(corner, 800, 400)).toEqual({ x: -0.75, y: 0.75, w: 212 / 800, h: 112 / 400 });
  expect(safeAreaBox(corner, 0, 400)).toBeUndefined();
  expect(safeAreaBox({ ...corner, height: 0 }, 800, 400)).toBeUndefined();
  expect(safeAreaBox({ ...corner, left: Number.NaN }, 800, 400)).toBeUndefined();
});

// Both see ten metres to each side of the origin.
const cameras = [new PerspectiveCamera(90, 1), new OrthographicCamera(-10, 10, 10, -10)];
for (const camera of cameras) {
  camera.position.z = 10;
  camera.updateMatrixWorld();
}

test.each(cameras)("a label keeps off the edges and the HUD of a $type", (camera) => {
  const fits = (x: number, y: number) => labelFits(camera, x, y, 0, 2);
  expect([fits(0, 7.49), fits(0, -7.99), fits(-8.79, 0)]).toEqual([true, true, true]);
  expect([fits(0, 7.51), fits(0, -8.01), fits(-8.81, 0)]).toEqual([false, false, false]);

  const hud = [{ x: 0, y: 0, w: 0.1, h: 0.1 }];
  expect(labelFits(camera, 0, 1.49, 0, 2, 0.4, hud)).toBe(false); // only its health bar would touch
  expect(labelFits(camera, 0, 1.51, 0, 2, 0.4, hud)).toBe(true);
});

test("nothing fits behind the camera", () => {
  expect(labelFits(cameras[0], 0, 0, 20, 2)).toBe(false);
});
