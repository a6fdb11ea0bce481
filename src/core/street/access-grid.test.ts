import { expect, test } from "vitest";
import type { Point } from "../geometry";
import { AccessGrid } from "./access-grid";
import { districtLayout, isWithinAny, type Obstacle } from "./district-layout";

const block = { x: 10, z: 5, w: 4, d: 4 };

test("reaches all of an empty street, and nothing when the deployment point is built over", () => {
  expect(new AccessGrid([]).cells).toHaveLength(8281);
  expect(new AccessGrid([{ ...block, x: 0 }]).place(20, 20)).toBeNull();
});

test("a point in a building or a sealed yard is moved out to the street", () => {
  expect(new AccessGrid(districtLayout(0).obstacles).place(23, 22)).toEqual({ x: 23, z: 14 });
  const yard = new AccessGrid(
    [15, 25].flatMap((side) => [
      { x: side, z: 20, w: 1, d: 11 },
      { x: 20, z: side, w: 11, d: 1 },
    ]),
  );
  expect(yard.contains(20, 20)).toBe(false);
  expect(yard.place(20, 19)).toEqual({ x: 20, z: 13 });
  expect(yard.route({ x: 0, z: 5 }, { x: 20, z: 20 })).toBeNull();
  expect(yard.place(Number.NaN, 0)).toBeNull();
});

test.each([
  ["through the box", { x: 0, z: 5 }, { x: 20, z: 5 }, false],
  ["along its grown edge", { x: 0, z: 8 }, { x: 20, z: 8 }, true],
  ["past its grown corner", { x: 6, z: 7 }, { x: 8, z: 9 }, true],
  ["on a spot inside the margin", { x: 7.01, z: 5 }, { x: 7.01, z: 5 }, false],
  ["off the street", { x: 0, z: 5 }, { x: 0, z: 48.5 }, false],
])("a line %s", (_name, from, to, clear) => {
  expect(new AccessGrid([block]).clearRoute(from, to, 1)).toBe(clear);
});

test("a route goes round the buildings in clear legs", () => {
  const grid = new AccessGrid(districtLayout(0).obstacles);
  const [from, to] = [
    { x: 0, z: 5 },
    { x: -23, z: -30.5 },
  ];
  const route = grid.route(from, to) ?? [];
  expect([route[0], route.at(-1)]).toEqual([from, to]);
  expect(route.length).toBeLessThan(7);
  for (let leg = 1; leg < route.length; leg++) expect(grid.clearRoute(route[leg - 1], route[leg])).toBe(true);
});

/** Places that touch the box, all round it. */
function spotsAlong({ x, z, w, d }: Obstacle): Point[] {
  const [halfX, halfZ] = [w / 2 + 0.486, d / 2 + 0.486];
  const shares = Array.from({ length: 17 }, (_, step) => step / 8 - 1);
  return [-1, 1].flatMap((side) =>
    shares.flatMap((share) => [
      { x: x + share * halfX, z: z + side * halfZ },
      { x: x + side * halfX, z: z + share * halfZ },
    ]),
  );
}

test("a hero who leans on any wall, or on the street's rim, has a way to the crossing", () => {
  const { obstacles } = districtLayout(0);
  const grid = new AccessGrid(obstacles);
  const crossing = { x: 0, z: 5 };
  const rim = 48.015;
  const onRim = spotsAlong({ x: 0, z: 0, w: 2 * (rim - 0.486), d: 2 * (rim - 0.486) });
  const heroes = [...onRim, ...obstacles.flatMap(spotsAlong)].filter(
    ({ x, z }) => Math.max(Math.abs(x), Math.abs(z)) < rim + 0.001 && !isWithinAny(obstacles, x, z, 0.48),
  );
  expect(heroes.length).toBeGreaterThan(2000);
  for (const hero of heroes) {
    const route = grid.route(hero, crossing) ?? expect.unreachable(`no way from ${hero.x}, ${hero.z}`);
    expect([route[0], route.at(-1)]).toEqual([hero, crossing]);
    for (let leg = 1; leg < route.length; leg++)
      expect(grid.clearRoute(route[leg - 1], route[leg], grid.leaning)).toBe(true);
  }
});

test("a way leads round the house to someone who waits at its far wall", () => {
  const { obstacles } = districtLayout(0);
  const { x, z, d } = obstacles[0];
  const [hero, follower] = [-1, 1].map((side) => ({ x, z: z + side * (d / 2 + 0.486) }));
  expect(new AccessGrid(obstacles).route(hero, follower)?.length).toBeGreaterThan(3);
});
