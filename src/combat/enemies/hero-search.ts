import { type Point, planarDistance } from "../../core/geometry";
import { type AccessGrid, gridSize, stepOffsets } from "../../core/street/access-grid";
import type { Enemy } from "./enemy";

/** The room that a walker needs to pass an obstacle. */
export const walkingMargin = 0.38; // m

const searchConfig = {
  every: 0.5, // s
  patience: 2, // s without coming nearer
  lookAhead: 3, // cells
  anchorMargin: 0.2, // m: less than any body's radius, so that one pressed to a wall finds its cell
} as const;
const unreached = -1;

/** How an enemy without a clear line to the hero is getting on. */
interface Chase {
  nearest: number; // the fewest cells that it has been from him
  stalled: number; // seconds since then
}

function cellUnder(grid: AccessGrid, point: Point): number | null {
  const cell = grid.index(Math.round(point.x), Math.round(point.z));
  const inGrid = Math.abs(point.x) < gridSize / 2;
  return inGrid && grid.reachable[cell] ? cell : grid.routeAnchor(point, searchConfig.anchorMargin);
}

/** Every cell's walking distance to the hero: leads on those whom steering by corners has left stuck. Not saved. */
export class HeroSearch {
  private readonly steps = new Int16Array(gridSize * gridSize);
  private readonly queue = new Int16Array(gridSize * gridSize);
  private readonly centres = new Array<Point | undefined>(gridSize * gridSize);
  private readonly chases = new WeakMap<Enemy, Chase>();
  private grid: AccessGrid | undefined;
  private age = 0; // seconds; 0 in the step of a search

  update(grid: AccessGrid, hero: Point, dt: number): void {
    this.age += dt;
    if (this.age < searchConfig.every && grid === this.grid) return;
    this.age = 0;
    this.grid = grid;
    this.steps.fill(unreached);
    const start = cellUnder(grid, hero);
    if (start !== null) this.flood(grid, start);
  }

  /** Where a stuck enemy should walk next; nothing for one that gets on by itself. */
  waypoint(enemy: Enemy, hero: Point): Point | undefined {
    const { grid } = this;
    const chase = this.chases.get(enemy);
    const stuck = chase !== undefined && chase.stalled >= searchConfig.patience;
    if (!grid || (!stuck && this.age > 0)) return;
    if (grid.clearRoute(enemy, hero, walkingMargin)) {
      this.chases.delete(enemy);
      return;
    }
    const cell = cellUnder(grid, enemy);
    if (cell === null || this.steps[cell] === unreached) return;
    if (stuck) return this.lookAhead(grid, enemy, hero, cell);
    if (chase && this.steps[cell] >= chase.nearest) chase.stalled += searchConfig.every;
    else this.chases.set(enemy, { nearest: this.steps[cell], stalled: 0 });
  }

  private centreOf(grid: AccessGrid, cell: number): Point {
    this.centres[cell] ??= grid.centre(cell);
    return this.centres[cell];
  }

  private flood({ links }: AccessGrid, start: number): void {
    const { steps, queue } = this;
    steps[start] = 0;
    queue[0] = start;
    for (let head = 0, tail = 1; head < tail; head++) {
      const cell = queue[head];
      for (let way = 0; way < stepOffsets.length; way++) {
        const next = cell + stepOffsets[way];
        if (!(links[cell] & (1 << way)) || steps[next] !== unreached) continue;
        steps[next] = steps[cell] + 1;
        queue[tail++] = next;
      }
    }
  }

  /** The farthest of the next cells that the enemy can walk straight to; nothing once it stands in the hero's. */
  private lookAhead(grid: AccessGrid, enemy: Enemy, { x, z }: Point, from: number): Point | undefined {
    const hero = { x, z }; // copied into one shape (ARCHITECTURE.md)
    let waypoint: Point | undefined;
    for (let ahead = 0, cell = from; ahead < searchConfig.lookAhead && this.steps[cell] > 0; ahead++) {
      cell = this.nextCell(grid, cell, hero);
      const centre = this.centreOf(grid, cell);
      if (waypoint && !grid.clearRoute(enemy, centre, walkingMargin)) break;
      waypoint = centre;
    }
    return waypoint;
  }

  /** Of the neighbours that are a step nearer, the one most in the hero's direction. */
  private nextCell(grid: AccessGrid, cell: number, hero: Point): number {
    let best = cell;
    let least = Infinity;
    for (let way = 0; way < stepOffsets.length; way++) {
      const next = cell + stepOffsets[way];
      if (!(grid.links[cell] & (1 << way)) || this.steps[next] >= this.steps[cell]) continue;
      const distance = planarDistance(this.centreOf(grid, next), hero);
      if (distance >= least) continue;
      least = distance;
      best = next;
    }
    return best;
  }
}
