import { interiorWalls, storey } from "./plan";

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

type Box = readonly [x: number, y: number, z: number, w: number, h: number, d: number];

const wallHeights = { ground: 3.8, upper: 3.6, parapet: 1.05 } as const; // m; each reaches the slab above it
const flight = { steps: 24, run: 16, x: 7.8, width: 2.2 } as const;

const slabs: readonly Box[] = [
  [0, -0.2, 0, 22, 0.4, 24],
  [-2.3, 4, 0, 17, 0.4, 24], // the stair well stays open between these two
  [10.1, 4, 0, 1.6, 0.4, 24],
  [7.75, 4, -10, 3.1, 0.4, 4], // its landings
  [7.75, 4, 10, 3.1, 0.4, 4],
  [0, 4, -17, 22, 0.4, 10], // the terrace
];
const ceiling: Box = [0, 7.89, 0, 22, 0.18, 24];

function solid(material: SolidMaterial, [x, y, z, w, h, d]: Box): Solid {
  return { material, x, y, z, w, h, d };
}

/** The floor's walls with their skirting; furniture comes with the dressing. */
function walls(floor: number): Solid[] {
  const base = floor * storey;
  const full = floor === 0 ? wallHeights.ground : wallHeights.upper;
  return interiorWalls(floor).flatMap(({ x, z, w, d, prop }) => {
    if (prop) return [];
    if (z < -12) return solid("brick", [x, base + wallHeights.parapet / 2, z, w, wallHeights.parapet, d]);
    return [
      solid("wall", [x, base + full / 2, z, w, full, d]),
      solid("metal", [x, base + 0.12, z, w + 0.015, 0.18, d + 0.015]),
    ];
  });
}

function treads(): Solid[] {
  const { steps, run, x, width } = flight;
  const depth = run / steps;
  return Array.from({ length: steps }, (_, step) => {
    const top = ((step + 1) * storey) / steps;
    return solid("metal", [x, top - 0.1, run / 2 - (step + 0.5) * depth, width, 0.2, depth + 0.02]);
  });
}

/** Every box of a district's building, for the picture and for shots alike. */
export function interiorSolids(district: number): Solid[] {
  return [...slabs.map((slab) => solid("floor", slab)), solid("wall", ceiling), ...walls(0), ...walls(1), ...treads()];
}
