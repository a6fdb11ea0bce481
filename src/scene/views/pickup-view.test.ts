import { Matrix4 } from "three";
import { expect, test, vi } from "vitest";
import { stubCanvas } from "../../../tests/blank-canvas";
import type { Pickup } from "../../core/run-state";
import { PickupView } from "./pickup-view";

test("only the two nearest pickups are labelled, even on one spot, and far beacons are off", () => {
  stubCanvas();
  const view = new PickupView();
  const pickups = [4, 2, 3, 3, 17].map((x, id): Pickup => ({ id, kind: "shotgun", x, z: 0, age: 0 }));
  view.update(pickups, { x: 0, z: 0 }, 0, false);
  const shown = [...view.shown.values()];
  expect(shown.map(({ label }) => label.visible)).toEqual([false, true, true, false, false]);
  const { count, mesh } = view.beacons;
  const beaconX = (slot: number) => mesh.getMatrixAt(slot, new Matrix4()).elements[12];
  expect(Array.from({ length: count }, (_, slot) => beaconX(slot))).toEqual([4, 2, 3, 3]);
});

test("a supply paints its sign only if it is the first of its kind", () => {
  stubCanvas();
  const paint = vi.spyOn(document, "createElement");
  const view = new PickupView();
  const drop = (id: number, kind: Pickup["kind"]) => {
    view.update([{ id, kind, x: 0, z: 0, age: 0 }], { x: 0, z: 0 }, 0, false);
    return paint.mock.calls.length;
  };
  const first = drop(1, "bomb");
  expect(drop(2, "bomb")).toBe(first);
  expect(drop(3, "grenade")).toBeGreaterThan(first);
});
