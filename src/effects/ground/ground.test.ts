import { expect, test } from "vitest";
import { drawnBuffer, drawnPose } from "../../../tests/drawn";
import { BattleMarks } from "./battle-marks";
import { TacticalRings } from "./rings";
import { TireTrails } from "./tire-trails";

test("the 49th stain takes the oldest one's place; a cleansing mark is brief and a scorch fades late", () => {
  const marks = new BattleMarks();
  for (let x = 0; x < 49; x++) marks.emit(x, 0, 2, x > 1);
  marks.update(1.3);
  expect([marks.count, drawnPose(marks.mesh).position.x]).toEqual([1, 1]);
  marks.update(14.7);
  expect(drawnBuffer(marks.mesh, "markOpacity")).toEqual([expect.closeTo(0.36)]);
});

test("a ring races out and fades; the 97th is refused", () => {
  const rings = new TacticalRings();
  expect(rings.emit(Number.NaN, 0, 6, 0, 1)).toBe(false);
  const placed = Array.from({ length: 97 }, (_, index) => rings.emit(0, 0, 6, 0, 0.4, index > 0));
  expect(placed.indexOf(false)).toBe(96);
  rings.update(0.1);
  expect(drawnPose(rings.normal.mesh).scale.x).toBeCloseTo(3.47);
  expect(drawnBuffer(rings.normal.mesh, "ringOpacity")).toEqual([expect.closeTo(0.675)]);
  rings.update(0.31);
  expect([rings.count, rings.normal.count, rings.subtle.count]).toEqual([0, 0, 0]);
});

test.each([
  { name: "a fast turn", speeds: [16, 16], turnRate: 1, moved: 1, car: true, tracks: 2 },
  { name: "a slower turn", speeds: [14, 14], turnRate: 1, moved: 1, car: true, tracks: 0 },
  { name: "hard braking", speeds: [14, 13], turnRate: 0, moved: 1, car: true, tracks: 2 },
  { name: "a jump", speeds: [16, 16], turnRate: 1, moved: 4, car: true, tracks: 0 },
  { name: "a tank", speeds: [16, 16], turnRate: 1, moved: 1, car: false, tracks: 0 },
])("$name lays $tracks tracks, and reduced motion removes them", ({ speeds, turnRate, moved, car, tracks }) => {
  const trails = new TireTrails();
  trails.update(0.05, 0, 0, 0, speeds[0], turnRate, car, false);
  trails.update(0.05, 0, moved, 0, speeds[1], turnRate, car, false);
  expect(trails.mesh.count).toBe(tracks);
  trails.update(0, 0, moved, 0, speeds[1], turnRate, car, true);
  expect(trails.mesh.count).toBe(0);
});
