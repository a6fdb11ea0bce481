import { expect, test } from "vitest";
import { soak } from "./soak";

test.each([0, 1, 2, 3, 4])("fifty busy seconds in district %i can be stored and continued", async (district) => {
  const { met } = await soak(district, 50, 2);
  expect([...met]).toEqual(expect.arrayContaining(["weaponRack", "groundFire", "fieldSupplies"]));
});
