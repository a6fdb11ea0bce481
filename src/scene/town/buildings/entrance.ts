import { Group, TorusGeometry } from "three";
import { sides, upTo } from "../../../drawing/measures";
import { addBox, addBoxes, addCylinder, addLump, addShape } from "../../../drawing/shapes/placing";
import { darkGlass } from "../district-materials";
import type { TownBuild } from "../town-build";

const awningConfig = { width: 4.7, depth: 1.5, y: 2.4, stripes: 11, slope: 0.2, canvas: 0xd6d2be } as const;
const timber = 0x816f58;

const ring = new TorusGeometry(1, 0.28, 6, 14);

function addDoor(front: Group, { material }: TownBuild): void {
  const stone = material(0xc1c3b6);
  addBoxes(front, [
    [material(0x35464a), [1.8, 2, 0.12], [0, 1, 0.07]],
    [stone, [2.12, 0.16, 0.2], [0, 2.08, 0.1]],
    [stone, [2.3, 0.08, 0.6], [0, 0.04, 0.3]],
  ]);
  for (const side of sides) {
    addBoxes(front, [
      [stone, [0.16, 2, 0.2], [0.98 * side, 1, 0.1]],
      [material(timber), [0.82, 1.84, 0.03], [0.44 * side, 1.02, 0.14]],
      [material(darkGlass), [0.56, 0.7, 0.02], [0.44 * side, 1.45, 0.16]],
      [stone, [0.04, 0.24, 0.05], [0.1 * side, 0.95, 0.18]],
    ]);
  }
}

function addAwning(front: Group, { material, theme }: TownBuild): void {
  const { width, depth, y, stripes, slope, canvas } = awningConfig;
  for (const stripe of upTo(stripes)) {
    const cloth = material(stripe % 2 === 0 ? theme.accent : canvas);
    const x = ((stripe + 0.5) / stripes - 0.5) * width;
    addBox(front, cloth, [width / stripes, 0.04, depth], [x, y + 0.05, 0.8], [slope, 0, 0]);
    addBox(front, cloth, [width / stripes, 0.18, 0.03], [x, y - 0.18, depth + 0.03]);
  }
}

// What was left by the doors keeps close to the wall, since it stops nobody.

function addCratesAndLifeRing(front: Group, { material }: TownBuild, side: number): void {
  for (const [x, y, color] of [
    [2.6, 0.17, 0x4f7f96],
    [3.42, 0.17, 0xc28a4a],
    [2.9, 0.51, 0xbfc4bb],
  ]) {
    addBox(front, material(color), [0.76, 0.32, 0.46], [x * side, y, 0.33]);
    addBox(front, material(0x26383b), [0.66, 0.02, 0.36], [x * side, y + 0.16, 0.33]);
  }
  addShape(front, ring, material(0xd2603a), [0.26, 0.26, 0.26], [-1.45 * side, 1.45, 0.1]);
  for (const x of [2.5, 3.1]) addCylinder(front, material(0x4f7f96, true), 0.27, 0.85, [-x * side, 0.43, 0.36]);
}

function addFirewoodAndBench(front: Group, { material }: TownBuild, side: number): void {
  for (const layer of upTo(4)) {
    for (const log of upTo(7 - layer)) {
      const at = [(2.1 + 0.24 * log + 0.12 * layer) * side, 0.12 + 0.2 * layer, 0.34] as const;
      addCylinder(front, material((log + layer) % 3 === 0 ? timber : 0xb29468), 0.115, 0.5, at, [Math.PI / 2, 0, 0]);
    }
  }
  addBox(front, material(timber), [1.8, 0.07, 0.44], [-2.9 * side, 0.45, 0.32]);
  for (const x of [2.2, 3.6]) addBox(front, material(timber), [0.1, 0.42, 0.38], [-x * side, 0.21, 0.32]);
}

function addBinsAndPot(front: Group, { material }: TownBuild, side: number): void {
  for (const x of [2.4, 3.05]) {
    addCylinder(front, material(0x7f8d8a, true), 0.26, 0.8, [x * side, 0.4, 0.36]);
    addCylinder(front, material(0x536b68, true), 0.29, 0.06, [x * side, 0.83, 0.36]);
  }
  addCylinder(front, material(0x9e6250), 0.22, 0.4, [-1.55 * side, 0.2, 0.34]);
  addLump(front, material(0x56703f), [0.3, 0.38, 0.3], [-1.55 * side, 0.7, 0.34]);
}

const belongings: Partial<Record<number, typeof addBinsAndPot>> = { 3: addCratesAndLifeRing, 4: addFirewoodAndBench };

/** The door and awning of a building without a frontage. The origin is the foot of the wall, and +z points out of it. */
export function buildEntrance(town: TownBuild, buildingIndex: number): Group {
  const front = new Group();
  const addBelongings = belongings[town.district] ?? addBinsAndPot;
  addDoor(front, town);
  addAwning(front, town);
  addBelongings(front, town, sides[buildingIndex % 2]);
  return front;
}
