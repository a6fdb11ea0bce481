import { expect, test, vi } from "vitest";
import { AccessGrid } from "../../core/street/access-grid";
import type { ObjectiveCard } from "../framework";
import { RescueNavigator, SupplyGuidanceRoutes } from "./routes";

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
  expect(navigator.update(10.1, { x: -side * 14, z: -5 }, card)).toBeNull();
  const pastTheWall = { x: side * 14, z: -12 };
  expect(navigator.update(10.2, pastTheWall, card)?.points).toEqual([pastTheWall, target]);
  expect(search).toHaveBeenCalledTimes(2);
  expect(navigator.update(10.3, pastTheWall, { ...card, target: hero })?.points.at(-1)).toEqual(hero);
  expect(navigator.update(10.4, hero, { ...card, step: "hold" })).toBeNull();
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
