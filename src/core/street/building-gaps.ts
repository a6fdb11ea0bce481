import type { Obstacle } from "./district-layout";

const narrowestBuilding = 10; // m

/** The building centred on a point, where the district has one. */
export function buildingAt(obstacles: readonly Obstacle[], x: number, z: number): Obstacle | undefined {
  return obstacles.find((box) => box.x === x && box.z === z && box.w > narrowestBuilding);
}

export function overlaps(a: Obstacle, b: Obstacle): boolean {
  return Math.abs(a.x - b.x) < (a.w + b.w) / 2 && Math.abs(a.z - b.z) < (a.d + b.d) / 2;
}
