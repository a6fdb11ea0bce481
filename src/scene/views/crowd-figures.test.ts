import { Color, InstancedMesh, Matrix4, Vector3 } from "three";
import { expect, test } from "vitest";
import type { Enemy } from "../../combat/enemies/enemy";
import { CrowdFigures } from "./crowd-figures";

const walker: Enemy = { id: 1, kind: "walker", x: 5, z: 0, angle: 0, hp: 1, maxHp: 1, hit: 0, attack: 0, seed: 0 };

test("a figure has its kind's size, turns with its enemy and pales while it is hit", () => {
  const figures = new CrowdFigures();
  const [heads] = figures.root.children.filter((pool) => pool instanceof InstancedMesh);
  const headAt = (slot: number) => new Vector3().setFromMatrixPosition(heads.getMatrixAt(slot, new Matrix4()));
  const skinOf = (slot: number) => heads.getColorAt(slot, new Color());
  figures.update([walker, { ...walker, kind: "boss", angle: Math.PI / 2 }, { ...walker, hit: 0.1 }], 0);
  expect(headAt(1).y / headAt(0).y).toBeCloseTo(3.3);
  expect(headAt(0).x).toBe(5);
  expect(headAt(1).x).toBeGreaterThan(5.1);
  expect(skinOf(2).b).toBeGreaterThan(skinOf(0).b + 0.5);
  figures.update([], 1);
  expect(heads.count).toBe(0);
});
