import { expect, test } from "vitest";
import { createStillStreet, mountRide } from "../../../tests/empty-street";
import { advance, steer } from "../../app/quiet/headless";
import { steerMotorcycle, stepVehicleHandling } from "./handling";

test.each([
  ["car", 11],
  ["motorcycle", 16.5],
] as const)("the %s gathers speed to %f m/s and coasts to a stop", (kind, topSpeed) => {
  const { game } = createStillStreet();
  const speed = () => game.playerBody.getLinearVelocity().length();
  mountRide(game, kind, Math.PI);
  steer(game, { x: 0, z: -1 });
  advance(game, 0.2);
  expect(speed()).toBeGreaterThan(3);
  expect(speed()).toBeLessThan(5);
  advance(game, 0.8);
  expect(speed()).toBeCloseTo(topSpeed, 0);
  steer(game, { x: 0, z: 0 });
  advance(game, 0.1);
  expect(speed()).toBeGreaterThan(topSpeed / 2);
  advance(game, 0.5);
  expect(speed()).toBe(0);
});

test("in a turn a car slides behind its heading, and the motorcycle doesn't", () => {
  const car = stepVehicleHandling("car", 0, 0, 11, 1, 0, 11, 1);
  expect(car.angle).toBeCloseTo(0.3);
  expect(Math.hypot(car.x, car.z)).toBeCloseTo(9.2);
  expect(Math.atan2(car.x, car.z)).toBeCloseTo(0.096, 3);

  const bike = steerMotorcycle(0, 0, 16.5, -1, 0, 16.5, 1);
  expect(bike).toMatchObject({ angle: expect.closeTo(-0.165), speed: expect.closeTo(14.7), steering: -1 });
  expect(Math.atan2(bike.x, bike.z)).toBeCloseTo(bike.angle);
  expect(steerMotorcycle(0, 0, 0, -1, 0, 16.5, 1).angle).toBeCloseTo(-0.27);
});

test("pulled straight back, a car keeps 35 % of its speed and the motorcycle 22 %", () => {
  const car = stepVehicleHandling("car", 0, 0, 4, 0, -1, 10, 0.05);
  expect(Math.hypot(car.x, car.z)).toBeCloseTo(3.5);
  expect(steerMotorcycle(0, 0, 3, 0, -1, 10, 0.05).speed).toBeCloseTo(2.2);
});

test("a bad step or a kind without handling changes nothing", () => {
  const unchanged = { x: 2, z: 3, angle: 1 };
  expect(stepVehicleHandling("tank", 1, 2, 3, 1, 0, 10, 0.02)).toEqual(unchanged);
  expect(stepVehicleHandling("car", 1, 2, 3, 1, 0, 10, 0)).toEqual(unchanged);
  expect(stepVehicleHandling("car", 1, 2, 3, Number.NaN, 0, 10, 0.02)).toEqual(unchanged);
  expect(steerMotorcycle(1, 2, 3, 1, 0, 10, Number.NaN)).toMatchObject(unchanged);
});
