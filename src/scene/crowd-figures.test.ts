/*
 * Reads the drawn crowd back from its instance buffers, with no renderer, to check size, colour,
 * the fall of the dead and the limit on figures. Each figure writes its parts in a fixed order, so
 * a slot number leads straight to its head.
 */
import { Color, InstancedMesh, Matrix4, Vector3 } from "three";
import { expect, test } from "vitest";
import type { Enemy } from "../combat/enemy";
import { CrowdFigures, crowdCapacity } from "./crowd-figures";

const walker: Enemy = { id: 1, kind: "walker", x: 5, z: 0, angle: 0, hp: 1, maxHp: 1, hit: 0, attack: 0, seed: 0 };

const spheresEach = 2; // the head, then the scalp

function crowd() {
  const figures = new CrowdFigures();
  // The head is the first part in the list, which makes the pool of spheres the first child.
  const [spheres] = figures.root.children.filter((pool) => pool instanceof InstancedMesh);
  return {
    figures,
    drawn: () => spheres.count / spheresEach,
    headAt: (slot: number) =>
      new Vector3().setFromMatrixPosition(spheres.getMatrixAt(spheresEach * slot, new Matrix4())),
    skinOf: (slot: number) => spheres.getColorAt(spheresEach * slot, new Color()),
  };
}

test("a figure has its kind's size, and pales while it is hit without losing its colour", () => {
  const { figures, skinOf, headAt } = crowd();
  figures.update([walker, { ...walker, kind: "boss" }, { ...walker, hit: 0.1 }], 0);
  expect(headAt(1).y / headAt(0).y).toBeCloseTo(3.3, 1);
  expect(skinOf(0).b).toBeLessThan(0.3);
  // A hit mixes in at most 0.16 of white, enough to see but far from washing out the skin.
  expect(skinOf(2).b).toBeGreaterThan(skinOf(0).b + 0.1);
  expect(skinOf(2).b).toBeLessThan(0.5);
});

test("the killed fall away from the hero, then go, and never push out the living", () => {
  const { figures, drawn, headAt } = crowd();
  figures.fell(walker, { x: 0, z: 0 }, 10);
  figures.update([], 11);
  expect(headAt(0).y).toBeLessThan(0.5);
  // The hero stands at x = 0 and the walker at 5, so it is thrown 0.7 further out, in units of its
  // size, and lies with its head pointing away.
  expect(headAt(0).x).toBeGreaterThan(6);
  figures.update(new Array<Enemy>(crowdCapacity).fill(walker), 11);
  // The body is still kept at this time, but 350 living leave it no slot.
  expect(drawn()).toBe(crowdCapacity);
  figures.update([], 13);
  // Three seconds after the death is past the 2.4 s that a body stays.
  expect(drawn()).toBe(0);
});
