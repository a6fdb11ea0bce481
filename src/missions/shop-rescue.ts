import type { AccessGrid } from "../combat/access-grid";
import type { CompanionView } from "../combat/companion";
import type { Enemy } from "../combat/enemy";
import type { Sight } from "../combat/sight";
import type { Obstacle } from "../core/district-layout";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { EscortRecord } from "./escort";
import type { ObjectiveCard } from "./framework";
import { isMissionOpen } from "./framework";

export type ShopEntry = "quiet" | "force";

/** Emrick, locked in a stockroom that opens slowly and quietly or fast and loudly. */
export interface ShopRescueMission {
  door: Point;
  patient: EscortRecord;
  phase: "sealed" | "escort" | "complete";
  choice: ShopEntry | null;
  progress: number; // seconds of work on the lock
  wobbinWork: number; // seconds of help spent
  alarm: number; // seconds left
  alertIds: number[]; // the enemies that the alarm drew
}

export const shopRescueConfig = {
  quiet: 7,
  force: 2,
  radius: 0.9,
  threat: 3.2,
  alarm: 8,
  hear: 22,
  limit: 6,
  score: 750,
  assist: 2,
} as const;

export function isShopRescueOpen(shop: ShopRescueMission | undefined): boolean {
  return isMissionOpen(shop);
}

export function shopEntryPoints({ door }: ShopRescueMission): Record<ShopEntry, Point> {
  return { quiet: { x: door.x - 1.9, z: door.z + 2.6 }, force: { x: door.x + 1.9, z: door.z + 2.6 } };
}

/** Moves a stored, sealed stockroom off the far side of its building. */
export function relocateShopRescue(run: RunState, obstacles: readonly Obstacle[], access: AccessGrid): boolean {
  return notBuilt("relocateShopRescue", false);
}

export function shopAlarmTarget(run: RunState, enemy: Enemy): Point | null {
  return notBuilt("shopAlarmTarget", null);
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToShopCircuit(run: RunState, dt: number, access: CompanionView): boolean {
  return notBuilt("moveCompanionToShopCircuit", false);
}

export function shopRescueObjective(run: RunState, clear?: Sight): ObjectiveCard | null {
  return notBuilt("shopRescueObjective", null);
}

export function isValidShopRescue(value: unknown): value is ShopRescueMission {
  return notBuilt("isValidShopRescue", value === undefined);
}

export function updateShopRescue(this: WrackfenGame, dt: number): void {
  notBuilt("updateShopRescue");
}
