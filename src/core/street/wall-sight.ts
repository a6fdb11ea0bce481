import type { Obstacle } from "./district-layout";

/** Where a ray met a wall; `hit` only when that wall takes bullet marks. */
export interface ShotSurface {
  hit: boolean;
  x: number;
  z: number;
  nx: number;
  nz: number;
}

/** Sight through the street. Every wall is an axis-aligned box, so a ray is plain arithmetic. */
export class WallSight {
  private walls: readonly (Obstacle & { source: Obstacle })[] = [];

  setWalls(walls: readonly Obstacle[]): void {
    // Copied into one shape (ARCHITECTURE.md).
    this.walls = walls.map((source) => ({ x: source.x, z: source.z, w: source.w, d: source.d, source }));
  }

  /** Metres to the first wall, or the whole length; a ray that starts inside a box doesn't hit it. */
  distance(x1: number, z1: number, x2: number, z2: number, surface?: ShotSurface, ignored?: Obstacle): number {
    if (surface) surface.hit = false;
    const dx = x2 - x1;
    const dz = z2 - z1;
    const length = Math.sqrt(dx * dx + dz * dz);
    if (length < 0.001) return length;

    let nearest = 1;
    for (const wall of this.walls) {
      // Along an axis that the ray doesn't move on, these are infinite: of opposite sign inside the slab only.
      const left = (wall.x - wall.w / 2 - x1) / dx;
      const right = (wall.x + wall.w / 2 - x1) / dx;
      const enterX = Math.min(left, right);
      const leaveX = Math.max(left, right);
      if (enterX >= nearest || leaveX < 0 || wall.source === ignored) continue;
      const back = (wall.z - wall.d / 2 - z1) / dz;
      const front = (wall.z + wall.d / 2 - z1) / dz;
      const enter = Math.max(enterX, Math.min(back, front));
      if (!(enter >= 0 && enter < nearest && enter <= Math.min(leaveX, Math.max(back, front)))) continue;
      nearest = enter;
      if (!surface) continue;
      surface.hit = wall.source.bulletMarks === true;
      surface.x = x1 + dx * enter;
      surface.z = z1 + dz * enter;
      surface.nx = enter === enterX ? -Math.sign(dx) : 0;
      surface.nz = enter === enterX ? 0 : -Math.sign(dz);
    }
    return length * nearest;
  }
}
