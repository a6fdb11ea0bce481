import { Vector3 } from "three";
import { expect, test } from "vitest";
import { createVehicle } from "../src/combat/vehicles/vehicles";
import type { ConvoyMission } from "../src/missions/rescues/convoy-road";
import { drawnPose } from "./drawn";
import { openDrawnStreet } from "./drawn-street";

const { game, graphics } = await openDrawnStreet({}, { width: 1280, height: 720 });
const { player } = game.state;

test("a tank's belts run forwards as long as its hull does, and the next ride starts without a turn", () => {
  const driveEast = (frames: number) => {
    for (let frame = 0; frame < frames; frame++) {
      player.x += 0.08;
      graphics.renderPlayer(player, 1 / 60, true);
    }
  };
  player.vehicle = createVehicle("tank", 0);
  player.angle = Math.PI / 2;
  driveEast(30);
  player.angle = -Math.PI / 2; // at a target behind him
  driveEast(15);
  expect(graphics.motion.forward).toBeGreaterThan(1);

  player.vehicle = createVehicle("motorcycle", 0);
  driveEast(2);
  expect(graphics.hero.ride?.model.getObjectByName("motorcycle-steering")?.rotation.y).toBeCloseTo(0);
});

test.each([
  ["at its far side", -1.8, 0, true],
  ["before its bonnet", 0, -3, true],
  ["at its near side", 1.8, 0, false],
  ["behind its tail", 0, 3, false],
])("the convoy's transport is seen through only where it hides the hero: %s", (_where, aside, along, opens) => {
  const route: ConvoyMission["route"] = [
    { x: 0, z: 27 },
    { x: 0, z: 0 },
  ];
  const at = { x: 0, z: 14, angle: Math.PI };
  graphics.renderConvoy({ phase: "escort", ...at, route, next: 1, progress: 0, blocked: "" }, 0);
  graphics.draw();
  Object.assign(player, { x: at.x + aside, z: at.z + along, vehicle: null });
  for (let frame = 0; frame < 60; frame++) graphics.renderPlayer(player, 1 / 30, false);
  expect(graphics.transportCutaway.uniforms.cutStrength.value > 0.5).toBe(opens);
});

test("the gunship's shots begin at its guns, but where it flies over the camera none crosses the picture as a broad bar", () => {
  const { camera, support, layers } = graphics;
  const { x, y, z } = camera.position;
  const shotFrom = (above: number) => {
    support.helicopter.position.set(x, y + above, z);
    graphics.clearEffects();
    graphics.airTracer({ x: player.x, y: 1, z: player.z });
    layers.feedback.update(0, false);
    return new Vector3(0, 0, -0.5).applyMatrix4(drawnPose(layers.feedback.tracers.mesh).matrix);
  };
  expect(shotFrom(-12).y).toBeCloseTo(y - 12.75);
  expect(shotFrom(5).applyMatrix4(camera.matrixWorldInverse).z).toBeLessThan(-4.9);
});
