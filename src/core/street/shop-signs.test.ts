import { expect, test } from "vitest";
import { shopSignFor } from "./shop-signs";

test.each([
  [-23, -15, "VELLORAN AUTO"],
  [-38, -15, "Vobb's Hardware"],
  [-16, -39, "Simcoe Billiards"],
  [23, -15, "QUARRO HARDWARE"],
  [38, -15, "Rack & Cue"],
  [16, -39, "Skarn Patrol"],
  [-23, 15, "PHARMACY"],
  [-38, 15, "Ilvo"],
  [23, 15, "RIVERSIDE MARKET"],
  [38, 15, "RIVERSIDE MARKET"], // this building has no shop of its own
])("the door at (%i, %i) belongs to %s", (x, z, sign) => {
  expect(shopSignFor({ x, z })).toBe(sign);
});
