import { expect, test } from "vitest";
import { MotionSampler } from "./motion-sampler";

test("a sidestep is told from a stride, and a jump is no motion", () => {
  const motion = new MotionSampler();
  for (let frame = 0; frame <= 60; frame++) motion.update(frame * 0.05, frame * -0.1, Math.PI / 2, 1 / 60);
  expect(motion.forward).toBeCloseTo(3);
  expect(motion.sideways).toBeCloseTo(6);
  expect(motion.phase).toBeCloseTo(2.6 * motion.speed);
  motion.update(20, 0, 0, 1 / 60);
  expect([motion.speed, motion.turnRate]).toEqual([0, 0]);
});

test("a turn across the back is the short one", () => {
  const motion = new MotionSampler();
  motion.update(0, 0, Math.PI - 0.1, 1);
  motion.update(0, 0, 0.1 - Math.PI, 1);
  expect(motion.turnRate).toBeCloseTo(0.2);
});
