import type { AccessGrid } from "../combat/access-grid";
import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { BlockedReason, ObjectiveCard } from "./framework";
import type { ResearchMission } from "./research";

/** The district's own job: fetch supplies, then defend a shelter or repair a power panel. */
export interface OperationMission {
  kind: "shelter" | "blackout";
  phase: "supplies" | "work" | "complete";
  supplies: Point;
  site: Point;
  progress: number; // seconds of work in this phase
  blocked: BlockedReason;
  announced?: true;
}

export const operationConfig = {
  unlock: 2, // wave index
  supplySeconds: 2,
  repairSeconds: 6,
  defendSeconds: 18,
  radius: 3,
  defendRadius: 5,
  threat: 3.5,
  score: 650,
} as const;

const operationTitles = [
  "Secure the street shelter",
  "Restore the factory grid",
  "Power the medical station",
  "Restore the lighthouse",
  "Defend the ranger refuge",
];

export function operationTarget(operation: OperationMission): Point {
  return operation.phase === "supplies" ? operation.supplies : operation.site;
}

/** The points that other missions keep away from. */
export function operationPoints({ operation }: RunState): Point[] {
  return operation && operation.phase !== "complete" ? [operation.supplies, operation.site] : [];
}

export function operationRadius(operation: OperationMission, district: number): number {
  return notBuilt("operationRadius", operationConfig.radius);
}

export function operationTitle(district: number): string {
  return operationTitles[district] ?? operationTitles[0];
}

export function planOperation(
  district: number,
  access: AccessGrid,
  avoid: readonly Point[] = [],
): OperationMission | undefined {
  return notBuilt("planOperation", undefined);
}

/** Fills the view so that the operation is drawn as a research site. */
export function operationGuidance(operation: OperationMission, view: ResearchMission): ResearchMission {
  return notBuilt("operationGuidance", view);
}

export function operationObjective(run: RunState): ObjectiveCard | null {
  return notBuilt("operationObjective", null);
}

export function isValidOperation(value: unknown): value is OperationMission {
  return notBuilt("isValidOperation", value === undefined);
}

export function updateOperation(this: WrackfenGame, dt: number): void {
  notBuilt("updateOperation");
}
