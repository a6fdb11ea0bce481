import { Object3D, Vector3 } from "three";
import { expect, test } from "vitest";
import { solveLimb, solveTwoBone } from "./reach";

const origin = new Vector3();
const right = new Vector3(1, 0, 0);

test("the joint bends towards the hint, and the chain stops at its limit", () => {
  const reach = solveTwoBone(origin, new Vector3(0, -0.5, 0), right, 0.32, 0.34);
  expect(reach.joint.distanceTo(new Vector3(0.215, -0.237, 0))).toBeLessThan(0.001);
  expect(solveTwoBone(origin, new Vector3(0, 0, 5), right, 0.32, 0.34, reach, 0.6).end.z).toBeCloseTo(0.6);
});

test.each([origin, right, new Vector3(0, 9, 0)])("the bones keep their lengths on the way to %j", (target) => {
  const { joint, end } = solveTwoBone(origin, target, right, 0.32, 0.34);
  expect(joint.length()).toBeCloseTo(0.32, 4);
  expect(joint.distanceTo(end)).toBeCloseTo(0.34, 4);
});

test("a posed limb's tip lies on the target", () => {
  const [arm, forearm] = [new Object3D(), new Object3D()];
  arm.add(forearm).position.set(0.2, 1, 0);
  forearm.position.y = -0.32;
  const target = new Vector3(0.4, 0.9, 0.4);
  solveLimb(arm, forearm, target, right, 0.32, 0.34);
  expect(forearm.localToWorld(new Vector3(0, -0.34, 0)).distanceTo(target)).toBeLessThan(1e-6);
});
