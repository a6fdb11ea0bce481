import type { Object3D } from "three";
import { notBuilt } from "../../core/not-built";

export function animateRoadCar(
  model: Object3D,
  dt: number,
  speed: number,
  turretYaw: number,
  turnRate = 0,
  reduced = false,
): void {
  notBuilt("animateRoadCar");
}

export function animateClassicVehicle(
  model: Object3D,
  dt: number,
  speed: number,
  turretYaw: number,
  riderVisible = true,
  turnRate = 0,
  armor = 1,
  reduced = false,
): void {
  notBuilt("animateClassicVehicle");
}

export function animateHeavyVehicle(
  model: Object3D,
  dt: number,
  speed: number,
  forward: number,
  turnRate: number,
  turretYaw: number,
  recoil: number,
  reduced: boolean,
): void {
  notBuilt("animateHeavyVehicle");
}
