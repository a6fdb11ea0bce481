// The run record's rules call this, and nearly every file imports those: import only types here, or a cycle arises.
import type { PlayerVehicle } from "./vehicles";

/** The share of the wear that a reinforced ride takes. */
export const reinforcedWear = 0.85;

export function wearVehicle(vehicle: PlayerVehicle, amount: number): void {
  if (!Number.isFinite(amount) || amount <= 0) return;
  vehicle.armor = Math.max(0, vehicle.armor - amount * (vehicle.reinforced ? reinforcedWear : 1));
}
