import { expect, test } from "vitest";
import { createEmptyStreet } from "../../../tests/empty-street";
import { AccessGrid } from "../../core/street/access-grid";
import { findRingSite, firstOpenSpot } from "./sites";

test("a ring is placed ahead first, and turns away from walls and other missions", () => {
  const centre = { x: 0, z: 5 };
  const street = new AccessGrid([]);
  const kiosk = [{ x: 0, z: -9, w: 1, d: 1 }];
  expect(findRingSite(centre, street, [])).toEqual({ x: 0, z: -9 });
  expect(findRingSite(centre, new AccessGrid(kiosk), kiosk)).toEqual({ x: -10, z: -5 }); // the rim at (-5, -8) touches it
  expect(findRingSite(centre, street, [], [{ x: 0, z: -9 }])).toEqual({ x: -10, z: -5 });
  expect(findRingSite({ x: 70, z: 0 }, street, [])).toBeNull();
});

test.each([0, 1, 2, 3, 4])("district %i has room for a ring even when the hero's place has none", (district) => {
  const { supplyAccess, navigationObstacles } = createEmptyStreet({ district });
  const site = firstOpenSpot({ x: 70, z: 0 }, (spot) => findRingSite(spot, supplyAccess, navigationObstacles));
  expect(site && supplyAccess.route({ x: 0, z: 5 }, site)).not.toBeNull();
});
