import { Color, InstancedMesh, Matrix4, Vector3 } from "three";
import { expect, test } from "vitest";
import type { Enemy } from "../combat/enemy";
import { CrowdFigures, crowdCapacity } from "./crowd-figures";

const walker: Enemy = { id: 1, kind: "walker", x: 5, z: 0, angle: 0, hp: 1, maxHp: 1, hit: 0, attack: 0, seed: 0 };

function crowd() {
  const figures = new CrowdFigures();
  const [heads] = figures.root.children.filter((pool) => pool instanceof InstancedMesh);
  const headAt = (slot: number) => new Vector3().setFromMatrixPosition(heads.getMatrixAt(slot, new Matrix4()));
  return { figures, heads, headAt };
}

test("a figure has its kind's size and pales while it is hit", () => {
  const { figures, heads, headAt } = crowd();
  figures.update([walker, { ...walker, kind: "boss" }, { ...walker, hit: 0.1 }], 0);
  expect(headAt(1).y / headAt(0).y).toBeCloseTo(3.3, 1);
  expect(heads.getColorAt(0, new Color()).b).toBeLessThan(0.3);
  expect(heads.getColorAt(2, new Color()).b).toBeGreaterThan(0.7);
});

test("the killed fall away from the hero, then go, and never push out the living", () => {
  const { figures, heads, headAt } = crowd();
  figures.fell(walker, { x: 0, z: 0 }, 10);
  figures.update([], 11);
  expect(headAt(0).y).toBeLessThan(0.5);
  expect(headAt(0).x).toBeGreaterThan(6);
  figures.update(new Array<Enemy>(crowdCapacity).fill(walker), 11);
  expect(heads.count).toBe(crowdCapacity);
  figures.update([], 13);
  expect(heads.count).toBe(0);
});
