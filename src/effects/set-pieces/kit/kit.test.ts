import { PlaneGeometry } from "three";
import { expect, test } from "vitest";
import { cutRow } from "./plates";
import { fillArc, stationRing } from "./signals";
import { Walk } from "./walk";

test("a walker who moves in every second frame never stands, and stops after 0.05 s", () => {
  const walk = new Walk();
  const frame = 1 / 120;
  const at = { x: 0, z: 0 };
  const verdicts = Array.from({ length: 12 }, (_, index) => {
    if (index % 2 === 1) at.x += 0.05;
    return walk.update(at, frame);
  });
  expect(verdicts).toEqual([false, ...Array(11).fill(true)]);
  for (let still = 0; still < 5; still++) expect(walk.update(at, frame)).toBe(true);
  expect(walk.update(at, 0.03)).toBe(false);
  at.x = 9;
  expect(walk.update(at, 0)).toBe(false);
  walk.forget();
  expect(walk.update(at, frame)).toBe(false);
});

test.each([
  [0.5, 24],
  [7 / 8, 42],
  [3, 48],
  [-1, 0],
])("an arc filled by %d shows %i segments", (share, segments) => {
  const arc = stationRing([1, 2], 0xffffff, 1, 0.1, 48);
  fillArc(arc, share);
  expect(arc.geometry.drawRange).toEqual({ start: 0, count: 6 * segments });
});

test("a plate cuts its row from the top of the sheet", () => {
  const plane = new PlaneGeometry();
  cutRow(plane, 0, 4);
  expect([0, 1, 2, 3].map((corner) => plane.getAttribute("uv").getY(corner))).toEqual([1, 1, 0.75, 0.75]);
});
