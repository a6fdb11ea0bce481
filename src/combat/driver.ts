import type { WrackfenGame } from "../core/game";
import type { HomeRole } from "../core/home-contacts";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { AllyCard } from "./allies";

/** The rescue network's car, which makes one covering pass a mission. */
export interface RescueDriver {
  owner?: "marrek";
  phase: "ready" | "warning" | "driving" | "spent";
  route: [Point, Point] | null;
  progress: number; // metres driven
  warning: number; // seconds left
  scan: number; // seconds
  blocked: boolean; // braking
  hitIds: number[];
}

export const driverConfig = {
  warning: 2.4, // s
  scan: 3, // s
  speed: 9, // m/s
  clearance: 2.85, // m
  length: 40, // m
  hits: 24,
  damage: 500,
} as const;

export function closestOnSegment(a: Point, b: Point, point: Point): Point {
  const dx = b.x - a.x;
  const dz = b.z - a.z;
  const along = ((point.x - a.x) * dx + (point.z - a.z) * dz) / (dx * dx + dz * dz || 1);
  const share = Math.max(0, Math.min(1, along));
  return { x: a.x + dx * share, z: a.z + dz * share };
}

export function driverPosition(driver: RescueDriver): Point | undefined {
  if (!driver.route) return;
  const [start, end] = driver.route;
  const share = driver.progress / driverConfig.length;
  return { x: start.x + (end.x - start.x) * share, z: start.z + (end.z - start.z) * share };
}

export function createDriver(contacts: readonly HomeRole[] = [], brothers = false): RescueDriver | undefined {
  return notBuilt("createDriver", undefined);
}

/** True when the convoy has just earned the driver. */
export function enableDriver(run: RunState): boolean {
  return notBuilt("enableDriver", false);
}

export function isValidDriver(value: unknown): value is RescueDriver {
  return notBuilt("isValidDriver", value === undefined);
}

export function driverCards(driver: RescueDriver | undefined): AllyCard[] {
  return notBuilt("driverCards", []);
}

export function updateDriver(this: WrackfenGame, dt: number): void {
  notBuilt("updateDriver");
}
