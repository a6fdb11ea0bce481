import type { AccessGrid } from "../combat/access-grid";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";
import type { MarkerId, ObjectiveCard } from "./framework";

export interface GuidanceRoute {
  points: Point[]; // the hero first, the target last
  marker: MarkerId;
  distance: number; // whole metres along the streets
}

/** Leads the hero through the streets to the tracked objective. */
export class RescueNavigator {
  readonly streets: AccessGrid;

  constructor(streets: AccessGrid) {
    this.streets = streets;
  }

  update(time: number, hero: Point, card: ObjectiveCard | null): GuidanceRoute | null {
    return notBuilt("RescueNavigator.update", null);
  }

  clear(): void {
    notBuilt("RescueNavigator.clear");
  }
}

/** Remembers street distances to supplies until the hero has moved on. */
export class SupplyGuidanceRoutes {
  /** Metres; infinite for a point that can't be reached. */
  distance(access: AccessGrid, hero: Point, target: Point, time: number): number {
    return notBuilt("SupplyGuidanceRoutes.distance", Infinity);
  }
}
