import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Pickup, Point, RunState } from "../core/run-state";
import type { WeaponKind } from "../core/tables";
import type { ObjectiveCard } from "../missions/framework";
import type { AccessGrid } from "./access-grid";

/** The run times of the last deliveries; 0 means none yet. */
export interface FieldSupplies {
  weaponAt: number;
  medicalAt: number;
  cellAt: number;
  shieldAt?: number;
  rotation: number; // place in the heavy-ammunition rotation
}

type PickupTest = (pickup: Pickup) => boolean;
type RouteDistance = (pickup: Pickup) => number;

export function isOutOfAmmo(run: RunState): boolean {
  return notBuilt("isOutOfAmmo", false);
}

/** Tops up machine gun and rockets for the boss, and answers the new counts. */
export function grantBossReserves(run: RunState): { machinegun: number; rocket: number } {
  return notBuilt("grantBossReserves", { machinegun: 0, rocket: 0 });
}

export function stageFinaleAid(
  run: RunState,
  grid: AccessGrid,
  nextId: () => number,
  visible: (point: Point) => boolean,
): { kit: boolean; weapon?: WeaponKind } {
  return notBuilt("stageFinaleAid", { kit: false });
}

export function medicalObjective(
  run: RunState,
  reachable?: PickupTest,
  routeDistance?: RouteDistance,
): ObjectiveCard | undefined {
  return notBuilt("medicalObjective", undefined);
}

export function ammoSupplyTarget(
  run: RunState,
  reachable?: PickupTest,
  routeDistance?: RouteDistance,
): Pickup | undefined {
  return notBuilt("ammoSupplyTarget", undefined);
}

export function ammoObjective(
  run: RunState,
  reachable?: PickupTest,
  routeDistance?: RouteDistance,
): ObjectiveCard | undefined {
  return notBuilt("ammoObjective", undefined);
}

export function updateFieldSupplies(this: WrackfenGame, dt: number): void {
  notBuilt("updateFieldSupplies");
}
