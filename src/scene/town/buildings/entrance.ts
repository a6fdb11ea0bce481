import { Group } from "three";
import { sides } from "../../../drawing/measures";
import { addBox, addBoxes } from "../../../drawing/shapes/placing";
import { darkGlass } from "../district-materials";
import type { TownBuild } from "../town-build";

const awningConfig = { width: 4.7, depth: 1.5, y: 2.4, slope: 0.2 } as const; // m, rad

/** The origin is the foot of the wall, and +z points out of it. */
export function buildDoor({ material }: TownBuild): Group {
  const door = new Group();
  const stone = material(0xc1c3b6);
  const paint = material(0x35464a);
  addBoxes(door, [
    [paint, [1.8, 2, 0.12], [0, 1, 0.07]],
    [stone, [2.12, 0.16, 0.2], [0, 2.08, 0.1]],
    [stone, [2.3, 0.08, 0.6], [0, 0.04, 0.3]],
  ]);
  for (const side of sides) {
    addBoxes(door, [
      [stone, [0.16, 2, 0.2], [0.98 * side, 1, 0.1]],
      [paint, [0.82, 1.84, 0.03], [0.44 * side, 1.02, 0.14]],
      [material(darkGlass), [0.56, 0.7, 0.02], [0.44 * side, 1.45, 0.16]],
      [stone, [0.04, 0.24, 0.05], [0.1 * side, 0.95, 0.18]],
    ]);
  }
  return door;
}

function addAwning(front: Group, { material, theme }: TownBuild): void {
  const { width, depth, y, slope } = awningConfig;
  const cloth = material(theme.accent);
  addBox(front, cloth, [width, 0.04, depth], [0, y + 0.05, 0.8], [slope, 0, 0]);
  addBox(front, cloth, [width, 0.18, 0.03], [0, y - 0.18, depth + 0.03]);
}

/** The door and awning of a building without a frontage. */
export function buildEntrance(town: TownBuild): Group {
  const front = buildDoor(town);
  addAwning(front, town);
  return front;
}
