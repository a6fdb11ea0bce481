import { ExtrudeGeometry, Group, type Material, Shape, TorusGeometry } from "three";
import { districts } from "../../../core/tables";
import { type Pair, sides, tipForward, tipSideways, upTo } from "../../../drawing/measures";
import { addBox, addGeometry, addLink, addRing, dishGeometry, place } from "../../../drawing/shapes/placing";
import type { MaterialFactory } from "../district-materials";
import { accentMaterial, type FrontageKit, frontageKit } from "./frontage-kit";

const gantrySlots = [0, 3];
/** Its name: it may hang right before the camera. */
export const gantryBeam = "gantry-beam";
// biome-ignore format: radius and height
const dishProfile: readonly Pair[] = [[1.12, 0.54], [0.8, 0.26], [0.5, 0.1], [0.25, 0.025], [0, 0]];

/** The part of a roof that is built on. */
interface RoofDeck extends FrontageKit {
  width: number;
  depth: number;
}

function addSawtoothRoof({ root, boxes, link, steel, panel, glass, width, depth }: RoofDeck): void {
  const half = width / 6;
  const length = Math.min(3.4, 0.44 * depth);
  const z = -0.22 * depth;
  const profile = new Shape().moveTo(-half, 0).lineTo(half, 0).lineTo(half, 1.3).lineTo(-half, 0.2);
  const tooth = new ExtrudeGeometry(profile, { depth: length, bevelEnabled: false });
  for (const bay of [-1, 0, 1]) {
    const x = 2 * half * bay;
    const nearEnd = z + length / 2 + 0.03;
    addGeometry(root, tooth, panel, [x, 0, z - length / 2]);
    boxes([glass, [0.04, 0.8, length - 0.3], [x + half + 0.02, 0.8, z]]);
    for (const third of [-1, 0, 1])
      boxes([steel, [0.08, 0.95, 0.07], [x + half + 0.03, 0.8, z + (third * length) / 3]]);
    link(steel, [x - half, 0.2, nearEnd], [x + half, 1.3, nearEnd], 0.05);
  }
}

function addPipeRack({ boxes, tube, rim, steel, panel, width, depth }: RoofDeck): void {
  const z = 0.28 * depth;
  tube(panel, 0.21, 0.84 * width, [0, 1.12, z], tipSideways);
  for (const side of sides) {
    const x = 0.4 * width * side;
    tube(steel, 0.17, 1.45, [x, 0.725, z]);
    tube(rim, 0.27, 0.14, [x - 0.4 * side, 1.12, z], tipSideways);
    boxes([steel, [0.62, 0.14, 0.62], [x, 0.07, z]]);
  }
}

function addVentStacks({ tube, steel, dark, panel, width, depth }: RoofDeck, slot: number): void {
  const z = 0.12 * depth;
  for (const stack of upTo(3)) {
    const x = 0.3 * width * (stack - 1);
    const height = 1.8 + 0.7 * (slot % 2) + 0.18 * stack;
    tube(panel, 0.33, height, [x, height / 2, z]);
    tube(steel, 0.43, 0.14, [x, height, z]);
    tube(dark, 0.3, 0.02, [x, height + 0.08, z]);
    for (const share of [0.3, 0.7]) tube(steel, 0.355, 0.08, [x, share * height, z]);
  }
}

function addGantry({ root, boxes, link, steel, width, depth }: RoofDeck, accent: Material): void {
  const z = 0.42 * depth;
  const hookX = 0.14 * width;
  addBox(root, accent, [0.94 * width, 0.35, 0.32], [0, 3.7, z]).name = gantryBeam;
  boxes([steel, [0.85, 0.23, 0.48], [hookX, 3.41, z]]);
  for (const side of sides) {
    const x = 0.43 * width * side;
    boxes([steel, [0.22, 3.55, 0.22], [x, 1.775, z]]);
    link(steel, [x, 2.5, z], [x - 1.1 * side, 3.55, z], 0.055);
  }
  link(steel, [hookX, 3.3, z], [hookX, 2.33, z], 0.022);
  addGeometry(root, new TorusGeometry(0.17, 0.04, 6, 12, 1.5 * Math.PI), steel, [hookX, 2.17, z], tipSideways);
}

function addAirHandler({ boxes, rim, steel, dark, panel }: RoofDeck, x: number, z: number): void {
  boxes(
    [steel, [2.85, 0.22, 2.35], [x, 0.11, z]],
    [panel, [2.65, 1.15, 2.15], [x, 0.79, z]],
    [dark, [2.3, 0.04, 1.8], [x, 1.38, z]],
  );
  for (const fin of upTo(8)) boxes([rim, [0.08, 0.07, 1.8], [x + 0.29 * (fin - 3.5), 1.43, z]]);
  for (const side of sides) {
    for (const louvre of upTo(5)) boxes([steel, [2.2, 0.06, 0.08], [x, 0.45 + 0.17 * louvre, z + 1.09 * side]]);
  }
}

function addRoofDish({ root, tube, link, rim, steel, panel }: RoofDeck, x: number, z: number): void {
  tube(rim, 0.75, 0.24, [x, 0.12, z]);
  tube(steel, 0.12, 1.4, [x, 0.9, z]);
  for (const side of sides) link(steel, [x + 0.6 * side, 0.24, z], [x, 1.45, z], 0.04);
  const dish = place(root, new Group(), [x, 1.6, z]);
  dish.rotation.x = 0.38;
  addGeometry(dish, dishGeometry(dishProfile, 20), panel, [0, 0, 0]);
  addRing(dish, rim, [1.12, 0.04], [0, 0.54, 0], tipForward);
  addLink(dish, steel, [0, 0, 0], [0, 1.05, 0], 0.04);
}

function addAntenna({ boxes, tube, steel, dark, panel }: RoofDeck, x: number, z: number): void {
  tube(steel, 0.041, 3.55, [x, 1.775, z]);
  boxes([dark, [0.5, 0.55, 0.33], [x, 1.3, z]]);
  for (const bar of upTo(3)) boxes([panel, [1.1 - 0.17 * bar, 0.04, 0.04], [x, 2.55 + 0.27 * bar, z]]);
}

/** For the centre of a corner facility's roof. */
export function buildRoofLandmark(
  district: number,
  slot: number,
  buildingWidth: number,
  buildingDepth: number,
  material: MaterialFactory,
): Group {
  const width = Math.min(buildingWidth - 1.5, 10);
  const depth = Math.min(buildingDepth - 2, 9);
  const isIndustrial = district === districts.ironworks;
  const kit = frontageKit(material, isIndustrial ? "industrial-roof-landmark" : "containment-roof-landmark");
  const deck = { ...kit, width, depth };
  if (isIndustrial) {
    addSawtoothRoof(deck);
    addPipeRack(deck);
    addVentStacks(deck, slot);
    if (gantrySlots.includes(slot)) addGantry(deck, accentMaterial(kit, district));
  } else {
    for (const share of [-0.27, 0.23]) addAirHandler(deck, -0.27 * width, share * depth);
    addRoofDish(deck, 0.29 * width, -0.04 * depth);
    addAntenna(deck, 0.37 * width, 0.3 * depth);
  }
  return kit.root;
}
