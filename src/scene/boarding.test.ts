import { Group } from "three";
import { expect, test } from "vitest";
import { stubCanvas } from "../../tests/blank-canvas";
import { createHeadlessGame } from "../app/quiet/headless";
import { createVehicle } from "../combat/vehicles";
import { advanceBoarding, startBoarding } from "./boarding";
import { PickupView } from "./pickup-view";

test("a boarded vehicle starts as it was parked and ends under the hero", () => {
  stubCanvas();
  const { player } = createHeadlessGame({}).state;
  Object.assign(player, { x: 1, z: 1, angle: 2, vehicle: createVehicle("tank", 0) });
  const view = new PickupView();
  view.update([{ id: 1, kind: "mech", x: 1, z: 2, age: 0 }], player, 0, false);
  expect(startBoarding(view.root.children, player)).toBeUndefined();
  view.update([{ id: 2, kind: "tank", x: 4, z: 1, age: 0 }], player, 0, false);
  const boarding = startBoarding(view.root.children, player);
  const poses = [0, 1].map((dt) => {
    const model = new Group();
    model.rotation.y = player.angle;
    if (boarding) advanceBoarding(boarding, model, dt);
    return [model.position.x, model.rotation.y];
  });
  expect(poses).toEqual([
    [3, expect.closeTo(0)],
    [0, 2],
  ]);
});
