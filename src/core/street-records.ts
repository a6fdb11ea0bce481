import type { AccessGrid } from "../combat/access-grid";
import type { ObjectiveCard } from "../missions/framework";
import type { Obstacle } from "./district-layout";
import { isOneOf, isSetOf } from "./fields";
import type { WrackfenGame } from "./game";
import { notBuilt } from "./not-built";
import type { Point, RunState } from "./run-state";

export const recordIds = [
  "velloran-work-order",
  "quarro-receipt",
  "velloran-delivery",
  "quarro-bench",
  "velloran-log",
  "quarro-backup",
] as const;
export type RecordId = (typeof recordIds)[number];

/** Where a record hangs on its shop front, and where the hero stands to read it. */
export interface RecordSite {
  id: RecordId;
  panel: Point;
  stand: Point;
}

export function isRecordId(value: unknown): value is RecordId {
  return isOneOf(value, recordIds);
}

export function isValidRecordIds(value: unknown): value is RecordId[] {
  return isSetOf(value, recordIds.length, isRecordId);
}

export function mergeRecordIds(...lists: (readonly RecordId[] | undefined)[]): RecordId[] {
  return recordIds.filter((id) => lists.some((list) => list?.includes(id)));
}

export function recordSites(district: number, obstacles: readonly Obstacle[], access: AccessGrid): RecordSite[] {
  return notBuilt("recordSites", []);
}

export class RecordPickup {
  reset(): void {
    notBuilt("RecordPickup.reset");
  }

  guidance(run: RunState): ObjectiveCard | null {
    return notBuilt("RecordPickup.guidance", null);
  }
}

export function updateMemories(this: WrackfenGame, dt: number): void {
  notBuilt("updateMemories");
}
