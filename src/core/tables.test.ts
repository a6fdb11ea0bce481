import { expect, test } from "vitest";
import {
  isEnemyKind,
  isHostile,
  isPickupKind,
  isVehicleKind,
  isWeaponKind,
  pickupDisplay,
  vehicleFootprint,
} from "./tables";

test.each([3, null, "Mustang", "constructor", "toString", ["rifle"]])("%j is no kind of anything", (value) => {
  for (const isKind of [isWeaponKind, isEnemyKind, isVehicleKind, isPickupKind]) expect(isKind(value)).toBe(false);
});

test("weapons and other pickups are shown alike", () => {
  expect(pickupDisplay("machinegun")).toEqual({ label: "MACHINE GUN", icon: "Crosshair", color: "#f0d65a" });
  expect(pickupDisplay("tank").label).toBe("BATTLE TANK");
  expect(pickupDisplay("laser")).toBeUndefined();
});

test("a vehicle without a footprint of its own has the usual one", () => {
  expect(vehicleFootprint("motorcycle")).toEqual({ halfWidth: 0.48, halfLength: 1.46 });
  expect(vehicleFootprint("tank")).toEqual({ halfWidth: 1.12, halfLength: 2.3 });
});

test("neither the Warden nor the dead are hostile", () => {
  expect(isHostile({ kind: "walker" })).toBe(true);
  expect(isHostile({ kind: "boss", hp: 1 })).toBe(true);
  expect(isHostile({ kind: "walker", hp: 0 })).toBe(false);
  expect(isHostile({ kind: "founder", hp: 2600 })).toBe(false);
});
