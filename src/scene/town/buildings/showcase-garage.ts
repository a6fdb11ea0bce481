import { Group } from "three";
import { sides, tipForward, upTo } from "../../../drawing/measures";
import { addBox, addBoxes, addRing, place } from "../../../drawing/shapes/placing";
import type { MaterialFactory } from "../district-materials";

const toolRed = 0x91463e;
const toolSteel = 0x788d91;

/** The width of a shop's front on a wall of the given width. */
export function shopFrontWidth(wallWidth: number): number {
  return Math.min(wallWidth - 0.6, 10.7);
}

function addWorkshop(bay: Group, width: number, material: MaterialFactory): void {
  const red = material(toolRed, true);
  const steel = material(toolSteel, true);
  addBoxes(bay, [
    [material(0x777c69), [width - 0.4, 0.14, 0.65], [0, 0.91, -1.45]], // workbench
    [red, [0.94, 0.75, 0.58], [-0.9, 0.48, -1.43]], // tool chest
    [material(0x314d48), [width - 0.6, 1, 0.06], [0, 1.84, -1.86]], // pegboard
    [red, [0.6, 0.26, 0.36], [-0.35 * width, 0.18, -0.3]],
  ]);
  for (const side of sides) addBox(bay, steel, [0.08, 0.88, 0.48], [side * (width / 2 - 0.45), 0.44, -1.45]);
  for (const drawer of upTo(4)) addBox(bay, steel, [0.8, 0.02, 0.02], [-0.9, 0.24 + 0.16 * drawer, -1.13]);
  for (const tool of upTo(8)) {
    const length = 0.3 + 0.07 * (tool % 3);
    const hook = place(bay, new Group(), [(0.1 * tool - 0.35) * width, 1.84, -1.8]);
    hook.rotation.z = ((tool % 3) - 1) * 0.16;
    addBox(hook, steel, [0.05, length, 0.06], [0, 0, 0]);
    addBox(hook, red, [0.15, 0.08, 0.07], [0, length / 2, 0]);
  }
}

function addClutter(bay: Group, width: number, material: MaterialFactory): void {
  for (const tyre of upTo(3)) {
    addRing(bay, material(0x292d2b), [0.34, 0.105], [0.3 * width, 0.16 + 0.22 * tyre, -0.85], tipForward);
  }
  for (const item of upTo(7)) {
    const at = [0.36 * item - 0.35 * width, 0.07, 0.16 * (item % 3) - 0.2] as const;
    addBox(bay, material(item % 2 === 1 ? 0x8da49d : 0xc2bd9b), [0.16, 0.018, 0.21], at, [0, 0.7 * item, 0]);
  }
}

/** The room behind the auto shop's open bay, in the coordinates of its front. */
export function buildShowcaseGarage(wallWidth: number, material: MaterialFactory): Group {
  const garage = new Group();
  garage.name = "riverside-showcase-garage";
  const front = shopFrontWidth(wallWidth);
  const width = front / 2 - 0.36;
  const bay = place(garage, new Group(), [-front / 4, 0, 0]);
  addBox(bay, material(0x66746c), [width, 2.76, 0.12], [0, 1.38, -1.95]);
  addBox(bay, material(0x87918a), [width, 0.06, 2.2], [0, 0.035, -0.85]);
  for (const side of sides) addBox(bay, material(0x5d726d), [0.12, 2.8, 2], [(side * width) / 2, 1.4, -0.9]);
  addBox(bay, material(0xd4e7d4), [0.75 * width, 0.045, 0.15], [0, 2.65, -0.55]).name = "garage-worklight";
  addWorkshop(bay, width, material);
  addClutter(bay, width, material);
  return garage;
}
