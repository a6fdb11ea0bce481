import { angleDifference, clampNumber } from "../../core/geometry";
import type { VehicleKind } from "../../core/tables";

interface VehicleHandling {
  readonly accel: number; // m/s²
  readonly brake: number; // m/s²
  readonly grip: number; // 1/s: how fast a slide turns into the heading
  readonly turn: number; // rad/s
  readonly pitch: number; // scale of the body's sway
  readonly tone: number; // Hz of the engine drone
}

/** A velocity and a heading. */
interface VehicleMotion {
  x: number;
  z: number;
  angle: number;
}

interface MotorcycleMotion extends VehicleMotion {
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

const steeringConfig = { longestStep: 0.05, deadZone: 0.08 } as const; // s, share of a full push
const leastThrottle = { car: 0.35, motorcycle: 0.22 } as const; // share of the speed kept while turning about
const bikeHandling = { accel: 20, brake: 36, turn: 5.4, turnLostAtSpeed: 2.1, fullLean: 0.65 } as const; // m/s², rad/s, rad

/** How hard the stick is pushed, 0 to 1; 0 inside its dead zone. */
function pushOf(inputX: number, inputZ: number): number {
  const push = Math.min(1, Math.hypot(inputX, inputZ));
  return push > steeringConfig.deadZone ? push : 0;
}

function approachSpeed(speed: number, target: number, engine: { accel: number; brake: number }, dt: number): number {
  return clampNumber(target, speed - engine.brake * dt, speed + engine.accel * dt);
}

/** A road car slides: its motion follows its heading only as fast as the tyres grip. */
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
  const handling = vehicleHandling[kind];
  const finite = Number.isFinite(angle + vx + vz + inputX + inputZ + topSpeed + dt);
  if (!handling || !finite || dt <= 0) return { x: vx, z: vz, angle };
  const step = Math.min(steeringConfig.longestStep, dt);
  const push = pushOf(inputX, inputZ);
  const offCourse = push > 0 ? angleDifference(Math.atan2(inputX, inputZ), angle) : 0;
  const heading = angle + clampNumber(offCourse, -handling.turn * step, handling.turn * step);
  const target = topSpeed * push * Math.max(leastThrottle.car, Math.cos(offCourse));
  const speed = approachSpeed(Math.hypot(vx, vz), target, handling, step);

  const grip = push > 0 ? 1 - Math.exp(-handling.grip * step) : 0; // a coasting car keeps its course
  return slide(vx, vz, heading, speed, grip);
}

/** Turns a motion into the heading as far as the tyres grip: 0 keeps its course, 1 follows at once. */
export function slide(vx: number, vz: number, angle: number, speed: number, grip: number): VehicleMotion {
  const course = Math.atan2(vx + (Math.sin(angle) * speed - vx) * grip, vz + (Math.cos(angle) * speed - vz) * grip);
  return { x: Math.sin(course) * speed, z: Math.cos(course) * speed, angle };
}

/**
 * The share of its top speed that a ride keeps while it scrapes along a wall. The wall turns its motion aside, and
 * without this the engine would speed up that slide, even with the nose straight against the bricks.
 */
export function scrapeShare(angle: number, vx: number, vz: number): number {
  const speed = Math.hypot(vx, vz);
  return speed > 0 ? Math.max(0, (Math.sin(angle) * vx + Math.cos(angle) * vz) / speed) : 1;
}

/** In the open the motorcycle never slides; it turns wider the faster it goes. */
export function steerMotorcycle(
  angle: number,
  vx: number,
  vz: number,
  inputX: number,
  inputZ: number,
  topSpeed: number,
  dt: number,
): MotorcycleMotion {
  const before = Math.hypot(vx, vz);
  if (!Number.isFinite(angle + before + inputX + inputZ + topSpeed + dt)) {
    return { x: vx, z: vz, angle, steering: 0, speed: before };
  }
  const step = clampNumber(dt, 0, steeringConfig.longestStep);
  const push = pushOf(inputX, inputZ);
  const offCourse = push > 0 ? angleDifference(Math.atan2(inputX, inputZ), angle) : 0;
  const turn = bikeHandling.turn - bikeHandling.turnLostAtSpeed * Math.min(1, before / Math.max(1, topSpeed));
  const heading = angle + clampNumber(offCourse, -turn * step, turn * step);
  const target = topSpeed * push * Math.max(leastThrottle.motorcycle, Math.cos(offCourse));
  const speed = approachSpeed(before, target, bikeHandling, step);
  const steering = clampNumber(offCourse / bikeHandling.fullLean, -1, 1);
  return { x: Math.sin(heading) * speed, z: Math.cos(heading) * speed, angle: heading, steering, speed };
}
