import { expect, test } from "vitest";
import { drawnPose } from "../../../tests/drawn";
import { dayConditions } from "./day-cycle";
import { TownWeather } from "./weather";

const hero = { x: 0, z: 0 };

test.each([
  ["Blackwater begins in a wet night", 0, 2, [0.12, 0.7, 0.7, 0.96]],
  ["Riverside reaches a dry noon", 10, 0, [1, 0, 0.25, 0.12]],
  ["the day's last minute blends into its first", 330, 2, [0.12, 0.375, 0.5, 0.57]],
  ["a broken clock reads as the start", Number.NaN, 2, [0.12, 0.7, 0.7, 0.96]],
])("%s", (_, time, district, expected) => {
  expect(Object.values(dayConditions(time, district))).toEqual(expected.map((value) => expect.closeTo(value)));
});

test.each([
  ["high quality", false, true, 0, { rain: 240, paper: 18, ripples: 24, clock: 0.1 }],
  ["low quality", false, false, 0, { rain: 96, paper: 8, ripples: 8 }],
  ["reduced motion", true, true, 0, { rain: 0, paper: 0, ripples: 0, clock: 0, rainIntensity: 0.7 }],
  ["a drizzle", false, true, 300, { rain: 240, ripples: 0 }],
  ["a dry noon", false, true, 120, { rain: 0, paper: 18, ripples: 0 }],
])("what is drawn with %s", (_, reduced, high, time, expected) => {
  const weather = new TownWeather();
  weather.update(1, hero, 2, reduced, high, true, time);
  expect(weather.diagnostics()).toMatchObject(expected);
});

test("late in a run, too, a ripple is drawn once or twice a second", () => {
  const weather = new TownWeather();
  const sizes = Array.from({ length: 2700 }, (_, tenths) => {
    weather.update(0.1, hero, 0, false, true, true, tenths / 10);
    return weather.ripples.count > 0 ? drawnPose(weather.ripples.mesh).scale.x : 0;
  });
  const lately = sizes.slice(-100);
  const begun = lately.filter((size, step) => size < lately[step - 1]).length;
  expect(begun).toBeGreaterThan(12);
  expect(begun).toBeLessThan(24);
});
