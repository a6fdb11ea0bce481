import { Matrix4, Quaternion, Vector3 } from "three";
import { expect, test } from "vitest";
import { stubCanvas } from "../../../tests/blank-canvas";
import { ShelfBreakEffect } from "./shelf-break";

stubCanvas();

function heights({ fragments }: ShelfBreakEffect): number[] {
  const matrix = new Matrix4();
  return Array.from({ length: fragments.count }, (_, piece) => {
    fragments.getMatrixAt(piece, matrix);
    return new Vector3().setFromMatrixPosition(matrix).y;
  });
}

/** The height that a piece takes up. */
function thickness({ fragments }: ShelfBreakEffect, piece: number): number {
  const [matrix, turn, size] = [new Matrix4(), new Quaternion(), new Vector3()];
  fragments.getMatrixAt(piece, matrix);
  matrix.decompose(new Vector3(), turn, size);
  const axes = [new Vector3(size.x, 0, 0), new Vector3(0, size.y, 0), new Vector3(0, 0, size.z)];
  return axes.reduce((sum, axis) => sum + Math.abs(axis.applyQuaternion(turn).y), 0);
}

test("the kicked shelf flies to pieces in fire and smoke, lies flat in the end, and stands again for the next kick", () => {
  const effect = new ShelfBreakEffect();
  effect.update(0.05, false);
  expect([effect.shelf.visible, effect.fragments.count]).toEqual([true, 0]);
  effect.strike(false);
  for (let step = 0; step < 5; step++) effect.update(0.05, false);
  expect([effect.shelf.visible, effect.scorch.visible, effect.ring.visible]).toEqual([false, true, true]);
  expect([effect.clouds.count > 0, effect.flames.diagnostics().count > 0]).toEqual([true, true]);
  expect(heights(effect)).toHaveLength(20);
  expect(Math.min(...heights(effect))).toBeGreaterThan(0.4);
  effect.update(Number.NaN, false);
  for (let step = 0; step < 40; step++) effect.update(0.1, false);
  expect(Math.max(...heights(effect))).toBeLessThan(0.1);
  for (const piece of [0, 1, 2, 4]) expect(thickness(effect, piece)).toBeCloseTo(0.06);
  effect.reset();
  effect.update(0.05, false);
  expect([effect.shelf.visible, effect.scorch.visible, effect.fragments.count]).toEqual([true, false, 0]);
});

test("with reduced motion the pieces lie where they end from the first frame", () => {
  const effect = new ShelfBreakEffect();
  effect.strike(true);
  effect.update(0.02, true);
  const first = effect.fragments.instanceMatrix.array.slice();
  expect([effect.ring.visible, effect.clouds.count, effect.flames.diagnostics().count]).toEqual([false, 0, 0]);
  effect.update(0.1, true);
  expect(effect.fragments.instanceMatrix.array).toEqual(first);
});
