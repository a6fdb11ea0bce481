import type { Obstacle } from "../core/district-layout";
import { isNumberIn, isRecord } from "../core/fields";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { ObjectiveCard } from "../missions/framework";
import type { CompanionView } from "./companion";

/** How far the alley's gate is from being open. */
export interface Shortcut {
  progress: number; // seconds of repair
  open: boolean;
  discovered: boolean;
}

/** The alley's mouth. */
export interface ServiceAlleyLayout {
  x: number;
  z: number;
  width: number;
  backs: [number, number]; // the +x faces of its two buildings
}

export const shortcutConfig = {
  seconds: 4,
  powerRate: 2, // battery seconds for a second of repair
  opening: 2.4, // m
  threat: 7, // m
  decoded: 1, // signal stage needed
} as const;

export function createShortcut(): Shortcut {
  return { progress: 0, open: false, discovered: false };
}

export function isValidShortcut(value: unknown): value is Shortcut {
  return (
    isRecord(value) &&
    typeof value.discovered === "boolean" &&
    isNumberIn(value.progress, 0, value.discovered ? shortcutConfig.seconds : 0) &&
    value.open === (value.progress === shortcutConfig.seconds)
  );
}

export function findServiceAlley(obstacles: readonly Obstacle[]): ServiceAlleyLayout | undefined {
  return notBuilt("findServiceAlley", undefined);
}

/** While the alley is closed, the last box is its gate. */
export function serviceAlleyWalls(layout: ServiceAlleyLayout, open: boolean): Obstacle[] {
  return notBuilt("serviceAlleyWalls", []);
}

/** The panel on the hero's side of the gate, and where to stand for it. */
export function shortcutPanel(layout: ServiceAlleyLayout, hero: Point): { panel: Point; stand: Point } {
  const side = hero.x < layout.x ? -1 : 1;
  return {
    panel: { x: layout.x + 0.28 * side, z: layout.z - 1.5 },
    stand: { x: layout.x + 1.2 * side, z: layout.z - 0.3 },
  };
}

/** Answers nothing when the companion isn't on this job. */
export function repairShortcut(
  run: RunState,
  layout: ServiceAlleyLayout | undefined,
  dt: number,
  tools: CompanionView,
): "approach" | "working" | "opened" | undefined {
  return notBuilt("repairShortcut", undefined);
}

export function shortcutGuidance(
  run: RunState,
  layout: ServiceAlleyLayout | undefined,
  working: boolean,
): ObjectiveCard | null {
  return notBuilt("shortcutGuidance", null);
}
