import { Group } from "three";
import { containmentUnits } from "../../../core/street/district-layout";
import { sides, stepsBelow } from "../../../drawing/measures";
import { addBox, addBoxes, addCylinder, place } from "../../../drawing/shapes/placing";
import { darkGlass } from "../district-materials";
import { paintedSign } from "../props/signs";
import { screenOf, type TownBuild } from "../town-build";

export function addTanksAndGantry({ statics, material, theme, screens }: TownBuild): void {
  for (const side of sides) {
    const x = 35 * side;
    const drum = addCylinder(statics, material(0x809096, true), 2.8, 10, [x, 5, -30]);
    const lid = addCylinder(statics, material(0xb8b7a9, true), 2.9, 0.7, [x, 10.4, -30]);
    const pipe = addCylinder(statics, material(0x7f675b, true), 0.55, 14, [x + 4, 7, -32]);
    screens.push(screenOf(drum), screenOf(lid), screenOf(pipe));
    for (const y of stepsBelow(2.5, 11, 2.5)) addCylinder(statics, material(0x455a60, true), 2.85, 0.14, [x, y, -30]);
    addBox(statics, material(0x7d8989), [0.7, 7, 0.7], [10 * side, 3.5, -42]);
  }
  addBox(statics, material(theme.accent), [21, 0.8, 0.8], [0, 7, -42]);
}

/** Two containment units beside the road, and the warning between them. */
export function addCheckpoint({ root, statics, material, theme, screens }: TownBuild): void {
  paintedSign(root, {
    text: "CONTAINMENT / SECTOR 03",
    at: [0, 0.015, -24],
    width: 9,
    background: "#303f49",
    foreground: "#a4e4e7",
    flat: true,
  });
  const steel = material(0x264951, true);
  for (const { x, z, w, d } of containmentUnits) {
    const front = d / 2;
    // The lid is wider, and the air filter stands on it.
    screens.push({ x, z, w, d, base: 0, height: 4 }, { x, z, w: 4, d: 4, base: 4, height: 4.75 });
    addBoxes(place(statics, new Group(), [x, 0, z]), [
      [material(0x899ea3), [w, 4, d], [0, 2, 0]],
      [material(0xd8dfd7), [4, 0.25, 4], [0, 4.15, 0]],
      [steel, [2.4, 0.8, 0.08], [0, 3.25, front + 0.04]],
      [steel, [w + 0.08, 0.3, d + 0.08], [0, 0.15, 0]],
      [material(theme.accent), [w + 0.04, 0.16, d + 0.04], [0, 2.6, 0]],
      [steel, [1.3, 2.2, 0.06], [0, 1.2, front + 0.03]], // the door's frame, leaf and port
      [material(0x9aa8a7, true), [1.1, 2, 0.06], [0, 1.2, front + 0.06]],
      [material(darkGlass), [0.5, 0.36, 0.03], [0, 1.75, front + 0.1]],
      [material(darkGlass), [w + 0.06, 0.7, 1.8], [0, 1.85, 0]], // a window in each side
      [material(0x9aa8a7, true), [1.3, 0.45, 1], [0.6, 4.5, -0.5]], // the air filter
      [steel, [1.1, 0.03, 0.8], [0.6, 4.74, -0.5]],
    ]);
  }
}
