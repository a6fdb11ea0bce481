import { clampNumber, type Point, planarDistance } from "../geometry";
import { isWithinAny, type Obstacle } from "./district-layout";

export const gridHalfSize = 45; // m; one cell a metre
const gridSize = 2 * gridHalfSize + 1;
export const gridMargin = 0.85; // m kept from every obstacle
const gridSteps: readonly Point[] = [
  { x: 1, z: 0 },
  { x: -1, z: 0 },
  { x: 0, z: 1 },
  { x: 0, z: -1 },
];

const routeConfig = { margin: 0.52, limit: 48.1 } as const; // m
/** Less than the hero's radius: he may lean on a wall, and still finds his way. */
export const leaningMargin = 0.45; // m
const anchorReaches = [1.5, 4] as const; // m; most points have a cell close by, which saves the wide search
const deploymentCell: Point = { x: 0, z: 5 };
const cellCount = gridSize * gridSize;
const boxCorners: readonly Point[] = [-1, 1].flatMap((x) => [-1, 1].map((z) => ({ x, z })));
const touch = 1e-8;
// A line's ends are copied into these, which are of one shape (ARCHITECTURE.md).
const lineStart: Point = { x: 0, z: 0 };
const lineEnd: Point = { x: 0, z: 0 };
const candidate: Point = { x: 0, z: 0 };

export function isWalkableCell(obstacles: readonly Obstacle[], x: number, z: number, margin = gridMargin): boolean {
  return Math.abs(x) <= gridHalfSize && Math.abs(z) <= gridHalfSize && !isWithinAny(obstacles, x, z, margin);
}

export function isFiniteAtMost(value: number, limit: number): boolean {
  return Number.isFinite(value) && value <= limit + 1e-6;
}

/** Whether a segment passes through the box grown by the margin; touching it doesn't count. */
export function crossesBox(box: Obstacle, from: Point, to: Point, margin: number): boolean {
  const halfX = box.w / 2 + margin;
  const halfZ = box.d / 2 + margin;
  const offsetX = box.x - from.x;
  const offsetZ = box.z - from.z;
  const dx = to.x - from.x;
  const dz = to.z - from.z;
  let enter = 0;
  let leave = 1;
  if (Math.abs(dx) >= touch) {
    const half = halfX / Math.abs(dx);
    enter = Math.max(enter, offsetX / dx - half);
    leave = Math.min(leave, offsetX / dx + half);
    if (enter >= leave) return false;
  } else if (Math.abs(offsetX) >= halfX) return false;
  if (Math.abs(dz) >= touch) {
    const half = halfZ / Math.abs(dz);
    enter = Math.max(enter, offsetZ / dz - half);
    leave = Math.min(leave, offsetZ / dz + half);
  } else if (Math.abs(offsetZ) >= halfZ) return false;
  return enter < leave - touch;
}

function isOnGrid({ x, z }: Point): boolean {
  return Math.abs(x) <= gridHalfSize && Math.abs(z) <= gridHalfSize;
}

function ontoGrid({ x, z }: Point): Point {
  return { x: clampNumber(x, -gridHalfSize, gridHalfSize), z: clampNumber(z, -gridHalfSize, gridHalfSize) };
}

function isInRouteLimit(point: Point): boolean {
  return Math.abs(point.x) <= routeConfig.limit && Math.abs(point.z) <= routeConfig.limit;
}

/** A place on a way through the streets that the cells leave out. */
interface Stride extends Point {
  before?: Stride;
}

function wayTo(last: Stride): Point[] {
  const way: Point[] = [];
  for (let at: Stride | undefined = last; at; at = at.before) way.push({ x: at.x, z: at.z });
  return way.reverse();
}

/** The street that is connected to the deployment point, in cells, and the ways through it, which turn at corners. */
export class AccessGrid {
  private readonly reachable = new Uint8Array(cellCount);
  readonly cells: Point[] = []; // in the order reached
  private readonly corners: readonly Point[]; // as far from their wall as a cell
  private readonly onward: number[][] = []; // by corner, once it is asked for: those in clear line
  private readonly lengths: Float64Array; // m to each corner, in the last search
  private readonly estimates: Float64Array; // m of the whole way by each corner that is still open
  private readonly before: Int16Array; // the corner on the way to each
  private wayOut: Point[] = []; // the last one found: several goals are asked for from one place
  private readonly footprints: readonly Obstacle[]; // copied into one shape (ARCHITECTURE.md)

  constructor(
    readonly obstacles: readonly Obstacle[],
    start: Readonly<Point> = deploymentCell,
    /** Metres from a wall at which people still find their way. */
    readonly leaning: number = leaningMargin,
    /** Metres that a cell's centre keeps from every wall. */
    private readonly cellMargin: number = gridMargin,
  ) {
    this.footprints = obstacles.map(({ x, z, w, d }) => ({ x, z, w, d }));
    this.corners = this.footprints.flatMap((box) => this.cornersOf(box));
    this.lengths = new Float64Array(this.corners.length);
    this.estimates = new Float64Array(this.corners.length);
    this.before = new Int16Array(this.corners.length);
    const walkable = new Uint8Array(cellCount);
    for (let z = -gridHalfSize; z <= gridHalfSize; z++) {
      const besideRow = this.footprints.filter((box) => Math.abs(z - box.z) < box.d / 2 + cellMargin);
      for (let x = -gridHalfSize; x <= gridHalfSize; x++) {
        walkable[this.index(x, z)] = isWalkableCell(besideRow, x, z, cellMargin) ? 1 : 0;
      }
    }
    const first = this.index(start.x, start.z);
    if (!walkable[first]) return;
    this.reachable[first] = 1;
    this.cells.push({ x: start.x, z: start.z });
    for (const cell of this.cells) this.floodFrom(cell, walkable);
  }

  index(x: number, z: number): number {
    return (z + gridHalfSize) * gridSize + x + gridHalfSize;
  }

  /** A body standing here is on the connected street. */
  contains(x: number, z: number): boolean {
    const cellX = Math.round(x);
    const cellZ = Math.round(z);
    const { obstacles, cellMargin } = this;
    return (
      isWalkableCell(obstacles, x, z, cellMargin) &&
      this.reachable[this.index(cellX, cellZ)] === 1 &&
      isWalkableCell(obstacles, (x + cellX) / 2, (z + cellZ) / 2, cellMargin)
    );
  }

  /** The point itself when it is on the street, else the nearest cell that is. */
  place(x: number, z: number): Point | null {
    if (this.contains(x, z)) return { x, z };
    let nearest: Point | undefined;
    let least = Infinity;
    for (const cell of this.cells) {
      const squared = (cell.x - x) ** 2 + (cell.z - z) ** 2;
      if (!(squared < least)) continue;
      least = squared;
      nearest = cell;
    }
    return nearest ? { ...nearest } : null;
  }

  /** The straight line keeps the margin from every obstacle; from a point to itself it tests a ring. */
  clearRoute(from: Point, to: Point, margin: number = routeConfig.margin): boolean {
    lineStart.x = from.x;
    lineStart.z = from.z;
    lineEnd.x = to.x;
    lineEnd.z = to.z;
    if (!isInRouteLimit(lineStart) || !isInRouteLimit(lineEnd)) return false;
    for (const box of this.footprints) if (crossesBox(box, lineStart, lineEnd, margin)) return false;
    return true;
  }

  /** The index of the nearest reachable cell in clear line of the point. */
  routeAnchor({ x, z }: Point, margin?: number): number | null {
    const point = { x, z }; // copied into one shape
    for (const reach of anchorReaches) {
      const anchor = this.nearestCell(point, reach, margin);
      if (anchor !== null) return anchor;
    }
    return null;
  }

  /** The shortest way round the buildings, in straight legs from a copy of `from` to a copy of `to`. */
  route(from: Point, to: Point): Point[] | null {
    const [start, goal] = [this.besideWalls(from), this.besideWalls(to)];
    const way = this.leadsStraight(start, goal)
      ? []
      : (this.search(start, goal, this.marginAt(start), this.marginAt(goal)) ?? this.wayFromGap(start, goal));
    return way && [{ x: from.x, z: from.z }, ...way, { x: to.x, z: to.z }];
  }

  /** From or to where no corner is in sight. */
  private wayFromGap(from: Point, to: Point): Point[] | null {
    const goal = this.routeAnchor(to, this.marginAt(to)) ?? this.routeAnchor(to, this.leaning);
    const path = goal === null ? null : this.wayToStreet(from, this.marginAt(from));
    if (goal === null || !path) return null;
    const [street, anchor] = [path[path.length - 1], this.centre(goal)];
    const corners = this.clearRoute(street, anchor) ? [] : this.search(street, anchor);
    return corners && this.straighten([...path, ...corners, anchor, to]).slice(1, -1);
  }

  /** A single leg is enough. It keeps its room from the walls, and less of it when an end touches one. */
  leadsStraight(from: Point, to: Point): boolean {
    return this.clearRoute(from, to, Math.min(this.marginAt(from), this.marginAt(to)));
  }

  centre(cell: number): Point {
    return { x: (cell % gridSize) - gridHalfSize, z: Math.floor(cell / gridSize) - gridHalfSize };
  }

  private marginAt(point: Point): number {
    return this.clearRoute(point, point) ? routeConfig.margin : this.leaning;
  }

  /** Whoever cuts a corner, or is slimmer than the hero, comes nearer to a wall than one who leans on it: a step off it. */
  private besideWalls({ x, z }: Point): Point {
    const place = { x, z };
    for (const box of this.footprints) {
      const [offsetX, offsetZ] = [place.x - box.x, place.z - box.z];
      const deepX = box.w / 2 + this.leaning + touch - Math.abs(offsetX);
      const deepZ = box.d / 2 + this.leaning + touch - Math.abs(offsetZ);
      if (deepX <= 0 || deepZ <= 0 || Math.min(deepX, deepZ) > this.leaning) continue;
      if (deepX < deepZ) place.x += Math.sign(offsetX) * deepX;
      else place.z += Math.sign(offsetZ) * deepZ;
    }
    return place;
  }

  private cornersOf({ x, z, w, d }: Obstacle): Point[] {
    return boxCorners
      .map((side) => ({ x: x + side.x * (w / 2 + this.cellMargin), z: z + side.z * (d / 2 + this.cellMargin) }))
      .flatMap((corner) => (isOnGrid(corner) ? [corner] : [corner, ontoGrid(corner)]))
      .filter((corner) => this.clearRoute(corner, corner));
  }

  private nearestCell(point: Point, reach: number, margin?: number): number | null {
    const lastX = Math.min(gridHalfSize, Math.ceil(point.x + reach));
    const lastZ = Math.min(gridHalfSize, Math.ceil(point.z + reach));
    let nearest: number | null = null;
    let least = Infinity;
    for (let z = Math.max(-gridHalfSize, Math.floor(point.z - reach)); z <= lastZ; z++) {
      for (let x = Math.max(-gridHalfSize, Math.floor(point.x - reach)); x <= lastX; x++) {
        const squared = (x - point.x) ** 2 + (z - point.z) ** 2;
        if (squared > reach * reach || squared >= least || !this.reachable[this.index(x, z)]) continue;
        candidate.x = x;
        candidate.z = z;
        if (!this.clearRoute(point, candidate, margin)) continue;
        least = squared;
        nearest = this.index(x, z);
      }
    }
    return nearest;
  }

  /** On to the nearest cell; where only a body fits, as behind the outer houses, by half metres. */
  private wayToStreet({ x, z }: Point, margin: number): Point[] | null {
    const known = this.wayOut;
    if (known[0]?.x === x && known[0].z === z) return known;
    const strides: Stride[] = [{ x, z }];
    const tried = new Set<number>();
    for (const here of strides) {
      const anchor = this.routeAnchor(here, margin);
      if (anchor !== null) {
        this.wayOut = [...wayTo(here), this.centre(anchor)];
        return this.wayOut;
      }
      for (const step of gridSteps) {
        const next = { x: here.x + step.x / 2, z: here.z + step.z / 2, before: here };
        const place = Math.round(2 * (next.x - x)) * cellCount + Math.round(2 * (next.z - z));
        if (tried.has(place) || !this.clearRoute(here, next, margin)) continue;
        tried.add(place);
        strides.push(next);
      }
    }
    return null;
  }

  private floodFrom(cell: Point, walkable: Uint8Array): void {
    for (const step of gridSteps) {
      const next = { x: cell.x + step.x, z: cell.z + step.z };
      if (Math.abs(next.x) > gridHalfSize || Math.abs(next.z) > gridHalfSize) continue;
      const there = this.index(next.x, next.z);
      // A grown box is wider than a cell, so none fits between two walkable neighbours.
      if (!walkable[there] || this.reachable[there]) continue;
      this.reachable[there] = 1;
      this.cells.push(next);
    }
  }

  /** The corners of the shortest way between two points that don't see each other. */
  private search(from: Point, to: Point, fromMargin?: number, toMargin?: number): Point[] | null {
    const { corners, lengths, estimates, before } = this;
    // A specialist who is led doesn't follow beyond the grid: only whoever is there himself finds a way there.
    const staysOnGrid = isOnGrid(from) && isOnGrid(to);
    const isOpen = (corner: Point) => !staysOnGrid || isOnGrid(corner);
    for (let corner = 0; corner < corners.length; corner++) {
      const isInSight = isOpen(corners[corner]) && this.clearRoute(from, corners[corner], fromMargin);
      lengths[corner] = isInSight ? planarDistance(from, corners[corner]) : Infinity;
      estimates[corner] = lengths[corner] + planarDistance(corners[corner], to);
      before[corner] = -1;
    }
    for (let here = this.mostPromising(); here >= 0; here = this.mostPromising()) {
      if (this.clearRoute(corners[here], to, toMargin)) return this.wayBy(here);
      estimates[here] = Infinity;
      for (const next of this.cornersFrom(here)) {
        const length = lengths[here] + planarDistance(corners[here], corners[next]);
        if (length >= lengths[next] || !isOpen(corners[next])) continue;
        lengths[next] = length;
        estimates[next] = length + planarDistance(corners[next], to);
        before[next] = here;
      }
    }
    return null;
  }

  /** None is left open at -1. */
  private mostPromising(): number {
    const { estimates } = this;
    let best = -1;
    let least = Infinity;
    for (let corner = 0; corner < estimates.length; corner++) {
      if (estimates[corner] >= least) continue;
      least = estimates[corner];
      best = corner;
    }
    return best;
  }

  private cornersFrom(here: number): readonly number[] {
    const { corners, onward } = this;
    onward[here] ??= [...corners.keys()].filter((next) => this.clearRoute(corners[here], corners[next]));
    return onward[here];
  }

  private wayBy(last: number): Point[] {
    const way: Point[] = [];
    for (let corner = last; corner >= 0; corner = this.before[corner]) way.push({ ...this.corners[corner] });
    return way.reverse();
  }

  private straighten(path: Point[]): Point[] {
    const kept = [path[0]];
    for (let from = 0; from < path.length - 1; ) {
      const margin = this.marginAt(path[from]);
      let to = from + 1;
      while (to + 1 < path.length && this.clearRoute(path[from], path[to + 1], margin)) to++;
      kept.push(path[to]);
      from = to;
    }
    return kept;
  }
}
