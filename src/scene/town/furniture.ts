import { containmentUnits, furnitureSites, type Obstacle } from "../../core/district-layout";
import type { Point } from "../../core/run-state";
import { districtSpec, rowAt } from "../../core/tables";
import { addBevelBox, addBox, addBoxes, addCylinder, addLump, sides, stepsBelow, upTo } from "./pieces";
import { paintedSign } from "./signs";
import type { TownBuild } from "./town-build";

export const streetLampSites: readonly Point[] = [
  { x: 12, z: 11 },
  { x: -12, z: -11 },
  { x: 12, z: -12 },
  { x: -12, z: 12 },
  { x: 12, z: 32 },
  { x: -12, z: -32 },
];

const rubbleConfig = { tries: 85, spread: 88, clearance: 1, colors: [0x929891, 0x727b7a, 0xb3a894] } as const;
const litterRows = [-18, -8, 18, 34] as const;
const jettyPlaces = [-35, -15, 10, 32] as const;

function addCurbs({ statics, material }: TownBuild): void {
  for (const sx of sides) {
    for (const sz of sides) {
      addBevelBox(statics, material(0xb3bab5), [0.35, 0.24, 35], [12.4 * sx, 0.12, 31 * sz]);
      addBevelBox(statics, material(0xb3bab5), [36, 0.24, 0.35], [31 * sx, 0.12, 10.6 * sz]);
    }
  }
}

function addPlanter({ statics, material }: TownBuild, { x, z }: Point): void {
  const benchX = x - 2 * Math.sign(x);
  addBoxes(statics, [
    [material(0x717e79), [2.3, 0.6, 2.3], [x, 0.3, z]],
    [material(0x816f58), [1.1, 0.2, 2], [benchX, 0.5, z]],
    [material(0x657774), [1.1, 0.7, 0.15], [benchX, 0.85, z - 0.85]],
  ]);
}

function addStorageUnit({ statics, material }: TownBuild, { x, z }: Point, row: number): void {
  addBox(statics, material(row % 2 === 1 ? 0x567c85 : 0x9e6250, true), [3.2, 2.4, 4.4], [x, 1.2, z]);
  addBox(statics, material(0x899894, true), [3.3, 0.12, 4.5], [x, 2.45, z]);
  for (const bar of upTo(5))
    addBox(statics, material(0xb8b4a2), [0.08, 2.2, 0.08], [x + 0.56 * (bar - 2), 1.2, z + 2.23]);
}

function addBooth({ statics, material, theme }: TownBuild, { x, z }: Point): void {
  addBoxes(statics, [
    [material(0x9aaeb2), [3, 1.3, 1.3], [x, 0.65, z]],
    [material(theme.accent), [2.8, 0.22, 0.08], [x, 0.85, z - 0.7 * Math.sign(z)]],
    [material(0xb1eced, true), [0.7, 0.25, 0.45], [x, 3.1, z]],
  ]);
  addCylinder(statics, material(0x627d85, true), 0.09, 2.1, [x, 2, z]);
}

function addTanksAndGantry({ statics, material, theme }: TownBuild): void {
  for (const side of sides) {
    addCylinder(statics, material(0x809096, true), 2.8, 10, [35 * side, 5, -30]);
    addCylinder(statics, material(0xb8b7a9, true), 2.9, 0.7, [35 * side, 10.4, -30]);
    addCylinder(statics, material(0x7f675b, true), 0.55, 14, [35 * side + 4, 7, -32]);
    addBox(statics, material(0x7d8989), [0.7, 7, 0.7], [10 * side, 3.5, -42]);
  }
  addBox(statics, material(theme.accent), [21, 0.8, 0.8], [0, 7, -42]);
}

function addCheckpoint({ root, statics, material }: TownBuild): void {
  paintedSign(root, {
    text: "CONTAINMENT / SECTOR 03",
    at: [0, 0.015, -24],
    width: 9,
    background: "#303f49",
    foreground: "#a4e4e7",
    flat: true,
  });
  for (const { x, z, w, d } of containmentUnits) {
    addBoxes(statics, [
      [material(0x899ea3), [w, 4, d], [x, 2, z]],
      [material(0xd8dfd7), [4, 0.25, 4], [x, 4.15, z]],
      [material(0x264951, true), [2.4, 0.8, 0.08], [x, 3.25, z + d / 2 + 0.04]],
    ]);
  }
}

function addBoardwalk({ root, statics, material }: TownBuild, deckColor: number, text: string): void {
  const post = material(0x4b625f, true);
  for (const x of stepsBelow(-48, 49, 8)) {
    addBox(statics, material(deckColor), [7.6, 0.44, 3.4], [x, 0.22, 43]);
    addBox(statics, post, [0.18, 1.4, 0.18], [x, 0.7, 44.4]);
  }
  for (const x of jettyPlaces) {
    addBox(statics, material(0x776b56), [4.2, 0.25, 6.5], [x, 0.3, 47]);
    for (const side of sides) addCylinder(statics, post, 0.11, 1.8, [x + 1.9 * side, 0.6, 49]);
  }
  paintedSign(root, { text, at: [-28, 2.8, 42.1], width: 8, background: "#264c50", foreground: "#f1ead3" });
}

function addHarbor(town: TownBuild): void {
  addBoardwalk(town, 0x766d59, "PORT DOVER / BOAT EVAC");
  for (const x of jettyPlaces) {
    addBox(town.statics, town.material(0x425d60), [2.6, 0.42, 4.8], [x, 0.25, 51], [0, 0.14, 0]);
    addBox(town.statics, town.material(0xd0d2c2), [1.4, 0.85, 1.3], [x, 0.85, 50.2]);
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
  { addFurniture: addBooth, addExtras: (town) => addBoardwalk(town, 0x7a8064, "TURKEY POINT / REFUGE") },
];

function addStreetLamp({ statics, material }: TownBuild, { x, z }: Point): void {
  addCylinder(statics, material(0x45585c, true), 0.09, 5.6, [x, 2.8, z]);
  addCylinder(statics, material(0x627376, true), 0.2, 0.8, [x, 0.45, z]);
  addBox(statics, material(0x52666a), [0.13, 0.13, 1.5], [x, 5.5, z + 0.6]);
  addBox(statics, material(0xe5d49c), [0.55, 0.13, 0.8], [x, 5.4, z + 1.2]);
}

function addStreetSigns({ root, district }: TownBuild): void {
  if (district > 0)
    paintedSign(root, { text: districtSpec(district).name.toUpperCase(), at: [-16, 4.6, -12], width: 6.3 });
  paintedSign(root, {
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
    if (
      obstacles.some(
        (box) => Math.abs(x - box.x) < box.w / 2 + clearance && Math.abs(z - box.z) < box.d / 2 + clearance,
      )
    )
      continue;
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
