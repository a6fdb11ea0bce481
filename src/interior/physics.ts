import { type Body, Box, Circle, type Fixture, World } from "planck";
import { type Point, planarDistance, ringPoints } from "../core/geometry";
import { AccessGrid, crossesBox } from "../core/street/access-grid";
import { isWithinAny } from "../core/street/district-layout";
import { enemyKindTable } from "../core/tables";
import {
  type InteriorPoint,
  interiorWalls,
  isOnStairs,
  isUpstairs,
  type PlanBox,
  stairHeight,
  stairs,
  wallsAndFurniture,
  wallsForHero,
} from "./plan";
import type { InteriorEnemy, InteriorState } from "./record";

const heroBody = { radius: 0.3, longestStep: 1 / 30, category: 4 } as const; // m, s
const floors = [0, 1] as const;

/** Walkers use the stairs from the one landing to the other. */
const bottomLanding: Readonly<Point> = { x: 7.8, z: 9 };
const topLanding: Readonly<Point> = { x: 7.8, z: -9 };
const lane = { foot: { x: 7.8, z: 8.3 }, head: { x: 7.8, z: -8.3 } } as const; // just beyond the stairs
const stairBarrier: PlanBox = { x: 7.75, z: 0, w: 2.2, d: 15.6 }; // who leans on the stairs' end is not in it
/** By floor. From a landing's side the way bends to them: after a sharp turn in its middle, whoever reacts late walks past. */
const firstSteps: readonly Readonly<Point>[] = [
  { x: 7.8, z: 6.5 }, // so far on that an arrow shows before them
  { x: 7.8, z: -6.5 },
];
/** Where a hero who leaves a landing is led first. */
const offLanding = 6; // m east
/** From here the stairs are straight ahead: nobody is called back to the landing's middle. */
const landingStrip = { from: 7, to: 8.65, nearest: 8, farthest: 10.5 } as const; // m

const routeConfig = { renewAfter: 0.6, drift: 2, arrived: 0.25 } as const; // s, m
/** Metres kept from the walls. Round a wall's corner the hero leans nearer to it than his own radius. */
const margins = {
  line: 0.3,
  push: 0.23,
  lean: 0.2,
  brush: 0.05, // the hero slides past a corner that he catches with his shoulder
  cell: 0.78, // upstairs, a grid of whole metres leaves no more between the wall and the terrace door
} as const;
const wayOut = [0.65, 1, 1.5, 2, 3] as const; // m
const crowd = { limit: 32, spacing: 0.32, pace: 0.8, most: 0.025, least: 0.001, goldenAngle: 2.39996 } as const;

/** A cell in the open on both floors, whatever stands there in a district. */
const openCell: Readonly<Point> = { x: 0, z: 8 };

/** Whose route it is: an enemy's number, or a record that lasts. */
type RouteKey = number | object;

interface RouteCacheEntry {
  floor: number;
  target: Point;
  points: Point[];
  next: number;
  remaining: number; // s
}

function floorOf(y: number): 0 | 1 {
  return isUpstairs(y) ? 1 : 0;
}

function landingOf(floor: number): Readonly<Point> {
  return floor === 1 ? topLanding : bottomLanding;
}

/** Walkers can only meet on the stairs or on one floor. */
function needsStairs(from: Readonly<InteriorPoint>, to: Readonly<InteriorPoint>): boolean {
  return Math.abs(from.y - to.y) > 1 || isOnStairs(to);
}

function isWallBetween(floor: number, a: Readonly<Point>, b: Readonly<Point>, margin: number): boolean {
  return interiorWalls(floor).some((wall) => crossesBox(wall, a, b, margin));
}

function waysBetween(walls: readonly PlanBox[]): AccessGrid {
  return new AccessGrid(walls, openCell, margins.lean, margins.cell);
}

function isBeforeStairs({ x, y, z }: Readonly<InteriorPoint>): boolean {
  const { from, to, nearest, farthest } = landingStrip;
  const depth = isUpstairs(y) ? -z : z;
  return depth > nearest && depth < farthest && x > from && x < to;
}

/** Where somebody on the stairs, or at their end, goes on to. */
function nextOnStairs(pos: Readonly<InteriorPoint>, target: Readonly<InteriorPoint>): Readonly<Point> | undefined {
  if (isOnStairs(pos)) return isOnStairs(target) ? target : landingOf(floorOf(target.y));
  if (isBeforeStairs(pos) && needsStairs(pos, target)) return isUpstairs(pos.y) ? lane.foot : lane.head;
}

/** What somebody walks to on his own floor: the target, or the stairs that lead to it. */
function goalOnFloor(pos: Readonly<InteriorPoint>, target: Readonly<InteriorPoint>): Readonly<Point> {
  return needsStairs(pos, target) ? landingOf(floorOf(pos.y)) : target;
}

/** The building's walls, its ways, and the one body in it that is pushed about: the hero's. */
export class InteriorPhysics {
  private readonly world = new World({ gravity: { x: 0, y: 0 } });
  private readonly player: Body;
  private readonly fixture: Fixture;
  private readonly heroWalls: readonly (readonly PlanBox[])[]; // by floor
  private readonly access: readonly AccessGrid[];
  /** The hero is never led through the stair well on one floor. */
  private readonly guidanceAccess: readonly AccessGrid[];
  private readonly paths = new Map<RouteKey, RouteCacheEntry>();
  private readonly separation = new Float64Array(crowd.limit); // m pushed in this pass

  constructor(interior: Readonly<InteriorState>, district: number) {
    this.access = floors.map((floor) => waysBetween(wallsAndFurniture(floor, district, interior.personal)));
    this.heroWalls = floors.map((floor) => wallsForHero(floor, district, interior.personal));
    this.guidanceAccess = this.heroWalls.map((boxes) => waysBetween([...boxes, stairBarrier]));
    for (const floor of floors) {
      for (const { x, z, w, d } of this.heroWalls[floor]) {
        const wall = this.world.createBody({ position: { x, y: z } });
        const filter = { filterCategoryBits: 1 << floor, filterMaskBits: heroBody.category };
        wall.createFixture(new Box(w / 2, d / 2), filter);
      }
    }
    const position = { x: interior.x, y: interior.z };
    this.player = this.world.createDynamicBody({ position, fixedRotation: true, bullet: true });
    this.fixture = this.player.createFixture(new Circle(heroBody.radius), {
      density: 1,
      friction: 0,
      restitution: 0,
      filterCategoryBits: heroBody.category,
      filterMaskBits: 1 << floorOf(interior.y),
    });
  }

  /** Moves the hero at so many metres a second, as far as the walls of his floor let him. */
  move(pos: InteriorPoint, vx: number, vz: number, dt: number): void {
    this.fixture.setFilterMaskBits(1 << floorOf(pos.y));
    this.player.setTransform({ x: pos.x, y: pos.z }, 0);
    this.player.setLinearVelocity({ x: vx, y: vz });
    this.world.step(Math.min(heroBody.longestStep, dt));
    const { x, y } = this.player.getPosition();
    pos.x = x;
    pos.z = y;
    pos.y = stairHeight(x, y, pos.y);
  }

  /** Whether two points of one floor see each other. A district's own furniture hides nobody here. */
  sight(a: Readonly<InteriorPoint>, b: Readonly<InteriorPoint>): boolean {
    return Math.abs(a.y - b.y) <= 1 && !isWallBetween(floorOf(a.y), a, b, 0);
  }

  /** Whether neither a wall nor furniture stands between two points of one floor. */
  canReach(a: Readonly<InteriorPoint>, b: Readonly<InteriorPoint>, margin: number): boolean {
    return Math.abs(a.y - b.y) <= 1 && this.access[floorOf(a.y)].clearRoute(a, b, margin);
  }

  /** Whether a blast reaches a point of its floor. It may have gone off between the boards of a shelf. */
  blastReaches(burst: Readonly<InteriorPoint>, point: Readonly<InteriorPoint>): boolean {
    if (Math.abs(burst.y - point.y) > 1) return false;
    const shields = (box: PlanBox) => !isWithinAny([box], burst.x, burst.z) && crossesBox(box, burst, point, 0);
    return !interiorWalls(floorOf(burst.y)).some(shields);
  }

  /** The next point on the way from `pos` to the target. */
  next(
    pos: Readonly<InteriorPoint>,
    target: Readonly<InteriorPoint>,
    key: RouteKey = pos,
    dt = 1 / 60,
  ): Readonly<Point> {
    const stair = nextOnStairs(pos, target);
    if (stair) return stair;
    const goal = goalOnFloor(pos, target);
    const floor = floorOf(pos.y);
    if (this.access[floor].clearRoute(pos, goal, margins.line)) {
      this.paths.delete(key); // it would lead him back once something is in the way again
      return goal;
    }
    const { points, next } = this.route(pos, goal, floor, key, dt);
    return points[next] ?? goal;
  }

  /** The point that the hero is shown the way to; his own where there is none. */
  guidance(pos: Readonly<InteriorPoint>, target: Readonly<InteriorPoint>): Readonly<Point> {
    const floor = floorOf(pos.y);
    const aside = { x: offLanding, z: landingOf(floor).z };
    const leaves = isBeforeStairs(pos) && !needsStairs(pos, target) && target.x < stairs.west;
    if (leaves && this.access[floor].clearRoute(pos, aside, margins.line)) return aside;
    const stair = nextOnStairs(pos, target);
    if (stair) return stair;
    const steps = firstSteps[floor];
    if (needsStairs(pos, target) && this.access[floor].clearRoute(pos, steps, margins.brush)) return steps;
    const goal = goalOnFloor(pos, target);
    const ways = this.guidanceAccess[floor];
    if (ways.clearRoute(pos, goal, margins.line)) return goal;
    const way = ways.route(pos, goal);
    if (!way) return pos;
    let next = 1;
    while (next + 1 < way.length && ways.clearRoute(pos, way[next + 1], margins.brush)) next++;
    return way[next];
  }

  /** Moves somebody out of furniture that holds him: some begin there, and in earlier versions they walked into it. */
  stepOutOfFurniture(pos: Point, height: number): void {
    const floor = floorOf(height);
    const walls = this.heroWalls[floor];
    if (isOnStairs(pos) || !isWithinAny(walls, pos.x, pos.z, margins.lean)) return;
    const isFree = (spot: Point) =>
      !isWithinAny(walls, spot.x, spot.z, heroBody.radius) && !isWallBetween(floor, pos, spot, margins.lean);
    const place = ringPoints(pos, wayOut).find(isFree);
    if (place) Object.assign(pos, place);
  }

  /** Walks towards the target, round walls and over the stairs; stands still while the way is barred. */
  advance(pos: InteriorPoint, target: Readonly<InteriorPoint>, speed: number, dt: number, key: RouteKey = pos): void {
    this.nudge(pos, this.next(pos, target, key, dt), speed * dt);
  }

  /** Moves so many metres straight towards a point, or not at all. */
  nudge(pos: InteriorPoint, point: Readonly<Point>, length: number): void {
    const distance = planarDistance(pos, point);
    if (distance === 0) return;
    const share = Math.min(distance, length) / distance;
    const to = { x: pos.x + (point.x - pos.x) * share, z: pos.z + (point.z - pos.z) * share };
    if (!this.access[floorOf(pos.y)].clearRoute(pos, to, margins.lean)) return;
    pos.x = to.x;
    pos.z = to.z;
    pos.y = stairHeight(to.x, to.z, pos.y);
  }

  /** Pushes overlapping enemies apart. */
  separate(enemies: readonly InteriorEnemy[], dt: number): void {
    const most = Math.min(crowd.most, crowd.pace * Math.max(0, dt));
    const count = Math.min(crowd.limit, enemies.length);
    this.separation.fill(0);
    for (let first = 0; first < count; first++) {
      for (let second = first + 1; second < count; second++) this.part(enemies, first, second, most);
    }
  }

  private part(enemies: readonly InteriorEnemy[], first: number, second: number, most: number): void {
    const a = enemies[first];
    const b = enemies[second];
    if (a.hp <= 0 || b.hp <= 0 || a.sector || b.sector || Math.abs(a.height - b.height) > 0.7) return;
    const spacing = crowd.spacing * (enemyKindTable[a.kind].size + enemyKindTable[b.kind].size);
    const distance = Math.hypot(b.x - a.x, b.z - a.z);
    if (distance >= spacing) return;
    const onOneSpot = distance < crowd.least;
    const angle = (a.id + b.id) * crowd.goldenAngle;
    const x = onOneSpot ? Math.sin(angle) : (b.x - a.x) / distance;
    const z = onOneSpot ? Math.cos(angle) : (b.z - a.z) / distance;
    const push = Math.min(spacing / 2, Math.max(crowd.least, (spacing - distance) / 2));
    this.push(a, first, -x, -z, push, most);
    this.push(b, second, x, z, push, most);
  }

  private push(enemy: InteriorEnemy, index: number, x: number, z: number, push: number, most: number): void {
    const length = Math.min(push, most - this.separation[index]);
    if ((enemy.strike ?? 0) > 0 || length <= 0) return;
    const to = { x: enemy.x + x * length, z: enemy.z + z * length };
    if (!this.access[floorOf(enemy.height)].clearRoute(enemy, to, margins.push)) return;
    enemy.x = to.x;
    enemy.z = to.z;
    enemy.height = stairHeight(to.x, to.z, enemy.height);
    this.separation[index] += length;
  }

  private route(
    pos: Readonly<Point>,
    goal: Readonly<Point>,
    floor: number,
    key: RouteKey,
    dt: number,
  ): RouteCacheEntry {
    let entry = this.paths.get(key);
    if (entry) entry.remaining -= dt;
    const stale = !entry || entry.floor !== floor || entry.remaining <= 0;
    if (!entry || stale || planarDistance(entry.target, goal) > routeConfig.drift) {
      const points = this.access[floor].route(pos, goal) ?? [];
      entry = { floor, target: { x: goal.x, z: goal.z }, points, next: 1, remaining: routeConfig.renewAfter };
      this.paths.set(key, entry);
    }
    const { points } = entry;
    while (entry.next < points.length && planarDistance(points[entry.next], pos) <= routeConfig.arrived) entry.next++;
    return entry;
  }
}

const smoothing = { start: 24, stop: 32, longestStep: 0.05, still: 0.001 } as const; // 1/s, s

/** The hero's direction, eased: he gathers pace and comes to rest within a few steps. */
export class MoveSmoothing {
  right = 0;
  back = 0;

  update(right: number, back: number, dt: number): void {
    if (!Number.isFinite(dt) || dt <= 0) return;
    const toRight = Number.isFinite(right) ? right : 0;
    const toBack = Number.isFinite(back) ? back : 0;
    const excess = Math.max(1, Math.hypot(toRight, toBack));
    const rate = toRight !== 0 || toBack !== 0 ? smoothing.start : smoothing.stop;
    const share = 1 - Math.exp(-rate * Math.min(smoothing.longestStep, dt));
    this.right = approach(this.right, toRight / excess, share);
    this.back = approach(this.back, toBack / excess, share);
  }

  reset(): void {
    this.right = this.back = 0;
  }
}

function approach(value: number, target: number, share: number): number {
  const eased = value + (target - value) * share;
  return Math.abs(eased) < smoothing.still ? 0 : eased;
}
