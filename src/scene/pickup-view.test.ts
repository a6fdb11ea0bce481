import { Matrix4, PerspectiveCamera } from "three";
import { expect, test } from "vitest";
import { stubCanvas } from "../../tests/blank-canvas";
import type { Pickup, Point } from "../core/run-state";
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

test("a label that would cover the hero stands beside him, and goes back over its crate", () => {
  stubCanvas();
  const view = new PickupView();
  const camera = new PerspectiveCamera(45, 16 / 9);
  camera.position.set(0, 18, 18);
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  const pickups: Pickup[] = [{ id: 1, kind: "health", x: 0.2, z: 1, age: 0 }];
  const asideFrom = (hero: Point) => {
    view.update(pickups, hero, 0, false);
    view.placeLabels(pickups, camera, hero, 1);
    return view.shown.get(1)?.label.position.x;
  };
  expect(asideFrom({ x: 0, z: 0 })).toBeGreaterThan(2);
  expect(asideFrom({ x: 4, z: 0 })).toBe(0);
});
