import { type Point, planarDistance } from "../../core/geometry";
import type { Obstacle } from "../../core/street/district-layout";

const neighborhoodCellSize = 8; // m
const detourConfig = { nearby: 2, cornerGap: 1.4, sightSlack: 0.1 } as const; // m

function cellOf(coordinate: number): number {
  return Math.floor(coordinate / neighborhoodCellSize);
}

/** The first of the boxes that lies within the margin of the point. */
export function firstBeside(
  boxes: readonly Obstacle[],
  x: number,
  z: number,
  margin: number = detourConfig.nearby,
): Obstacle | undefined {
  for (const box of boxes) {
    if (Math.abs(x - box.x) < box.w / 2 + margin && Math.abs(z - box.z) < box.d / 2 + margin) return box;
  }
}

/** Finds the obstacle beside a point without walking the whole list. */
export class NavigationNeighborhood {
  private readonly rows = new Map<number, Map<number, Obstacle[]>>();

  constructor(
    obstacles: readonly Obstacle[],
    private readonly margin: number = detourConfig.nearby,
  ) {
    for (const box of obstacles) this.enter(box);
  }

  first(x: number, z: number): Obstacle | undefined {
    const boxes = this.rows.get(cellOf(z))?.get(cellOf(x));
    return boxes && firstBeside(boxes, x, z, this.margin);
  }

  private enter(box: Obstacle): void {
    const halfX = box.w / 2 + this.margin;
    const halfZ = box.d / 2 + this.margin;
    for (let row = cellOf(box.z - halfZ); row <= cellOf(box.z + halfZ); row++) {
      const columns = this.rows.get(row) ?? new Map<number, Obstacle[]>();
      this.rows.set(row, columns);
      for (let column = cellOf(box.x - halfX); column <= cellOf(box.x + halfX); column++) {
        columns.set(column, [...(columns.get(column) ?? []), box]);
      }
    }
  }
}

/** The corners by which enemies walk round an obstacle. */
export class ObstacleDetours {
  private readonly corners = new WeakMap<Obstacle, readonly Point[]>();

  /** Of the corners in sight, the one that makes the shortest way to the goal. */
  nearest(
    obstacle: Obstacle,
    from: Point,
    to: Point,
    wallDistance: (x1: number, z1: number, x2: number, z2: number) => number,
  ): Point | undefined {
    let best: Point | undefined;
    let shortest = Infinity;
    for (const corner of this.cornersOf(obstacle)) {
      const toCorner = planarDistance(from, corner);
      const way = toCorner + planarDistance(corner, to);
      if (way >= shortest) continue;
      if (wallDistance(from.x, from.z, corner.x, corner.z) < toCorner - detourConfig.sightSlack) continue;
      shortest = way;
      best = corner;
    }
    return best;
  }

  private cornersOf(box: Obstacle): readonly Point[] {
    const known = this.corners.get(box);
    if (known) return known;
    const halfX = box.w / 2 + detourConfig.cornerGap;
    const halfZ = box.d / 2 + detourConfig.cornerGap;
    const corners = [-halfZ, halfZ].flatMap((z) => [-halfX, halfX].map((x) => ({ x: box.x + x, z: box.z + z })));
    this.corners.set(box, corners);
    return corners;
  }
}
