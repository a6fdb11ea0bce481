import { districts } from "../core/tables";
import { commandCabinets, deskSpots, floorHeights, interiorWalls, shelfSpots, storey, streetCargo } from "./plan";
import { interiorProps } from "./props";

export type SolidMaterial = "wall" | "floor" | "brick" | "metal" | "wood" | "white" | "rubber" | "led";

/** A box that is drawn and stops shots: its centre, then its size along x, y and z. */
export interface Solid {
  material: SolidMaterial;
  x: number;
  y: number;
  z: number;
  w: number;
  h: number;
  d: number;
}

/** The same, as a row of a table. */
export type SolidRow = readonly [
  material: SolidMaterial,
  x: number,
  y: number,
  z: number,
  w: number,
  h: number,
  d: number,
];

const wallHeights = { ground: 3.8, upper: 3.6, parapet: 1.05 } as const; // m; each reaches the slab above it
const flight = { steps: 24, run: 16, x: 7.8 } as const; // m

export const shelfBoards = [0.4, 1.2, 2] as const; // m

// biome-ignore format: one row a piece
const slabs: readonly SolidRow[] = [
  ["floor", 0, -0.2, 0, 22, 0.4, 24],
  ["floor", -2.3, 4, 0, 17, 0.4, 24], // the stair well stays open between these two
  ["floor", 10.1, 4, 0, 1.6, 0.4, 24],
  ["floor", 7.75, 4, -10.005, 3.1, 0.4, 3.99], // its landings
  ["floor", 7.75, 4, 10, 3.1, 0.4, 4],
  ["floor", 6.425, 4, -0.005, 0.45, 0.4, 16.01], // between its lower and upper walls, or one would look out
  ["floor", 9.075, 4, -0.005, 0.45, 0.4, 16.01],
  ["floor", 0, 4, -17, 22, 0.4, 10], // the terrace
  ["wall", 0, 7.89, 0, 22, 0.18, 24],
];

/** The floor's walls with their skirting; furniture has its own rows. */
function walls(floor: number): SolidRow[] {
  const base = floorHeights[floor];
  const full = floor === 0 ? wallHeights.ground : wallHeights.upper;
  return interiorWalls(floor).flatMap(({ x, z, w, d, prop }): SolidRow[] => {
    if (prop) return [];
    if (z < -12) return [["brick", x, base + wallHeights.parapet / 2, z, w, wallHeights.parapet, d]];
    return [
      ["wall", x, base + full / 2, z, w, full, d],
      ["metal", x, base + 0.12, z, w + 0.015, 0.18, d + 0.015],
    ];
  });
}

function ceilings(): SolidRow[] {
  return floorHeights.flatMap((base) => [
    // Just short of the slabs, whose edges show from the terrace.
    ...[-9, -6, -3, 0, 3].map((x): SolidRow => ["metal", x, base + 3.65, 0, 0.14, 0.18, 23.98]),
    ...[-8, 7].flatMap((z): SolidRow[] => [
      ["white", -4, base + 3.52, z, 3, 0.12, 0.35],
      ["led", -4, base + 3.45, z, 2.6, 0.03, 0.2],
    ]),
  ]);
}

/** What lies on the stairs lies on a tread, whose edge stands out of the slope that people walk on. */
export function treadHeight(slope: number): number {
  const rise = storey / flight.steps;
  return Math.ceil(slope / rise) * rise;
}

function treads(): SolidRow[] {
  const { steps, run, x } = flight;
  const depth = run / steps;
  return Array.from({ length: steps }, (_, step) => step).flatMap((step): SolidRow[] => {
    const top = ((step + 1) * storey) / steps;
    const z = run / 2 - (step + 0.5) * depth;
    return [
      ["metal", x, top - 0.1, z, 2.2, 0.2, depth + 0.02],
      ["led", x, top + 0.006, z + 0.31, 1.9, 0.025, 0.025],
    ];
  });
}

function goodsMaterial(district: number, index: number): SolidMaterial {
  if (district === districts.blackwater) return "white";
  if (district === districts.ironworks) return "metal";
  return index % 3 === 0 ? "white" : "wood";
}

function shelves(district: number): SolidRow[] {
  return shelfSpots.flatMap(({ x, z }) => [
    ...shelfBoards.map((y): SolidRow => ["metal", x, y, z, 1.05, 0.07, 4]),
    ...floorHeights.flatMap((floor) =>
      [-1.9, 1.9].map((end): SolidRow => ["metal", x, floor + 1.2, z + end, 0.08, 2.4, 0.08]),
    ),
    ...Array.from({ length: 12 }, (_, index): SolidRow => {
      const y = 0.58 + Math.floor(index / 4) * 0.8;
      return [goodsMaterial(district, index), x, y, z - 1.6 + (index % 4), 0.65, 0.3, 0.65];
    }),
  ]);
}

function desks(): SolidRow[] {
  return deskSpots.flatMap(({ x, z }): SolidRow[] => [
    ["metal", x, 4.9, z, 3, 1.4, 0.8],
    ["rubber", x, 5.48, z - 0.1, 1.4, 0.8, 0.12],
    ["led", x, 5.49, z - 0.025, 1.1, 0.5, 0.015],
  ]);
}

// biome-ignore format: one row a piece
const labBenches: readonly SolidRow[] = [
  ["white", -7, 4.905, -7, 1.4, 1.41, 3], // just higher than the desk that it stands over
  ["led", -7, 5.66, -7, 0.3, 0.03, 1.3],
  ["white", -4, 4.905, -7, 1.4, 1.41, 3],
  ["led", -4, 5.66, -7, 0.3, 0.03, 1.3],
  ["white", 2, 1, -8, 3.8, 2, 1.8], // the cabinet downstairs
];

const commandCircuits = floorHeights.flatMap((base, floor) =>
  commandCabinets[floor].flatMap(({ x, z, w, d }): SolidRow[] => [
    ["metal", x, base + 1, z, w, 2, d],
    ["led", x, base + 1.3, z + 0.26, 0.65, 0.15, 0.02],
  ]),
);

const districtPieces: Partial<Record<number, readonly SolidRow[]>> = {
  [districts.blackwater]: labBenches,
  [districts.turkeyPoint]: commandCircuits,
};

/** A building across the street from the roof. */
export interface StreetBlock {
  side: 1 | -1;
  x: number;
  z: number;
  height: number;
  material: "wall" | "brick";
  windows: readonly { x: number; y: number; z: number }[]; // the panes' centres
}

export const streetBlocks: readonly StreetBlock[] = Array.from({ length: 6 }, (_, index) => {
  const side = index % 2 === 0 ? 1 : -1;
  const x = 14 * side;
  const z = -25 - 9 * Math.floor(index / 2);
  const height = 8 + 3 * (index % 3);
  const rows = Array.from({ length: Math.ceil((height - 2) / 2.4) }, (_, row) => 2 + 2.4 * row);
  const windows = rows.flatMap((y) => [x - 2, x + 1.5].map((pane) => ({ x: pane, y, z: z + 3.51 })));
  return { side, x, z, height, material: side === 1 ? "wall" : "brick", windows };
});

/** What the hero sees and shoots at from the roof. Port Dover's street ends at the water. */
function street(district: number): SolidRow[] {
  const [crate, container] = streetCargo;
  const { z, depth, road } =
    district === districts.portDover ? { z: -30, depth: 20, road: 18 } : { z: -34, depth: 24, road: 24 };
  return [
    ["floor", 0, -0.2, z, 44, 0.4, depth],
    ["metal", 0, 0.01, z, 14, 0.03, road],
    ...streetBlocks.flatMap((block): SolidRow[] => [
      [block.material, block.x, block.height / 2, block.z, 10, block.height, 7],
      ...block.windows.map((pane): SolidRow => ["rubber", pane.x, pane.y, pane.z, 1.5, 1.5, 0.04]),
      ["white", 7 * block.side, 0.08, block.z, 1.5, 0.15, 7],
    ]),
    ...[-7, 7].flatMap((x): SolidRow[] => [
      ["metal", x, 2.5, -29, 0.12, 5, 0.12],
      ["led", x, 5, -29, 1, 0.1, 0.35],
    ]),
    ["wood", crate.x, 0.7, crate.z, crate.w, 1.4, crate.d],
    ["metal", container.x, 1, container.z, container.w, 2, container.d],
  ];
}

/** Every box of a district's building, for the picture and for shots alike. */
export function interiorSolids(district: number): Solid[] {
  const rows = [
    ...slabs,
    ...walls(0),
    ...walls(1),
    ...ceilings(),
    ...treads(),
    ...shelves(district),
    ...desks(),
    ...(districtPieces[district] ?? []),
    ...street(district),
    ...interiorProps(district),
  ];
  return rows.map(([material, x, y, z, w, h, d]) => ({ material, x, y, z, w, h, d }));
}
