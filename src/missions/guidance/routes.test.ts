import { expect, test, vi } from "vitest";
import { bearingTo, planarDistance, pointAlong } from "../../core/geometry";
import { AccessGrid } from "../../core/street/access-grid";
import { districtLayout } from "../../core/street/district-layout";
import type { ObjectiveCard } from "../framework";
import { pathLength, RescueNavigator, SupplyGuidanceRoutes } from "./routes";

const hero = { x: 0, z: 5 };
const target = { x: 0, z: -15 };
const card: ObjectiveCard = {
  marker: "relay",
  step: "meet",
  title: "",
  detail: "",
  target,
  distance: 20,
  progress: null,
};

function blockedStreet() {
  const streets = new AccessGrid([{ x: 0, z: -5, w: 20, d: 4 }]);
  return { streets, search: vi.spyOn(streets, "route") };
}

test("the route goes round a building, sheds passed corners and is searched sparingly", () => {
  const { streets, search } = blockedStreet();
  const navigator = new RescueNavigator(streets);
  const route = navigator.update(0, hero, card);
  expect(route?.distance).toBeGreaterThan(28);
  expect(navigator.update(9, hero, card)).toEqual(route);
  expect(search).toHaveBeenCalledTimes(1);

  navigator.clear();
  navigator.update(10, hero, card);
  const side = Math.sign(route?.points[1].x ?? 0);
  const outOfSight = { x: -side * 14, z: -5 }; // the known way is the better answer until the next search
  expect(navigator.update(10.1, outOfSight, card)?.points[1]).toEqual(route?.points[1]);
  const pastTheWall = { x: side * 14, z: -12 };
  expect(navigator.update(10.2, pastTheWall, card)?.points).toEqual([pastTheWall, target]);
  expect(search).toHaveBeenCalledTimes(2);
  expect(navigator.update(10.3, pastTheWall, { ...card, target: hero })?.points.at(-1)).toEqual(hero);
  expect(navigator.update(10.4, hero, { ...card, step: "hold" })).toBeNull();
});

test("half a step behind a corner the way is found anew, though the hero stands still there", () => {
  const navigator = new RescueNavigator(blockedStreet().streets);
  expect(navigator.update(0, { x: 10.6, z: -2 }, card)).not.toBeNull();
  expect(navigator.update(1, { x: 10, z: -2 }, card)?.points.at(-1)).toEqual(target);
});

test("whoever was led into a narrow gap is led on, and not back out", () => {
  const navigator = new RescueNavigator(new AccessGrid(districtLayout(1).obstacles));
  const walker = { x: 11, z: 30 };
  const across = { ...card, target: { x: -41, z: 43 } };
  let seconds = 0;
  for (; planarDistance(walker, across.target) > 0.5 && seconds < 40; seconds += 1 / 50) {
    const corner = navigator.update(seconds, walker, across)?.points[1] ?? expect.unreachable();
    Object.assign(walker, pointAlong(walker, bearingTo(walker, corner), 0.1));
  }
  expect(seconds).toBeLessThan(15);
});

test("no way through the streets leads beyond them, where a specialist who is led doesn't follow", () => {
  const streets = new AccessGrid(districtLayout(3).obstacles);
  const way = streets.route({ x: -43, z: -15 }, { x: -43, z: 32 }) ?? [];
  expect(way.length).toBeGreaterThan(2);
  for (const { x } of way) expect(x).toBeGreaterThanOrEqual(-45);
});

test("a step aside makes the way to a door no longer than by that step, beside a bus and a house neither", () => {
  const streets = new AccessGrid(districtLayout(4).obstacles);
  const door = { x: 23, z: 28.76 };
  const wayFrom = (x: number, z: number) => pathLength(streets.route({ x, z }, door) ?? []);
  for (let z = 31; z <= 44; z += 0.5) {
    for (let x = 10; x < 16; x += 0.5) expect(Math.abs(wayFrom(x + 0.5, z) - wayFrom(x, z))).toBeLessThan(1);
  }
});

test("whoever cuts a corner is led on, and not back to it", () => {
  const { streets } = blockedStreet();
  const navigator = new RescueNavigator(streets);
  const side = Math.sign(navigator.update(0, hero, card)?.points[1].x ?? 0);
  const atCorner = { x: side * 10.35, z: -2.65 };
  expect(navigator.update(0.1, atCorner, card)?.points[1].z).toBeLessThan(-7);
  navigator.clear();
  expect(navigator.update(0.2, atCorner, card)?.points[1].z).toBeLessThan(-7);
});

test("supplies are measured along the street, once in half a second", () => {
  const { streets, search } = blockedStreet();
  const routes = new SupplyGuidanceRoutes();
  expect(routes.distance(streets, hero, { x: 3, z: 9 }, 0)).toBe(5);
  expect(routes.distance(streets, hero, { x: 0, z: -5 }, 0)).toBe(Infinity);
  for (const time of [0, 0.4, 0.5]) expect(routes.distance(streets, hero, target, time)).toBeGreaterThan(28);
  expect(search).toHaveBeenCalledTimes(2);
  expect(routes.distance(streets, { x: 12, z: 0 }, target, 0.6)).toBeLessThan(25);
});
