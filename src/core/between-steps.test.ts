import { expect, test } from "vitest";
import { BetweenSteps, type Mover } from "./between-steps";

test("only the drawing sees anything on its way, even when it fails, and what was put elsewhere is there at once", () => {
  const between = new BetweenSteps();
  const turning = { x: 1, z: 0, angle: 3 };
  const countdown = { time: 0.01 };
  const attacker: Mover = { strike: 0.2 };
  const killed = { x: 5, z: 5, angle: 0 };
  const thrown = { x: 0, z: 0, angle: 0 };
  const horde = [killed, thrown];
  const step = () => {
    Object.assign(turning, { x: 1.2, angle: 3.1 });
    countdown.time = 0.8;
    attacker.strike = 0.19;
    thrown.x = 2 * Math.PI;
    horde.shift();
  };
  between.follow(step, [turning, countdown, attacker], horde);
  delete attacker.strike; // a bomb hits him between two pictures
  const draw = () => {
    expect(turning).toEqual({ x: expect.closeTo(1.1), z: 0, angle: expect.closeTo(3.05) });
    expect([countdown.time, thrown.x]).toEqual([0.8, 2 * Math.PI]);
    throw new Error("lost context");
  };
  expect(() => between.show(0.5, draw)).toThrow("lost context");
  expect(turning).toEqual({ x: 1.2, z: 0, angle: 3.1 });
  expect(attacker).not.toHaveProperty("strike");
});
