import type { Point } from "../../core/geometry";
import type { AccessGrid } from "../../core/street/access-grid";
import type { EnemyKind } from "../../core/tables";
import type { Enemy } from "./enemy";
import { WaysToHero } from "./ways-to-hero";

const searchConfig = {
  every: 0.5, // s
  patience: 2, // s without headway
  headway: 3, // steps; who comes less near than that only slides along a wall
  corner: 0.5, // m; so near to a corner it is led to the next
} as const;

/** How an enemy is getting on. */
interface Chase {
  lookAt: number; // s; when it looks again
  nearest: number; // the fewest steps that it has been from the hero since it lost the clear line to him
  stalled: number; // seconds since then
  goal: Point | undefined; // where it is led: to the corner, or to the hero himself
  readonly corner: Point;
}

function isAt(enemy: Enemy, { x, z }: Point): boolean {
  return Math.abs(x - enemy.x) < searchConfig.corner && Math.abs(z - enemy.z) < searchConfig.corner;
}

/** Counts the time without headway. Whoever is stuck stays so until it has a clear line to the hero. */
function noteHeadway(chase: Chase, steps: number): void {
  if (chase.stalled >= searchConfig.patience) return;
  if (steps > chase.nearest - searchConfig.headway) {
    chase.stalled += searchConfig.every;
    return;
  }
  chase.nearest = steps;
  chase.stalled = 0;
}

/** Leads on those whom steering by corners has left stuck. Not saved. */
export class HeroSearch {
  private readonly ways = new Map<EnemyKind, WaysToHero>();
  private readonly chases = new WeakMap<Enemy, Chase>();
  private clock = 0; // s
  private searchedAt = 0; // s; a step holds one kind's search at most

  update(dt: number): void {
    this.clock += dt;
  }

  /** Where a stuck enemy should walk next; nothing for one that gets on by itself. */
  waypoint(grid: AccessGrid, enemy: Enemy, hero: Point): Point | undefined {
    const chase = this.chases.get(enemy) ?? this.begin(enemy);
    const { goal, corner } = chase;
    if (this.clock >= chase.lookAt || (goal === corner && isAt(enemy, corner))) this.look(grid, enemy, hero, chase);
    return chase.goal;
  }

  /** The horde's first looks are spread over the time between two, and stay so. */
  private begin(enemy: Enemy): Chase {
    const lookAt = this.clock + searchConfig.every * ((enemy.id * 0.382) % 1);
    const chase = { lookAt, nearest: Infinity, stalled: 0, goal: undefined, corner: { x: 0, z: 0 } };
    this.chases.set(enemy, chase);
    return chase;
  }

  private look(grid: AccessGrid, enemy: Enemy, hero: Point, chase: Chase): void {
    const ways = this.waysOf(enemy.kind);
    const isClear = grid.clearRoute(enemy, hero, ways.margin);
    if (!isClear && ways.isOutdated(grid, this.clock)) {
      if (this.searchedAt === this.clock) return; // it looks again in the next step
      this.searchedAt = this.clock;
      ways.update(grid, hero, this.clock);
    }
    chase.lookAt = this.clock + searchConfig.every;
    chase.goal = undefined;
    if (isClear) {
      chase.nearest = Infinity;
      chase.stalled = 0;
      return;
    }
    const place = ways.placeOf(grid, enemy);
    if (place === undefined) return;
    noteHeadway(chase, ways.steps[place]);
    if (chase.stalled < searchConfig.patience) return;
    const ahead = ways.lookAhead(grid, enemy, place);
    if (ahead === undefined) {
      chase.goal = hero;
      return;
    }
    chase.corner.x = ahead.x;
    chase.corner.z = ahead.z;
    chase.goal = chase.corner;
  }

  private waysOf(kind: EnemyKind): WaysToHero {
    const known = this.ways.get(kind);
    if (known) return known;
    const ways = new WaysToHero(kind);
    this.ways.set(kind, ways);
    return ways;
  }
}
