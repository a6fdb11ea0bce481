import { notBuilt } from "../core/not-built";
import type { VehicleKind } from "../core/tables";

export interface VehicleHandling {
  readonly accel: number; // m/s²
  readonly brake: number; // m/s²
  readonly grip: number; // 1/s: how fast a slide turns into the heading
  readonly turn: number; // rad/s
  readonly pitch: number; // scale of the body's sway
  readonly tone: number; // Hz of the engine drone
}

/** A velocity and a heading. */
export interface VehicleMotion {
  x: number;
  z: number;
  angle: number;
}

export interface MotorcycleMotion extends VehicleMotion {
  steering: number; // lean, -1 to 1
  speed: number;
}

const ponyCar: VehicleHandling = { accel: 29, brake: 40, grip: 10, turn: 6.8, pitch: 0.9, tone: 35 };

/** Only the road cars have a row: the motorcycle steers by its own rule, tank and mech follow the stick. */
export const vehicleHandling: Readonly<Partial<Record<VehicleKind, VehicleHandling>>> = {
  car: { accel: 22, brake: 36, grip: 9, turn: 6, pitch: 1, tone: 42 },
  mustang: ponyCar,
  darkhorse: ponyCar,
  bullitt: ponyCar,
  r8: { accel: 34, brake: 46, grip: 14, turn: 8, pitch: 0.6, tone: 58 },
  chevelle: { accel: 25, brake: 34, grip: 8, turn: 6, pitch: 1.1, tone: 32 },
  corvette: { accel: 31, brake: 42, grip: 12, turn: 7.5, pitch: 0.7, tone: 47 },
  caddy: { accel: 20, brake: 31, grip: 7, turn: 5.2, pitch: 1.25, tone: 29 },
};

export function stepVehicleHandling(
  kind: VehicleKind,
  angle: number,
  vx: number,
  vz: number,
  inputX: number,
  inputZ: number,
  topSpeed: number,
  dt: number,
): VehicleMotion {
  return notBuilt("stepVehicleHandling", { x: vx, z: vz, angle });
}

export function steerMotorcycle(
  angle: number,
  vx: number,
  vz: number,
  inputX: number,
  inputZ: number,
  topSpeed: number,
  dt: number,
): MotorcycleMotion {
  return notBuilt("steerMotorcycle", { x: vx, z: vz, angle, steering: 0, speed: 0 });
}
