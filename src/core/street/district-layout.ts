import type { Point } from "../geometry";
import { nextSeed } from "../random";
import { districts, rowAt } from "../tables";

/** Walls that nobody sees close the town this far from its middle; its paving breaks off there, to show it. Metres. */
export const townEdge = 48.5;

/** An axis-aligned footprint around its centre: `w` along x, `d` along z. */
export interface Obstacle {
  x: number;
  z: number;
  w: number;
  d: number;
  bulletMarks?: boolean; // on the twelve buildings only
  low?: boolean; // no higher than a car: it hides nobody from above
}

/** The top of the scaffold in front of a corner building. */
export interface RoofPerch extends Point {
  y: number;
}

export interface Roof extends Point {
  w: number;
  d: number;
  y: number; // the top of the walls
  perch?: RoofPerch;
}

/** Where a building stands: its quadrant's signs and its slot there. Slot 0 is the corner at the crossing. */
export interface BuildingSite extends Point {
  sx: number;
  sz: number;
  slot: number;
}

export interface Building extends BuildingSite {
  w: number;
  d: number;
  h: number;
  parapetDraws: number[]; // one number in [0, 1) for each piece of the parapet
}

export interface DistrictLayout {
  buildings: Building[];
  /** A stored run names the lookout's roof by its index here. */
  roofs: Roof[];
  /** Everything solid. */
  obstacles: Obstacle[];
  /** The obstacles without buses and barriers: those that get painted shadows and keep the rubble off. */
  townObstacles: Obstacle[];
  /** The generator's state after the last building, from which the town's dressing draws on. */
  seed: number;
}

const sides = [-1, 1] as const;

const buildingConfig = { side: 11, sideSpread: 2, heightSpread: 5, parapetPieces: 14 } as const;
const perchConfig = { y: 3.35, inset: 1.4, standOff: 1.25 } as const;

const slotCentres: readonly Point[] = [
  { x: 23, z: 22 },
  { x: 38, z: 22 },
  { x: 23, z: 39 },
];

export const buildingSites: readonly BuildingSite[] = sides.flatMap((sx) =>
  sides.flatMap((sz) => slotCentres.map(({ x, z }, slot) => ({ x: sx * x, z: sz * z, sx, sz, slot }))),
);

/** The parking lanes' planters, storage units or booths. */
export const furnitureSites: readonly Point[] = sides.flatMap((side) =>
  [27, 33, 39].map((z) => ({ x: 8 * side, z: z * side })),
);

export const containmentUnits: readonly Obstacle[] = sides.map((side) => ({ x: 12 * side, z: -18, w: 3.2, d: 3.2 }));

/** The first two are the wrecks that can blow up. */
export const wreckSites: readonly Point[] = [
  { x: -15, z: -3 },
  { x: 16, z: 4 },
  { x: -27, z: 4 },
  { x: 30, z: -4 },
  { x: -18, z: 32 },
  { x: 17, z: -32 },
  { x: 36, z: 6 },
];
const wreckSize = { w: 2.7, d: 4.1, low: true } as const;

/** The wrecks that still burn. */
export const smokingWrecks = [0, 3, 5].map((wreck) => wreckSites[wreck]);

/** On each side of the crossing, a bus and three barriers. */
export const roadblocks = sides.map((side) => ({
  side,
  bus: { x: 14.9 * side, z: 26 * side, w: 2.85, d: 8.5 },
  barriers: [9, 10.75, 12.5].map((x) => ({ x: x * side, z: 18 * side, w: 1.6, d: 0.67, low: true })),
}));

interface DistrictPlan {
  seed: number; // the generator's state once the ground is painted
  leastHeight: number;
  furniture: Omit<Obstacle, keyof Point>;
  extras?: readonly Obstacle[];
}

const booth = { w: 3, d: 1.3, low: true } as const;

const districtPlans: readonly DistrictPlan[] = [
  { seed: 195011355, leastHeight: 5, furniture: { w: 2.3, d: 2.3, low: true } },
  { seed: 1109777146, leastHeight: 4, furniture: { w: 3.2, d: 4.4 } },
  { seed: 1746372245, leastHeight: 5, furniture: booth, extras: containmentUnits },
  { seed: 2735867662, leastHeight: 5, furniture: booth },
  { seed: 559601483, leastHeight: 5, furniture: booth },
];

/** The order of the draws decides every size: changing it moves the walls under stored runs. */
function drawBuilding(site: BuildingSite, leastHeight: number, draw: () => number): Building {
  const { side, sideSpread, heightSpread, parapetPieces } = buildingConfig;
  return {
    ...site,
    w: side + sideSpread * draw(),
    d: side + sideSpread * draw(),
    h: leastHeight + heightSpread * draw(),
    parapetDraws: Array.from({ length: parapetPieces }, draw),
  };
}

function roofOf({ x, z, w, d, h, sx, sz, slot }: Building): Roof {
  const roof: Roof = { x, z, w, d, y: h };
  if (slot === 0) {
    const { y, inset, standOff } = perchConfig;
    roof.perch = { x: x - sx * (w / 2 - inset), y, z: z - sz * (d / 2 + standOff) };
  }
  return roof;
}

/** A district without its looks: the same on every visit and every machine. */
export function districtLayout(district: number): DistrictLayout {
  const plan = rowAt(districtPlans, district);
  let seed = plan.seed;
  const draw = () => {
    seed = nextSeed(seed);
    return seed / 2 ** 32;
  };
  const buildings = buildingSites.map((site) => drawBuilding(site, plan.leastHeight, draw));
  const townObstacles: Obstacle[] = [
    ...buildings.map(({ x, z, w, d }) => ({ x, z, w, d, bulletMarks: true })),
    ...furnitureSites.map((site) => ({ ...site, ...plan.furniture })),
    ...(plan.extras ?? []),
    ...wreckSites.map((site) => ({ ...site, ...wreckSize })),
  ];
  const obstacles = [...townObstacles, ...roadblocks.flatMap(({ bus, barriers }) => [bus, ...barriers])];
  return { buildings, roofs: buildings.map(roofOf), obstacles, townObstacles, seed };
}

/** True inside any of the footprints, each grown by the margin. */
export function isWithinAny(boxes: readonly Obstacle[], x: number, z: number, margin = 0): boolean {
  for (const box of boxes) {
    if (Math.abs(x - box.x) < box.w / 2 + margin && Math.abs(z - box.z) < box.d / 2 + margin) return true;
  }
  return false;
}

export function hasLake(district: number): boolean {
  return district >= districts.portDover;
}
