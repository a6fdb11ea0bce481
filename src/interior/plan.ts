import type { Point } from "../core/geometry";
import type { Obstacle } from "../core/street/district-layout";

/** Metres in the building's own frame: x east, y up, z south. */
export interface InteriorPoint {
  x: number;
  y: number;
  z: number;
}

/** What blocks the way on one floor. A prop is furniture, drawn with the dressing instead of as a wall. */
export interface PlanBox extends Obstacle {
  prop?: true;
}

export const storey = 4.2; // m from floor to floor
export const floorHeights = [0, storey] as const; // m
const upstairsFrom = storey / 2; // m
export const stairs = { west: 6.7, east: 9, halfRun: 8 } as const; // m; they rise northwards
export const stairSlope = storey / (2 * stairs.halfRun);
const house = { halfWidth: 11, halfDepth: 12, terraceEnd: 22 } as const; // m
const ceilings = { ground: 3.8, upper: 7.8 } as const; // m

const sharedWalls: readonly PlanBox[] = [
  { x: -11, z: 0, w: 0.4, d: 24 },
  { x: 11, z: 0, w: 0.4, d: 24 },
  { x: 0, z: 12, w: 22, d: 0.4 }, // towards the street
  { x: 6.5, z: 0, w: 0.3, d: 16 }, // the stair well's sides
  { x: 9, z: 0, w: 0.3, d: 16 },
  { x: 9.9, z: 0, w: 1.9, d: 17 }, // nobody gets into the gap behind the stairs
];

/** Furniture that people walk round. `solids.ts`, `props.ts` and the dressing build it on these places. */
export const shelfSpots: readonly PlanBox[] = [
  { x: -6, z: 5, w: 1.1, d: 4, prop: true },
  { x: 2, z: -6, w: 1.1, d: 5, prop: true },
];
export const deskSpots: readonly PlanBox[] = [
  { x: -7, z: -7, w: 3, d: 0.8, prop: true },
  { x: 3.2, z: 5.5, w: 3, d: 0.8, prop: true },
];

/** Turkey Point's steel cabinets, by floor. */
export const commandCabinets: readonly (readonly PlanBox[])[] = [
  [{ x: -7, z: -7, w: 1.5, d: 0.5 }],
  [
    { x: 1, z: 5, w: 1.5, d: 0.5 },
    { x: -6, z: -6, w: 1.5, d: 0.5 },
  ],
];

/** What stands out from the side walls: leaning on the plaster, the hero would look into sills and boxes from within. */
const sideFittings: readonly PlanBox[] = [
  { x: -10.8, z: 0, w: 0.4, d: 24 },
  { x: 10.8, z: 0, w: 0.4, d: 24 },
];
const upperFittings: readonly PlanBox[] = [
  ...sideFittings,
  { x: -6.9, z: -11.9, w: 8.22, d: 0.6 }, // as far as the frame of the way to the terrace, on which he would catch
  { x: 6.9, z: -11.9, w: 8.22, d: 0.6 },
  { x: -10, z: -21.75, w: 2, d: 0.5 }, // the next houses reach over its corners
  { x: 10, z: -21.75, w: 2, d: 0.5 },
];

/** A district's own furniture, by floor. Nobody gets behind what stands at a wall. */
const districtFurniture: readonly (readonly (readonly PlanBox[])[])[] = [
  [[{ x: -7.1, z: -11.05, w: 3.3, d: 1.55 }], [{ x: -7.4, z: -11.6, w: 5.1, d: 0.45 }]], // crates; tools and ladder
  [[{ x: -10.5, z: 0, w: 0.6, d: 24 }], [{ x: -6, z: -11.6, w: 5.45, d: 0.75 }]], // pipes; server racks
  [
    [
      { x: 2, z: -8, w: 3.8, d: 1.8 }, // the lab's cabinets
      { x: -8.85, z: -11.65, w: 2.4, d: 0.4 },
    ],
    [
      { x: -7, z: -7, w: 1.5, d: 3 }, // and its benches
      { x: -4, z: -7, w: 1.5, d: 3 },
    ],
  ],
  [[{ x: -7.15, z: -11.6, w: 3.35, d: 0.45 }], [{ x: -9.5, z: -11.65, w: 1.5, d: 0.3 }]], // lockers; life ring
  [commandCabinets[0], [...commandCabinets[1], { x: -7, z: -10.75, w: 4.3, d: 2.1 }]], // and the command desk
];

/** Corrick and the power panel at which he works, in the brothers' lab alone. */
const corricksPlace: PlanBox = { x: 3, z: 6.85, w: 0.8, d: 1.05 };

const groundWalls: readonly PlanBox[] = [
  ...sharedWalls,
  { x: 0, z: -12, w: 22, d: 0.4 },
  { x: -3, z: 0, w: 9, d: 0.7 },
  ...shelfSpots,
  { x: 7.75, z: -8.25, w: 2.8, d: 0.5 }, // under the top landing
];

const upperWalls: readonly PlanBox[] = [
  ...sharedWalls,
  { x: -7, z: -12, w: 8, d: 0.4 }, // a gap of 6 m leads onto the terrace
  { x: 7, z: -12, w: 8, d: 0.4 },
  { x: -1, z: -4, w: 0.35, d: 11 },
  { x: -6, z: 1.5, w: 4, d: 0.35 },
  ...deskSpots,
  { x: -11, z: -17, w: 0.4, d: 10 }, // the terrace's parapets
  { x: 11, z: -17, w: 0.4, d: 10 },
  { x: 0, z: -22, w: 22, d: 0.5 },
  { x: 7.75, z: 8.25, w: 2.8, d: 0.5 }, // over the bottom landing
];

export const interiorExit: Readonly<InteriorPoint> = { x: -6, y: 0, z: 10 };
export const rifleCasePoint: Readonly<InteriorPoint> = { x: -3.5, y: 0, z: 9 };
export const upstairsObjective: Readonly<InteriorPoint> = { x: -6, y: storey, z: -4.7 };
export const rooftopCover: Readonly<InteriorPoint> = { x: 0, y: storey, z: -20.8 };
export const labPowerPanel: Readonly<InteriorPoint> = { x: 3, y: 0, z: 8 };
export const circuitPoints: readonly Readonly<InteriorPoint>[] = [
  { x: -7, y: 0, z: -5.6 },
  { x: 1, y: storey, z: 6.4 },
  upstairsObjective,
];

/** What stands in the street below the roof: a crate and a container. */
export const streetCargo: readonly PlanBox[] = [
  { x: -4, z: -39, w: 4, d: 2 },
  { x: 4, z: -37, w: 3, d: 1.6 },
];

/** Where the brothers cross the street below the roof, from west to east, Dakko to the north of Corrick. */
export const crossingWay = { from: -8, width: 16, z: -34, gap: 1.8 } as const; // m

export function isUpstairs(height: number): boolean {
  return height > upstairsFrom;
}

/** The same in every district: 0 is the ground floor, 1 the upper one with its roof terrace. */
export function interiorWalls(floor: number): readonly PlanBox[] {
  return floor === 0 ? groundWalls : upperWalls;
}

/** What people and infected walk round. */
export function wallsAndFurniture(floor: number, district: number, brothers = false): readonly PlanBox[] {
  const panel = brothers && floor === 0 ? [corricksPlace] : [];
  const boards = floor === 1 ? shelfSpots : []; // empty ones, over the shelves downstairs
  return [...interiorWalls(floor), ...boards, ...districtFurniture[district][floor], ...panel];
}

/** The hero's eyes keep off the fittings, too. */
export function wallsForHero(floor: number, district: number, brothers = false): readonly PlanBox[] {
  return [...wallsAndFurniture(floor, district, brothers), ...(floor === 0 ? sideFittings : upperFittings)];
}

/** The floor's height at a point, for feet that are at height `y` now. */
export function stairHeight(x: number, z: number, y: number): number {
  const { west, halfRun } = stairs;
  if (x > west && Math.abs(z) <= halfRun) return ((halfRun - z) / (2 * halfRun)) * storey;
  return isUpstairs(y) ? storey : 0;
}

export function isOnStairs({ x, z }: Readonly<Point>): boolean {
  return x > stairs.west && x < stairs.east && Math.abs(z) <= stairs.halfRun;
}

/** The height of what a thing in the air would fall on. */
export function floorUnder(point: Readonly<InteriorPoint>): number {
  const { x, y, z } = point;
  if (isOnStairs(point)) return stairHeight(x, z, y);
  const overHouse = Math.abs(x) <= house.halfWidth && z <= house.halfDepth && z >= -house.terraceEnd;
  return overHouse && y >= storey - 0.2 ? storey : 0;
}

/** The height at which a thing in the air is stopped; none out of doors. */
export function ceilingOver(point: Readonly<InteriorPoint>): number {
  const { x, y, z } = point;
  if (Math.abs(x) > house.halfWidth || z > house.halfDepth || z < -house.terraceEnd) return Infinity;
  if (y < storey - 0.2 && !isOnStairs(point)) return ceilings.ground;
  return z < -house.halfDepth ? Infinity : ceilings.upper;
}

export function distance3(a: Readonly<InteriorPoint>, b: Readonly<InteriorPoint>): number {
  return Math.hypot(a.x - b.x, a.y - b.y, a.z - b.z);
}

/** Out in the open over the street. */
export function isOnTerrace({ y, z }: Readonly<InteriorPoint>): boolean {
  return z < -house.halfDepth && y > 3.5;
}
