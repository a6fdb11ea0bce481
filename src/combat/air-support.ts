import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { AirTarget, Point } from "../core/run-state";
import type { Enemy } from "./enemy";

export interface FlightPose {
  x: number;
  y: number;
  z: number;
  angle: number;
  bank: number;
}

export const airSupportConfig = { gunshipDuration: 12, strikeDuration: 3, arrival: 0.8 } as const; // s

/** A line across the hero's line of fire, on the densest cluster or else the aim point. */
export function airStrikeAim(hero: Point, enemies: readonly Enemy[], aimPoint: Point): AirTarget {
  return notBuilt("airStrikeAim", { x: aimPoint.x, z: aimPoint.z, angle: 0 });
}

/** The strike's bombs with their fuses. */
export function bombLine(target: AirTarget): { x: number; z: number; time: number }[] {
  return notBuilt("bombLine", []);
}

export function gunshipPose(hero: Point, heliTime: number): FlightPose {
  return notBuilt("gunshipPose", { x: hero.x, y: 0, z: hero.z, angle: 0, bank: 0 });
}

export function strikePlanePose(target: AirTarget, planeTime: number): FlightPose {
  return notBuilt("strikePlanePose", { ...target, y: 0, bank: 0 });
}

export function updateAir(this: WrackfenGame, dt: number): void {
  notBuilt("updateAir");
}
