import { Box, World } from "planck";
import { expect, test } from "vitest";
import { seededRandom } from "../random";
import { districtLayout } from "./district-layout";
import { WallSight } from "./wall-sight";

test("sees what the physics engine's ray cast sees", () => {
  const { obstacles } = districtLayout(0);
  const sight = new WallSight();
  sight.setWalls(obstacles);
  const world = new World();
  for (const box of obstacles) world.createBody({ x: box.x, y: box.z }).createFixture(new Box(box.w / 2, box.d / 2));
  const draw = seededRandom(7);
  const anywhere = () => ({ x: draw() * 96 - 48, y: draw() * 96 - 48 });

  for (let ray = 0; ray < 600; ray++) {
    const from = anywhere();
    const to = ray % 5 === 0 ? { ...anywhere(), x: from.x } : anywhere();
    let nearest = 1;
    world.rayCast(from, to, (_fixture, _point, _normal, fraction) => {
      nearest = fraction;
      return fraction;
    });
    expect(sight.distance(from.x, from.y, to.x, to.y)).toBeCloseTo(nearest * Math.hypot(to.x - from.x, to.y - from.y));
  }
});

test("tells where a wall was met and whether it takes marks, and can look through one box", () => {
  const rack = { x: 3, z: 0, w: 2, d: 2 };
  const sight = new WallSight();
  sight.setWalls([{ x: 10, z: 0, w: 4, d: 4, bulletMarks: true }, rack]);
  const surface = { hit: true, x: 0, z: 0, nx: 0, nz: 0 };
  expect(sight.distance(0, 0, 20, 0, surface)).toBe(2);
  expect(surface.hit).toBe(false);
  expect(sight.distance(0, 0, 20, 0, surface, rack)).toBe(8);
  expect(surface).toEqual({ hit: true, x: 8, z: 0, nx: -1, nz: 0 });
});
