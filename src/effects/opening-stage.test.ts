/*
 * Checks the departure scene at chosen seconds: the ride distance, wheel turn, hand and camera
 * that follow from it, the beat names at their borders, and the restoring of a borrowed light. The
 * stage is driven only through update, so no frames have to be played in between.
 */
import { DirectionalLight, type Object3D, Vector3 } from "three";
import { expect, test, vi } from "vitest";
import { OpeningStage, openingBeat, tightenOpeningLight } from "./opening-stage";

const placeOf = (node: Object3D) => node.getWorldPosition(new Vector3());

test("the departing hero is in the saddle before he rides off, and the camera follows him", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {}); // no portrait loads here
  const stage = new OpeningStage();
  expect(stage.update(6, 16 / 9)).toMatchObject({ distance: 0, beat: "mount" });
  const start = placeOf(stage.camera);

  // The ride starts at 8.6 s, so 1.5 * (10 - 8.6)² = 2.94 m.
  const { distance, mount, beat } = stage.update(10, 16 / 9);
  expect([distance, mount, beat]).toEqual([expect.closeTo(2.94, 5), 1, "ride"]);
  expect(stage.bike.position.z).toBeCloseTo(2.94, 5);
  expect(stage.bike.getObjectByName("wheel")?.rotation.x).toBeCloseTo(2.94 / 0.45, 5);
  const palm = stage.rig.forearms[1].localToWorld(new Vector3(0, -0.34, 0));
  // The grip has travelled with the bike, hence the added 2.94; the palm may miss it by 6 cm.
  expect(palm.distanceTo(new Vector3(0.38, 1.38, 0.38 + 2.94))).toBeLessThan(0.06);
  stage.update(12, 16 / 9);
  expect(placeOf(stage.camera).z - stage.bike.position.z).toBeLessThan(-5); // behind him by then
  expect(start.z).toBeGreaterThan(0);

  await vi.waitFor(() => expect(stage.faceStatus).toBe("fallback"));
  stage.dispose();
  // A second dispose must do nothing.
  stage.dispose();
  expect(stage.root.parent).toBeNull();
});

test("a time outside the scene shows its first or last moment", () => {
  // An end time belongs to the next beat: 2.8 is already "approach".
  expect([-1, 2.8, 4.5, 7.5, 8.6, 99].map(openingBeat)).toEqual([
    "radio",
    "approach",
    "mount",
    "ignition",
    "ride",
    "ride",
  ]);
});

test("the street's light is as it was when the stage gives it back", () => {
  const light = new DirectionalLight(0xffffff, 3);
  light.position.set(1, 2, 3);
  light.updateMatrix();
  const before = light.toJSON();
  const restore = tightenOpeningLight(light);
  expect([light.intensity, light.shadow.camera.top]).toEqual([2.1, 4]);
  light.position.set(9, 9, 9);
  restore();
  light.updateMatrix();
  expect(light.toJSON()).toEqual(before);
});
