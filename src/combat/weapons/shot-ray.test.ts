import { expect, test, vi } from "vitest";
import { createEmptyStreet, standEnemy } from "../../../tests/empty-street";

test.each([
  { weapon: "rifle", drumAt: 3, hazardAt: 7, hit: ["drum"] },
  { weapon: "rifle", drumAt: 7, hazardAt: 3, hit: ["hazard"] },
  { weapon: "rifle", drumAt: 7, hazardAt: 9, hit: ["walker"] },
  { weapon: "shotgun", drumAt: 3, hazardAt: 7, hit: ["drum"] },
  { weapon: "plasma", drumAt: 3, hazardAt: 7, hit: ["walker", "drum", "hazard"] },
  { weapon: "flamethrower", drumAt: 3, hazardAt: 7, hit: ["drum", "walker", "hazard"] },
] as const)("props shield a walker at 5 m from bullets only, and a drum is hit once a shot: %j", (shot) => {
  const game = createEmptyStreet();
  const run = game.state;
  Object.assign(run.player, { x: 0, z: 0, angle: 0, weapon: shot.weapon, ammo: 9 });
  game.wallSight.setWalls([]);
  standEnemy(game, "walker", { x: 0, z: 5 });
  run.fuelDrums = [{ id: 0, x: 0, z: shot.drumAt, hp: 55, phase: "sealed", fuse: 0 }];
  run.scenery = { props: [{ id: 0, hp: 90, fuse: 0, spent: false }] };
  game.hazardSites = [{ id: 0, kind: "power", x: 0, z: shot.hazardAt, angle: 0, hp: 90, radius: 4 }];
  const hit: string[] = [];
  vi.spyOn(game, "damageWithWeapon").mockImplementation(() => hit.push("walker"));
  vi.spyOn(game, "damageDrum").mockImplementation(() => hit.push("drum"));
  vi.spyOn(game, "damageStreetHazard").mockImplementation(() => hit.push("hazard"));
  game.fire();
  game.fire();
  expect(hit).toEqual([...shot.hit, ...shot.hit]);
});
