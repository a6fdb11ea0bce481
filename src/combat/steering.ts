import type { Obstacle } from "../core/district-layout";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";

/** Finds the obstacle beside a point without walking the whole list. */
export class NavigationNeighborhood {
  readonly margin: number;

  constructor(obstacles: readonly Obstacle[], margin = 2) {
    this.margin = margin;
  }

  first(x: number, z: number): Obstacle | undefined {
    return notBuilt("NavigationNeighborhood.first", undefined);
  }
}

/** The corners by which enemies walk round an obstacle. */
export class ObstacleDetours {
  nearest(
    obstacle: Obstacle,
    from: Point,
    to: Point,
    wallDistance: (x1: number, z1: number, x2: number, z2: number) => number,
  ): Point | undefined {
    return notBuilt("ObstacleDetours.nearest", undefined);
  }
}
