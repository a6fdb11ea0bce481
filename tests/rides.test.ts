import { expect, test } from "vitest";
import { createVehicle } from "../src/combat/vehicles/vehicles";
import { openDrawnStreet } from "./drawn-street";

test("a tank's belts run forwards as long as its hull does, and the next ride starts without a turn", async () => {
  const { game, graphics } = await openDrawnStreet({}, { width: 1280, height: 720 });
  const { player } = game.state;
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
