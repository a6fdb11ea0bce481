import { expect, test } from "vitest";
import { nextSeed } from "../random";
import { districtLayout } from "./district-layout";

// biome-ignore format: one building a line, its width, depth and height in each district
const measured = [
  { x: -23, z: -22, sizes: [[11.72, 11.85, 8.94], [11.13, 12.83, 4.70], [11.08, 11.55, 7.78], [11.78, 11.42, 5.09], [11.30, 12.56, 7.22]] },
  { x: -38, z: -22, sizes: [[12.33, 11.60, 9.89], [12.37, 12.77, 8.84], [12.04, 11.76, 6.14], [11.27, 12.04, 6.79], [11.40, 12.31, 5.33]] },
  { x: -23, z: -39, sizes: [[11.24, 12.00, 6.05], [12.07, 12.78, 6.17], [11.35, 11.96, 9.47], [11.88, 11.00, 5.46], [11.13, 11.93, 5.74]] },
  { x: -23, z: 22, sizes: [[11.63, 12.93, 7.26], [11.07, 11.38, 7.78], [12.24, 11.64, 5.56], [12.45, 11.59, 9.91], [12.31, 12.58, 6.27]] },
  { x: -38, z: 22, sizes: [[12.04, 11.16, 8.78], [11.72, 11.55, 8.17], [11.05, 11.24, 6.46], [12.68, 12.81, 5.36], [12.81, 12.52, 9.42]] },
  { x: -23, z: 39, sizes: [[11.05, 11.88, 6.97], [11.99, 12.01, 5.58], [11.11, 12.75, 9.33], [11.59, 11.63, 6.76], [11.51, 12.58, 7.33]] },
  { x: 23, z: -22, sizes: [[12.50, 12.03, 8.11], [11.24, 12.18, 5.11], [12.83, 11.63, 9.02], [12.18, 12.81, 5.69], [12.84, 12.65, 5.25]] },
  { x: 38, z: -22, sizes: [[11.51, 11.12, 8.12], [11.20, 11.28, 4.65], [11.61, 12.32, 5.01], [12.11, 11.39, 5.96], [12.13, 12.23, 7.63]] },
  { x: 23, z: -39, sizes: [[11.61, 12.92, 7.32], [12.13, 12.07, 7.62], [12.27, 12.38, 5.39], [12.31, 12.87, 7.28], [12.32, 11.22, 9.53]] },
  { x: 23, z: 22, sizes: [[12.45, 12.80, 6.90], [12.10, 11.05, 8.92], [11.96, 12.85, 7.04], [11.09, 12.82, 7.68], [12.33, 11.72, 6.88]] },
  { x: 38, z: 22, sizes: [[11.25, 11.87, 7.58], [11.74, 12.48, 8.19], [11.46, 12.55, 7.88], [12.09, 12.47, 5.83], [11.93, 11.56, 9.14]] },
  { x: 23, z: 39, sizes: [[12.50, 12.03, 9.05], [11.71, 11.49, 6.75], [12.29, 12.90, 7.26], [11.94, 11.11, 8.25], [11.96, 12.69, 7.81]] },
];

test.each([0, 1, 2, 3, 4])("district %i keeps the walls that stored runs stand between", (district) => {
  const { roofs, obstacles, townObstacles } = districtLayout(district);
  expect(obstacles).toHaveLength(district === 2 ? 35 : 33);
  expect(townObstacles).toEqual(obstacles.slice(0, -8));
  expect(obstacles.filter((box) => box.bulletMarks)).toHaveLength(12);
  measured.forEach(({ x, z, sizes }, index) => {
    const { w, d, y } = roofs[index];
    expect(roofs[index]).toMatchObject({ x, z });
    expect(obstacles[index]).toEqual({ x, z, w, d, bulletMarks: true });
    const errors = [w, d, y].map((size, axis) => Math.abs(size - sizes[district][axis]));
    expect(Math.max(...errors)).toBeLessThan(0.006);
  });
});

test("the four corner buildings have a perch before their street face", () => {
  const { roofs } = districtLayout(0);
  expect(roofs.map((roof) => roof.perch?.y).filter(Boolean)).toEqual([3.35, 3.35, 3.35, 3.35]);
  expect(roofs[0]).toEqual({
    x: -23,
    z: -22,
    w: expect.closeTo(11.72003, 4),
    d: expect.closeTo(11.85329, 4),
    y: expect.closeTo(8.94111, 4),
    perch: { x: expect.closeTo(-18.54), y: 3.35, z: expect.closeTo(-14.82) },
  });
});

test("the town's dressing draws on right after the last parapet piece", () => {
  const { buildings, seed } = districtLayout(0);
  let expected = 195011355;
  for (let draw = 0; draw < 12 * 17; draw++) expected = nextSeed(expected);
  expect(seed).toBe(expected);
  expect(buildings[11].parapetDraws[13]).toBe(seed / 2 ** 32);
});
