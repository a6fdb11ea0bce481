import { Group } from "three";
import type { Point } from "../../../core/geometry";
import { sides, stepsBelow, upTo } from "../../../drawing/measures";
import { addBevelBox, addBox, addBoxes, addCylinder, place } from "../../../drawing/shapes/placing";
import type { TownBuild } from "../town-build";

const darkSteel = 0x455a60;

function addBench({ statics, material }: TownBuild, x: number, z: number): void {
  const frame = material(0x657774, true);
  for (const slat of [-0.42, -0.14, 0.14, 0.42])
    addBox(statics, material(0x816f58), [0.25, 0.08, 2], [x + slat, 0.56, z]);
  for (const y of [0.82, 1.08]) addBox(statics, material(0x657774), [1.1, 0.2, 0.07], [x, y, z - 0.85]);
  for (const side of sides) {
    addBox(statics, frame, [1, 0.52, 0.09], [x, 0.26, z + 0.75 * side]);
    addBox(statics, frame, [0.07, 0.7, 0.07], [x + 0.45 * side, 0.85, z - 0.92]);
  }
}

/** A tree's bed, and a bench toward the road. */
export function addPlanter(town: TownBuild, { x, z }: Point): void {
  const { statics, material } = town;
  addBox(statics, material(0x717e79), [2.3, 0.6, 2.3], [x, 0.3, z]);
  addBox(statics, material(0x463a2c), [2, 0.02, 2], [x, 0.61, z]);
  for (const side of sides) {
    addBox(statics, material(0x929891), [2.36, 0.1, 0.22], [x, 0.64, z + 1.07 * side]);
    addBox(statics, material(0x929891), [0.22, 0.1, 1.92], [x + 1.07 * side, 0.64, z]);
  }
  addBench(town, x - 2 * Math.sign(x), z);
}

/** A ribbed steel container, its doors toward +z. */
export function addStorageUnit({ statics, material }: TownBuild, { x, z }: Point, row: number): void {
  const unit = place(statics, new Group(), [x, 0, z]);
  const paint = material(row % 2 === 1 ? 0x567c85 : 0x9e6250, true);
  const roof = material(0x899894, true);
  addBox(unit, paint, [3.2, 2.4, 4.4], [0, 1.2, 0]);
  addBox(unit, roof, [3.3, 0.12, 4.5], [0, 2.45, 0]);
  for (const bar of upTo(5)) addBox(unit, material(0xb8b4a2), [0.08, 2.2, 0.08], [0.56 * (bar - 2), 1.2, 2.23]);
  for (const y of [0.5, 1.9]) addBox(unit, material(darkSteel, true), [3.1, 0.09, 0.05], [0, y, 2.22]);
  for (const rib of stepsBelow(-1.8, 1.9, 0.4)) {
    addBox(unit, paint, [3.3, 2.2, 0.16], [0, 1.2, rib]);
    addBox(unit, roof, [3, 0.05, 0.16], [0, 2.53, rib]);
  }
  for (const side of sides) {
    for (const end of sides) addBox(unit, material(darkSteel, true), [0.16, 2.4, 0.16], [1.58 * side, 1.2, 2.16 * end]);
  }
}

/** A supply counter under a lamp, its coloured strip toward the crossing. */
export function addBooth({ statics, material, thinMaterial, theme }: TownBuild, { x, z }: Point): void {
  const booth = place(statics, new Group(), [x, 0, z], z > 0 ? Math.PI : 0);
  const steel = material(darkSteel, true);
  addBevelBox(booth, material(0x9aaeb2), [3, 1.3, 1.3], [0, 0.65, 0]);
  addCylinder(booth, thinMaterial(0x627d85, true), 0.09, 2.1, [0, 2, 0]);
  addBoxes(booth, [
    [material(theme.accent), [2.8, 0.22, 0.08], [0, 0.85, 0.7]],
    [thinMaterial(0xb1eced, true), [0.7, 0.25, 0.45], [0, 3.1, 0]],
    [thinMaterial(darkSteel, true), [0.8, 0.05, 0.55], [0, 3.25, 0]],
    [steel, [3.06, 0.16, 1.36], [0, 0.08, 0]],
    [material(0x627d85, true), [3.12, 0.06, 1.42], [0, 1.33, 0]],
  ]);
  for (const door of [-0.95, 0, 0.95]) {
    addBox(booth, material(0x7d9498, true), [0.84, 0.9, 0.03], [door, 0.7, -0.66]);
    addBox(booth, steel, [0.05, 0.2, 0.04], [door + 0.3, 0.8, -0.69]);
    addBox(booth, steel, [0.7, 0.3, 0.03], [door, 0.45, 0.66]);
  }
}
