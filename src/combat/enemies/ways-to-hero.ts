import type { Point } from "../../core/geometry";
import type { AccessGrid } from "../../core/street/access-grid";
import { type Obstacle, townEdge } from "../../core/street/district-layout";
import type { EnemyKind } from "../../core/tables";
import { bodyRadius, type Enemy } from "./enemy";

/** The room that a walker needs to pass an obstacle. */
export const walkingMargin = 0.38; // m

const wayConfig = {
  lasting: 0.5, // s
  spacing: 0.5, // m between two places
  wallGap: 0.2, // m: less than any body's radius, so that one pressed to a wall finds its place
  astray: 4, // places; so far one can squeeze itself into a gap
  lookAhead: 40, // places
  stride: 4, // places; of those ahead, only every fourth is tested for a clear line
} as const;

const street: Obstacle = { x: 0, z: 0, w: 2 * townEdge, d: 2 * townEdge };
const middle = Math.ceil(street.w / 2 / wayConfig.spacing);
const size = 2 * middle + 1;
/** Neighbouring places take turns with the two orders: so a way runs aslant, and not in two long legs. */
const stepOffsets = [
  [1, -1, size, -size],
  [size, -size, 1, -1],
] as const;
const unreached = -1;
const queue = new Uint16Array(size * size);
const point: Point = { x: 0, z: 0 };

/** Who has room in a place. */
const room = { nobody: 0, hero: 1, enemy: 2 } as const;

function lineAt(coordinate: number, round = Math.round): number {
  return round(coordinate / wayConfig.spacing) + middle;
}

function coordinateOf(line: number): number {
  return (line - middle) * wayConfig.spacing;
}

/** Answers one record, which the next call overwrites. */
function pointAt(place: number): Point {
  point.x = coordinateOf(place % size);
  point.z = coordinateOf(Math.floor(place / size));
  return point;
}

/** The ways to the hero for one kind: a broad one doesn't fit through every gap. */
export class WaysToHero {
  readonly steps = new Int16Array(size * size); // to him
  readonly margin: number; // m
  private readonly rooms = new Uint8Array(size * size);
  private readonly onward = new Uint16Array(size * size); // the next place on the way
  private grid: AccessGrid | undefined;
  private start = unreached; // the hero's place at the last search
  private searchedAt = -Infinity; // s

  constructor(kind: EnemyKind) {
    this.margin = Math.max(walkingMargin, bodyRadius(kind));
  }

  isOutdated(grid: AccessGrid, now: number): boolean {
    return grid !== this.grid || now >= this.searchedAt + wayConfig.lasting;
  }

  update(grid: AccessGrid, hero: Point, now: number): void {
    const start = lineAt(hero.z) * size + lineAt(hero.x);
    this.searchedAt = now;
    if (grid === this.grid && start === this.start) return; // a wall that comes or goes brings a new grid
    if (grid !== this.grid) this.survey(grid);
    this.start = start;
    this.search(start);
  }

  private survey(grid: AccessGrid): void {
    this.grid = grid;
    this.rooms.fill(room.nobody);
    this.mark(street, -wayConfig.wallGap, room.hero);
    this.mark(street, -this.margin, room.enemy);
    for (const box of grid.obstacles) this.mark(box, this.margin, room.hero);
    for (const box of grid.obstacles) this.mark(box, wayConfig.wallGap, room.nobody);
    for (const box of grid.obstacles) {
      for (const other of grid.obstacles) {
        this.markGap(grid, box, other, "x");
        this.markGap(grid, box, other, "z");
      }
    }
  }

  private mark({ x, z, w, d }: Obstacle, margin: number, kind: number): void {
    const left = lineAt(x - w / 2 - margin, Math.ceil);
    const right = lineAt(x + w / 2 + margin, Math.floor);
    const last = lineAt(z + d / 2 + margin, Math.floor);
    for (let row = lineAt(z - d / 2 - margin, Math.ceil); row <= last; row++) {
      this.rooms.fill(kind, row * size + left, row * size + right + 1);
    }
  }

  /** A gap that the kind just fits through may lie between two lines of places: then the nearer line stands for it. */
  private markGap(grid: AccessGrid, box: Obstacle, next: Obstacle, along: "x" | "z"): void {
    const [length, across, depth] = along === "x" ? (["w", "z", "d"] as const) : (["d", "x", "w"] as const);
    const near = box[across] + box[depth] / 2;
    const far = next[across] - next[depth] / 2;
    if (far - near < 2 * this.margin || far - near > 2 * this.margin + wayConfig.spacing) return;
    const first = Math.max(box[along] - box[length] / 2, next[along] - next[length] / 2) - this.margin;
    const last = Math.min(box[along] + box[length] / 2, next[along] + next[length] / 2) + this.margin;
    const spot = { x: (near + far) / 2, z: (near + far) / 2 };
    for (let line = lineAt(first, Math.floor); line <= lineAt(last, Math.ceil); line++) {
      spot[along] = coordinateOf(line);
      if (grid.clearRoute(spot, spot, this.margin)) this.rooms[lineAt(spot.z) * size + lineAt(spot.x)] = room.enemy;
    }
  }

  /** From the hero out of the gap that he may be in, and from there on to wherever the kind fits. */
  private search(start: number): void {
    const { rooms, steps, onward } = this;
    steps.fill(unreached);
    steps[start] = 0;
    onward[start] = 0;
    queue[0] = start;
    let needed: number = room.hero;
    for (let head = 0, tail = 1; head < tail; head++) {
      const place = queue[head];
      if (rooms[place] === room.enemy) needed = room.enemy;
      const offsets = stepOffsets[place % 2];
      // A quarter quicker than `for…of`.
      for (let way = 0; way < offsets.length; way++) {
        const next = place + offsets[way];
        if (steps[next] !== unreached || rooms[next] < needed) continue;
        steps[next] = steps[place] + 1;
        onward[next] = place;
        queue[tail++] = next;
      }
    }
  }

  /** The nearest place with room for the enemy and a way to the hero. */
  placeOf(grid: AccessGrid, enemy: Enemy): number | undefined {
    const { astray, wallGap } = wayConfig;
    const centre = lineAt(enemy.z) * size + lineAt(enemy.x);
    if (this.isOnWay(centre)) return centre;
    let nearest: number | undefined;
    let least = Infinity;
    for (let row = -astray; row <= astray; row++) {
      for (let column = -astray; column <= astray; column++) {
        const place = centre + row * size + column;
        if (!this.isOnWay(place)) continue;
        const spot = pointAt(place);
        const squared = (spot.x - enemy.x) ** 2 + (spot.z - enemy.z) ** 2;
        if (squared >= least || !grid.clearRoute(enemy, spot, wallGap)) continue;
        least = squared;
        nearest = place;
      }
    }
    return nearest;
  }

  private isOnWay(place: number): boolean {
    return this.rooms[place] === room.enemy && this.steps[place] !== unreached;
  }

  /** The farthest point on the way that the enemy can walk straight to; nothing when only the hero is left. */
  lookAhead(grid: AccessGrid, enemy: Enemy, from: number): Point | undefined {
    let farthest: number | undefined;
    let place = this.onward[from];
    for (let ahead = 0; ahead < wayConfig.lookAhead && this.rooms[place] === room.enemy; ahead++) {
      if (ahead % wayConfig.stride === 0) {
        if (farthest !== undefined && !grid.clearRoute(enemy, pointAt(place), this.margin)) break;
        farthest = place;
      }
      place = this.onward[place];
    }
    return farthest === undefined ? undefined : pointAt(farthest);
  }
}
