import { ConeGeometry, CylinderGeometry, Group, type Material } from "three";
import { rowAt } from "../../../core/tables";
import { type Pair, sides, stepsBelow, type Triple, tipForward, upTo } from "../../../drawing/measures";
import { addBox, addGeometry, addRing, addShape, dishGeometry, place, span } from "../../../drawing/shapes/placing";
import type { MaterialFactory } from "../district-materials";
import { accentMaterial, type FrontageKit, frontageKit } from "./frontage-kit";
import { landmarkBoard } from "./landmark-boards";

export const landmarkNames = [
  "Riverside clock house",
  "Ironworks pressure tower",
  "Blackwater signal array",
  "Port Dover harbor light",
  "Turkey Point lookout",
] as const;

const corners = sides.flatMap((sideX) => sides.map((sideZ): Pair => [sideX, sideZ]));
// biome-ignore format: radius and height
const dishProfile: readonly Pair[] = [[2, 0.8], [1.5, 0.47], [0.9, 0.17], [0.4, 0.04], [0, 0]];
const clockHands = [
  { length: 0.5, width: 0.07, angle: 0.52 },
  { length: 0.68, width: 0.045, angle: 2.62 },
] as const;

const roundCylinder = new CylinderGeometry(1, 1, 1, 16);

function addDrum({ root }: FrontageKit, material: Material, radius: number, height: number, y: number): void {
  addShape(root, roundCylinder, material, [radius, height, radius], [0, y, 0]);
}

function addStrut({ root, steel }: FrontageKit, from: Triple, to: Triple, radius = 0.045): void {
  span(addShape(root, roundCylinder, steel, [radius, 1, radius], from), from, to);
}

function addClock({ root, rim, steel, dark }: FrontageKit): void {
  const clock = place(root, new Group(), [0, 2.04, 1.67]);
  const addMark = (material: Material, size: Triple, angle: number, reach: number) =>
    addBox(clock, material, size, [reach * Math.sin(angle), reach * Math.cos(angle), 0.04], [0, 0, -angle]);
  addGeometry(clock, new CylinderGeometry(0.91, 0.91, 0.04, 32), rim, [0, 0, 0], tipForward);
  addRing(clock, steel, [0.94, 0.05], [0, 0, 0.02]);
  for (const hour of upTo(12)) addMark(steel, [0.038, hour % 3 === 0 ? 0.16 : 0.09, 0.02], (hour * Math.PI) / 6, 0.76);
  for (const { length, width, angle } of clockHands) addMark(dark, [width, length, 0.04], angle, length / 2);
}

function buildClockHouse(kit: FrontageKit): void {
  const { root, boxes, rim, steel, dark, material } = kit;
  boxes(
    [material(0x90675f), [3.3, 3.3, 3.3], [0, 1.65, 0]],
    [rim, [3.75, 0.3, 3.75], [0, 0.16, 0]],
    [rim, [3.65, 0.21, 3.65], [0, 3.25, 0]],
    [steel, [3.82, 0.25, 3.82], [0, 3.5, 0]],
  );
  const pyramid = new ConeGeometry(2.65, 1.25, 4).toNonIndexed();
  pyramid.computeVertexNormals();
  addGeometry(root, pyramid, dark, [0, 4.23, 0], [0, Math.PI / 4, 0]);
  for (const [sideX, sideZ] of corners) {
    boxes(
      [rim, [0.16, 2.75, 0.08], [1.43 * sideX, 1.7, 1.655 * sideZ]],
      [rim, [0.08, 2.75, 0.16], [1.655 * sideX, 1.7, 1.43 * sideZ]],
    );
  }
  addClock(kit);
}

function addTowerLegs(kit: FrontageKit): void {
  const { boxes, rim, steel } = kit;
  for (const [sideX, sideZ] of corners) {
    const [x, z] = [1.65 * sideX, 1.65 * sideZ];
    boxes([steel, [0.18, 3.9, 0.18], [x, 1.95, z]], [rim, [0.65, 0.2, 0.65], [x, 0.1, z]]);
    addStrut(kit, [x, 0.45, z], [-x, 3.45, z]);
    addStrut(kit, [2.52 * sideX, 3.4, 2.5 * sideZ], [2.52 * sideX, 4.27, 2.5 * sideZ]);
  }
  for (const side of sides) {
    addStrut(kit, [2.52 * side, 4.27, -2.5], [2.52 * side, 4.27, 2.5]);
    addStrut(kit, [0.26 * side, 0, 2.55], [0.26 * side, 4.1, 2.55], 0.03);
  }
  for (const y of stepsBelow(0.24, 3.9, 0.28)) addStrut(kit, [-0.26, y, 2.55], [0.26, y, 2.55], 0.022);
}

function buildPressureTower(kit: FrontageKit): void {
  const { root, boxes, rim, steel, panel } = kit;
  addTowerLegs(kit);
  boxes([steel, [5.2, 0.13, 5.2], [0, 3.38, 0]]);
  addDrum(kit, panel, 2.2, 3.1, 4.9);
  addDrum(kit, steel, 2.26, 0.17, 3.48);
  addDrum(kit, steel, 2.27, 0.16, 6.31);
  for (const y of [4.1, 5.5]) addRing(root, steel, [2.23, 0.045], [0, y, 0], tipForward);
  addGeometry(root, new ConeGeometry(2.3, 0.66, 24), rim, [0, 6.68, 0]);
}

function buildSignalArray(kit: FrontageKit, accent: Material): void {
  const { root, boxes, rim, steel, panel } = kit;
  boxes([panel, [4.3, 1.1, 3.6], [0, 0.55, 0]], [steel, [4.55, 0.18, 3.82], [0, 1.19, 0]]);
  for (const side of sides) {
    const mastX = 1.85 * side;
    boxes([steel, [0.22, 2.5, 0.28], [0.9 * side, 2.3, 0]], [steel, [0.08, 3.5, 0.08], [mastX, 2.8, -1.25]]);
    addStrut(kit, [0.9 * side, 1.3, -1.4], [0.9 * side, 3.55, 0], 0.08);
    for (const bar of upTo(4)) boxes([rim, [1.1 - 0.14 * bar, 0.045, 0.045], [mastX, 3.4 + 0.27 * bar, -1.25]]);
  }
  const dish = place(root, new Group(), [0, 3.4, 0]);
  dish.rotation.x = 0.85;
  addGeometry(dish, dishGeometry(dishProfile, 32), panel, [0, 0, 0]);
  addRing(dish, rim, [2, 0.055], [0, 0.8, 0], tipForward);
  addBox(dish, accent, [0.11, 1.8, 0.11], [0, 0.9, 0]);
}

function buildHarborLight(kit: FrontageKit, accent: Material): void {
  const { root, boxes, rim, steel, dark, panel } = kit;
  boxes([panel, [4.2, 0.5, 3.6], [0, 0.25, 0]], [steel, [2.8, 0.22, 2.8], [0, 3.8, 0]]);
  addDrum(kit, rim, 1.25, 3.6, 2);
  addDrum(kit, accent, 0.7, 0.85, 4.4);
  for (const y of stepsBelow(0.55, 3.4, 0.55)) addRing(root, steel, [1.27, 0.035], [0, y, 0], tipForward);
  for (const [sideX, sideZ] of corners) boxes([steel, [0.08, 1.1, 0.08], [0.95 * sideX, 4.43, 0.95 * sideZ]]);
  addGeometry(root, new ConeGeometry(1.55, 0.85, 12), dark, [0, 5.28, 0]);
}

function buildLookout(kit: FrontageKit): void {
  const { boxes, rim, steel, dark, panel } = kit;
  boxes([panel, [4, 0.24, 3.8], [0, 3.7, 0]], [dark, [4.5, 0.2, 4.2], [0, 4.8, 0]]);
  for (const [sideX, sideZ] of corners) boxes([steel, [0.18, 3.8, 0.18], [1.5 * sideX, 1.9, 1.4 * sideZ]]);
  for (const side of sides) {
    boxes([rim, [4, 0.9, 0.12], [0, 4.25, 1.7 * side]], [rim, [0.12, 0.9, 3.5], [1.83 * side, 4.25, 0]]);
    addStrut(kit, [1.4 * side, 0.25, -1.4], [-1.4 * side, 3.65, -1.4]);
  }
}

interface LandmarkModel {
  build: (kit: FrontageKit, accent: Material) => void;
  board: Pair;
  boardAt: Triple;
}

const landmarkModels: readonly LandmarkModel[] = [
  { build: buildClockHouse, board: [2.9, 0.4], boardAt: [0, 0.62, 1.7] },
  { build: buildPressureTower, board: [3.5, 0.58], boardAt: [0, 4.8, 2.215] },
  { build: buildSignalArray, board: [3.7, 0.53], boardAt: [0, 0.62, 1.815] },
  { build: buildHarborLight, board: [3.8, 0.48], boardAt: [0, 0.6, 1.83] },
  { build: buildLookout, board: [3.7, 0.48], boardAt: [0, 4.2, 1.79] },
];

/** What tells the district apart from afar; the origin is its foot. */
export function buildLandmark(district: number, material: MaterialFactory, atlas: Material): Group {
  const { build, board, boardAt } = rowAt(landmarkModels, district);
  const kit = frontageKit(material, rowAt(landmarkNames, district));
  build(kit, accentMaterial(kit, district));
  place(kit.root, landmarkBoard(...board, "name", atlas), boardAt);
  return kit.root;
}
