import { Group } from "three";
import type { Point } from "../../../core/geometry";
import { furnitureSites, hasLake, isWithinAny, type Obstacle } from "../../../core/street/district-layout";
import { districtSpec, rowAt } from "../../../core/tables";
import { quarterTurn, sides, type Triple, upTo } from "../../../drawing/measures";
import { addBox, addCylinder, addLump, place } from "../../../drawing/shapes/placing";
import { addCheckpoint, addTanksAndGantry } from "../edge/district-extras";
import { addHarbor, addRefugeShore } from "../edge/waterfront";
import type { TownBuild } from "../town-build";
import { addBooth, addPlanter, addStorageUnit } from "./lane-furniture";
import { addSignOnPosts } from "./signs";

export const streetLampSites: readonly Point[] = [
  { x: 12, z: 11 },
  { x: -12, z: -11 },
  { x: 12, z: -12 },
  { x: -12, z: 12 },
  { x: 12, z: 32 },
  { x: -12, z: -32 },
];

const rubbleConfig = { tries: 85, spread: 88, clearance: 1, colors: [0x929891, 0x727b7a, 0xb3a894] } as const;
const curbLengths = { alongX: 36, alongZ: 35, toBoardwalk: 27.7 } as const; // m
const curbStone = 1.2; // m
const litterRows = [-18, -8, 18, 34] as const;

/** Flush with the street, like all that is walked on; a dark joint sets the stones off. */
function addCurb({ statics, material }: TownBuild, length: number, at: Triple, heading: number): void {
  const curb = place(statics, new Group(), at, heading);
  const stones = Math.round(length / curbStone);
  addBox(curb, material(0x596465), [length, 0.008, 0.47], [0, 0.004, 0]);
  for (const stone of upTo(stones)) {
    const x = ((stone + 0.5) / stones - 0.5) * length;
    addBox(curb, material(0xb3bab5), [length / stones - 0.05, 0.014, 0.35], [x, 0.007, 0]);
  }
}

function addCurbs(town: TownBuild): void {
  for (const sx of sides) {
    for (const sz of sides) {
      const length = sz > 0 && hasLake(town.district) ? curbLengths.toBoardwalk : curbLengths.alongZ;
      addCurb(town, length, [12.4 * sx, 0, (13.5 + length / 2) * sz], quarterTurn);
      addCurb(town, curbLengths.alongX, [31 * sx, 0, 10.6 * sz], 0);
    }
  }
}

interface Furnishing {
  /** What stands on each site of the parking lanes; `row` counts outward from the crossing. */
  addFurniture: (town: TownBuild, site: Point, row: number) => void;
  addExtras?: (town: TownBuild) => void;
}

const furnishings: readonly Furnishing[] = [
  { addFurniture: addPlanter },
  { addFurniture: addStorageUnit, addExtras: addTanksAndGantry },
  { addFurniture: addBooth, addExtras: addCheckpoint },
  { addFurniture: addBooth, addExtras: addHarbor },
  { addFurniture: addBooth, addExtras: addRefugeShore },
];

function addStreetLamp({ statics, thinMaterial }: TownBuild, { x, z }: Point): void {
  addCylinder(statics, thinMaterial(0x45585c, true), 0.09, 5.6, [x, 2.8, z]);
  addCylinder(statics, thinMaterial(0x627376, true), 0.2, 0.8, [x, 0.45, z]);
  addBox(statics, thinMaterial(0x52666a), [0.13, 0.13, 1.5], [x, 5.5, z + 0.6]);
  addBox(statics, thinMaterial(0xe5d49c), [0.55, 0.13, 0.8], [x, 5.4, z + 1.2]);
}

function addStreetSigns(town: TownBuild): void {
  const name = districtSpec(town.district).name.toUpperCase();
  // Across the road from the evacuation board; stacked on it, it would hide the name of the building behind.
  if (town.district > 0) addSignOnPosts(town, { text: name, at: [16, 4.6, -12], width: 6.3 });
  addSignOnPosts(town, {
    text: "DEM-T / KEEP OUT",
    at: [16, 2.3, 13],
    width: 5,
    background: "#433e34",
    foreground: "#efd791",
  });
}

export function addStreetFurniture(town: TownBuild): void {
  const { addFurniture, addExtras } = rowAt(furnishings, town.district);
  addCurbs(town);
  for (const [index, site] of furnitureSites.entries()) addFurniture(town, site, index % 3);
  addExtras?.(town);
  for (const site of streetLampSites) addStreetLamp(town, site);
  addStreetSigns(town);
}

export function addRubble({ statics, material }: TownBuild, obstacles: readonly Obstacle[], draw: () => number): void {
  const { tries, spread, clearance, colors } = rubbleConfig;
  for (const attempt of upTo(tries)) {
    const x = (draw() - 0.5) * spread;
    const z = (draw() - 0.5) * spread;
    if (isWithinAny(obstacles, x, z, clearance)) continue;
    const size = [0.12 + 0.3 * draw(), 0.08 + 0.16 * draw(), 0.15 + 0.45 * draw()] as const;
    addBox(statics, material(colors[attempt % colors.length]), size, [x, 0.08, z], [0, draw() * Math.PI, 0]);
  }
}

/** Bags, a sheet and cartons that nobody came to collect. */
export function addCurbLitter({ statics, material }: TownBuild, draw: () => number): void {
  for (const side of sides) {
    const x = 11.9 * side;
    for (const z of litterRows) {
      for (const bag of upTo(3)) {
        addLump(
          statics,
          material(0x34433d),
          [0.3 + 0.18 * draw(), 0.3, 0.32],
          [x + (draw() - 0.5) * 0.8, 0.2, z + 0.48 * bag],
        );
      }
      addBox(statics, material(0xbcbfb0), [0.45, 0.025, 0.65], [x - 0.8 * side, 0.03, z + 0.4], [0, draw() * 3, 0]);
      for (let carton = 0; carton < 3; carton++) {
        addBox(
          statics,
          material(0x757c77),
          [0.3, 0.18, 0.5],
          [x - 1.1 * side + draw(), 0.09, z - 1 + draw()],
          [0, draw() * 3, 0],
        );
      }
    }
  }
}
