import { ConeGeometry, CylinderGeometry, Group } from "three";
import type { Obstacle } from "../../core/district-layout";
import { seededRandom } from "../../core/random";
import { rowAt } from "../../core/tables";
import { hasLake, shoreline } from "./lake";
import {
  addBox,
  addCylinder,
  addLump,
  addShape,
  isWithinAny,
  place,
  quarterTurn,
  sides,
  stepsBelow,
  upTo,
} from "./pieces";
import { pick } from "./street-brush";
import { isOnRoad } from "./street-material";
import type { TownBuild } from "./town-build";

/** From `nearest` on, what is no taller than a house hides nobody inside the fence. Metres. */
const outskirtsConfig = { seed: 3319, fence: 50, bay: 2.5, nearest: 57, farthest: 110, plot: 10, verge: 5 } as const;

interface Plot extends TownBuild {
  draw: () => number;
}

const cone = new ConeGeometry(1, 1, 7, 1, true);
/** A prism that lies along z, its ridge up. */
const gable = new CylinderGeometry(1, 1, 1, 3).rotateX(-quarterTurn).toNonIndexed();
gable.computeVertexNormals();

function addPines({ statics, material, draw }: Plot): void {
  for (let pine = 0; pine < 6; pine++) {
    const [x, z, height] = [9 * (draw() - 0.5), 9 * (draw() - 0.5), 4.5 + 3 * draw()];
    const needles = material(pick(draw, [0x35523a, 0x2e4836, 0x476240]));
    for (const tier of upTo(3)) {
      const radius = height * (0.3 - 0.07 * tier);
      addShape(statics, cone, needles, [radius, 0.48 * height, radius], [x, height * (0.28 + 0.24 * tier), z]);
    }
  }
}

function addShadeTree({ statics, material, draw }: Plot): void {
  addCylinder(statics, material(0x54483a), 0.22, 3, [0, 1.5, 0]);
  for (const bough of upTo(3)) {
    const radius = 1.4 + 0.7 * draw();
    const leaves = material(pick(draw, [0x56703f, 0x6f7a45, 0x94803c]));
    addLump(statics, leaves, [radius, 0.8 * radius, radius], [Math.sin(2 * bough), 3.4 + draw(), Math.cos(2 * bough)]);
  }
}

function addCottage({ statics, material, draw }: Plot): void {
  addBox(statics, material(pick(draw, [0xc9c4b0, 0x8aa0a6, 0xa8806a])), [5, 3, 6.5], [0, 1.5, 0]);
  addShape(statics, gable, material(pick(draw, [0x4b5558, 0x70493e])), [3.3, 1.2, 7], [0, 3.6, 0]);
  addBox(statics, material(0x90675f), [0.6, 1.6, 0.6], [1.1, 4.2, 1.5]);
  for (const side of sides) {
    addBox(statics, material(0x26383b), [5.06, 1, 1.1], [0, 1.7, 1.6 * side]);
    addBox(statics, material(0x26383b), [1, 1, 6.56], [1.2 * side, 1.7, 0]);
  }
}

function addContainers({ statics, material, draw }: Plot): void {
  for (const x of [-2.6, 0, 2.6]) {
    for (const level of upTo(draw() < 0.4 ? 2 : 1)) {
      const paint = material(pick(draw, [0x567c85, 0x9e6250, 0xa8934e, 0x899894]), true);
      const container = place(statics, new Group(), [x, 1.2 + 2.42 * level, draw()]);
      addBox(container, paint, [2.3, 2.3, 6], [0, 0, 0]);
      for (const rib of stepsBelow(-2.85, 3, 0.95)) addBox(container, paint, [2.44, 2.42, 0.3], [0, 0, rib]);
    }
  }
}

function addOilTank({ statics, material }: Plot): void {
  addCylinder(statics, material(0x9aa8a7, true), 3.4, 4.4, [0, 2.2, 0]);
  for (const y of [1.4, 2.9, 4.3]) addCylinder(statics, material(0x7f675b, true), 3.46, 0.16, [0, y, 0]);
}

function addCoalHeap({ statics, material, draw }: Plot): void {
  for (const load of upTo(4)) {
    const radius = 1.6 + 1.2 * draw();
    const at = [2 * Math.sin(1.7 * load), 0, 2 * Math.cos(1.7 * load)] as const;
    addLump(statics, material(pick(draw, [0x45474a, 0x55524e])), [radius, 0.7 * radius, radius], at);
  }
}

function addWardTents({ statics, material }: Plot): void {
  for (const side of sides) {
    addBox(statics, material(0xb4c0bd), [3.6, 1.6, 7], [2.2 * side, 0.8, 0]);
    addShape(statics, gable, material(0xd8dfd7), [2.2, 0.8, 7.2], [2.2 * side, 2, 0]);
    addBox(statics, material(0x47767f), [1.2, 1.5, 7.06], [2.2 * side, 0.75, 0]);
  }
}

/** By district: the fence's colour, and what may stand on a plot beyond it. */
const outskirts = [
  { fence: 0x657774, plots: [addCottage, addShadeTree, addShadeTree] },
  { fence: 0x7f675b, plots: [addContainers, addOilTank, addCoalHeap] },
  { fence: 0x9aaeb2, plots: [addWardTents, addWardTents, addPines] },
  { fence: 0xc1c3b6, plots: [addCottage, addCottage, addShadeTree, addContainers] },
  { fence: 0x816f58, plots: [addPines, addPines, addPines, addPines, addShadeTree] },
] as const;

/** Shows where the street ends: rails along the pavements, striped barriers across the roads. */
function addFenceBay(
  { statics, material, theme }: TownBuild,
  color: number,
  x: number,
  z: number,
  heading: number,
): void {
  const { bay } = outskirtsConfig;
  const piece = place(statics, new Group(), [x, 0, z], heading);
  if (isOnRoad(x, z)) {
    addBox(piece, material(0xb3bab5), [bay - 0.2, 0.85, 0.5], [0, 0.425, 0]);
    addBox(piece, material(theme.accent), [bay - 0.6, 0.22, 0.52], [0, 0.55, 0]);
    return;
  }
  for (const side of sides) addBox(piece, material(color), [0.12, 1.25, 0.12], [side * (bay / 2 - 0.06), 0.625, 0]);
  for (const y of [0.35, 0.7, 1.05]) addBox(piece, material(color), [bay, 0.12, 0.05], [0, y, 0]);
}

/** The fence around the street and the land beyond it, around the blocks of the distant city. */
export function addOutskirts(town: TownBuild, city: readonly Obstacle[]): void {
  const { seed, fence, bay, nearest, farthest, plot, verge } = outskirtsConfig;
  const style = rowAt(outskirts, town.district);
  const landEnd = hasLake(town.district) ? shoreline - plot / 2 : Infinity;
  const draw = seededRandom(seed + town.district);
  for (const along of stepsBelow(bay / 2 - fence, fence, bay)) {
    for (const edge of [-fence, fence]) {
      if (edge < landEnd) addFenceBay(town, style.fence, along, edge, 0);
      if (along < landEnd + bay) addFenceBay(town, style.fence, edge, along, quarterTurn);
    }
  }
  const rows = stepsBelow(-farthest, farthest + 1, plot);
  for (const [x, z] of rows.flatMap((x) => rows.map((z) => [x + 2 * draw() - 1, z + 2 * draw() - 1]))) {
    const distance = Math.max(Math.abs(x), Math.abs(z));
    const besideRoad = isOnRoad(x, z, verge);
    if (distance < nearest || z > landEnd || besideRoad || isWithinAny(city, x, z, plot / 2)) continue;
    if (draw() < (distance - nearest) / (farthest - nearest)) continue; // thins out into the haze
    const statics = place(town.statics, new Group(), [x, 0, z], draw() < 0.5 ? 0 : quarterTurn);
    pick(draw, style.plots)({ ...town, statics, draw });
  }
}
