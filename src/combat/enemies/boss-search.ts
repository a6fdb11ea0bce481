import { type Point, planarDistance } from "../../core/geometry";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import { bodyRadius, type Enemy } from "./enemy";
import { walkingMargin } from "./hero-search";

const searchConfig = {
  every: 0.5, // s
  patience: 2, // s without coming nearer
  spacing: 0.5, // m between two places: the walking grid's cells miss gaps that the boss just fits through
  wallGap: 0.2, // m: the place nearest to a hero who leans on a wall is never inside it
  atHand: 3, // m; this near he reaches into a gap instead of walking round it
  astray: 4, // places; so far he can squeeze himself into a gap
} as const;

const street: Obstacle = { x: 0, z: 0, w: 97, d: 97 }; // between the boundary walls
const middle = Math.ceil(street.w / 2 / searchConfig.spacing);
const size = 2 * middle + 1;
const stepOffsets = [1, -1, size, -size] as const;
const unreached = -1;
const ownRoom = bodyRadius("boss");

/** Who has room in a place. */
const room = { nobody: 0, hero: 1, boss: 2 } as const;

function lineAt(coordinate: number, round = Math.round): number {
  return round(coordinate / searchConfig.spacing) + middle;
}

/** Leads the boss on when he is stuck: he doesn't fit through every gap that the horde takes. Not saved. */
export class BossSearch {
  private readonly rooms = new Uint8Array(size * size);
  private readonly steps = new Int16Array(size * size); // to the hero
  private readonly onward = new Uint16Array(size * size); // the next place on the way to him
  private readonly queue = new Uint16Array(size * size);
  private readonly point: Point = { x: 0, z: 0 };
  private grid: AccessGrid | undefined;
  private age = 0; // seconds since the last search
  private nearest = Infinity; // the fewest steps that he has been from the hero
  private stalled = 0; // seconds since then

  /** Where the boss should walk next; nothing while he gets on by himself. */
  waypoint(grid: AccessGrid, boss: Enemy, hero: Point, dt: number): Point | undefined {
    if (grid !== this.grid) this.survey(grid);
    this.age += dt;
    const due = this.age >= searchConfig.every;
    if (due) this.search(hero);
    const stuck = this.stalled >= searchConfig.patience;
    if (!due && !stuck) return;
    const place = this.placeOf(boss);
    const margin = planarDistance(boss, hero) < searchConfig.atHand ? walkingMargin : ownRoom;
    if (place === undefined || grid.clearRoute(boss, hero, margin)) {
      this.nearest = Infinity;
      this.stalled = 0;
      return;
    }
    if (stuck) return this.lookAhead(grid, boss, hero, place);
    this.stalled = this.steps[place] < this.nearest ? 0 : this.stalled + searchConfig.every;
    this.nearest = Math.min(this.nearest, this.steps[place]);
  }

  private survey(grid: AccessGrid): void {
    this.grid = grid;
    this.age = searchConfig.every;
    this.rooms.fill(room.nobody);
    this.mark(street, -searchConfig.wallGap, room.hero);
    this.mark(street, -ownRoom, room.boss);
    for (const box of grid.obstacles) this.mark(box, ownRoom, room.hero);
    for (const box of grid.obstacles) this.mark(box, searchConfig.wallGap, room.nobody);
  }

  private mark({ x, z, w, d }: Obstacle, margin: number, kind: number): void {
    const left = lineAt(x - w / 2 - margin, Math.ceil);
    const right = lineAt(x + w / 2 + margin, Math.floor);
    const last = lineAt(z + d / 2 + margin, Math.floor);
    for (let row = lineAt(z - d / 2 - margin, Math.ceil); row <= last; row++) {
      this.rooms.fill(kind, row * size + left, row * size + right + 1);
    }
  }

  /** From the hero out of the gap that he may be in, and from there on to wherever the boss fits. */
  private search(hero: Point): void {
    const { rooms, steps, onward, queue } = this;
    this.age = 0;
    steps.fill(unreached);
    const start = lineAt(hero.z) * size + lineAt(hero.x);
    steps[start] = 0;
    onward[start] = 0;
    queue[0] = start;
    let needed: number = room.hero;
    for (let head = 0, tail = 1; head < tail; head++) {
      const place = queue[head];
      if (rooms[place] === room.boss) needed = room.boss;
      for (const offset of stepOffsets) {
        const next = place + offset;
        if (rooms[next] < needed || steps[next] !== unreached) continue;
        steps[next] = steps[place] + 1;
        onward[next] = place;
        queue[tail++] = next;
      }
    }
  }

  /** The nearest place with room for him and a way to the hero. */
  private placeOf(boss: Point): number | undefined {
    const { astray } = searchConfig;
    const centre = lineAt(boss.z) * size + lineAt(boss.x);
    let nearest: number | undefined;
    let least = Infinity;
    for (let row = -astray; row <= astray; row++) {
      for (let column = -astray; column <= astray; column++) {
        const place = centre + row * size + column;
        if (this.rooms[place] !== room.boss || this.steps[place] === unreached) continue;
        const distance = planarDistance(boss, this.pointAt(place));
        if (distance >= least) continue;
        least = distance;
        nearest = place;
      }
    }
    return nearest;
  }

  /** The farthest place on his way that he can walk straight to; from the last one he makes for the hero himself. */
  private lookAhead(grid: AccessGrid, boss: Point, hero: Point, from: number): Point {
    let goal: number | undefined;
    for (let place = this.onward[from]; this.rooms[place] === room.boss; place = this.onward[place]) {
      if (goal !== undefined && !grid.clearRoute(boss, this.pointAt(place), ownRoom)) break;
      goal = place;
    }
    return goal === undefined ? hero : this.pointAt(goal);
  }

  private pointAt(place: number): Point {
    this.point.x = ((place % size) - middle) * searchConfig.spacing;
    this.point.z = (Math.floor(place / size) - middle) * searchConfig.spacing;
    return this.point;
  }
}
