import type { Group, Material } from "three";
import { shopSigns } from "../../../core/street/shop-signs";
import { sides, stepsBelow, upTo } from "../../../drawing/measures";
import { addBox, addBoxes, addGeometry, shardGeometry } from "../../../drawing/shapes/placing";
import { atlasCellPlane, atlasPlane } from "../../../drawing/surfaces/atlas";
import type { MaterialFactory } from "../district-materials";
import { type FrontageKit, frontageKit, frontageName } from "./frontage-kit";
import { interiorCells, type ShopKind, shopKinds } from "./shop-paintings";
import { buildShowcaseGarage, shopFrontWidth } from "./showcase-garage";

/** The index of the shop whose left bay stands open. */
export const autoShop = 0;

const awningSlats = 14;

interface ShopFront extends FrontageKit {
  index: number;
  kind: ShopKind;
  width: number;
  half: number;
  height: number; // of the building
}

function addFraming({ root, rim, dark, index, width, half, height }: ShopFront): void {
  const backWidth = index === autoShop ? half : width;
  addBoxes(root, [
    [dark, [backWidth, 2.85, 0.16], [half - backWidth / 2, 1.48, 0.085]],
    [rim, [width, 0.26, 0.28], [0, 0.13, 0.18]],
    [rim, [width + 0.24, 0.2, 0.3], [0, 2.95, 0.2]],
    [rim, [width + 0.3, 0.15, 0.29], [0, height - 0.3, 0.12]],
  ]);
  for (const x of [-half, 0, half]) addBox(root, rim, [0.24, 3, 0.22], [x, 1.5, 0.18]);
  for (const y of stepsBelow(4.3, height - 0.4, 0.47)) {
    for (const side of sides) addBox(root, rim, [0.36, 0.24, 0.17], [side * half, y, 0.12]);
  }
}

function addSignBand({ root, rim, steel, index, width }: ShopFront, signs: Material): void {
  const rows = shopSigns.length;
  const name = atlasPlane(width - 0.08, 0.88, [0, 1], [(rows - 1 - index + 0.03) / rows, 0.94 / rows]);
  addGeometry(root, name, signs, [0, 3.48, 0.195]).name = "shop-name";
  addBox(root, steel, [width + 0.08, 1, 0.14], [0, 3.48, 0.11]);
  addBox(root, rim, [width + 0.35, 0.16, 0.34], [0, 4.04, 0.17]);
}

function addRolledUpDoor({ root, panel, steel, half }: ShopFront, x: number): void {
  addBox(root, panel, [half - 0.36, 0.25, 0.12], [x, 2.77, 0.19]);
  for (const y of [2.68, 2.76, 2.84]) addBox(root, steel, [half - 0.37, 0.022, 0.026], [x, y, 0.26]);
}

function addRollerDoor({ root, panel, steel, dark, glass, half }: ShopFront, x: number): void {
  addBoxes(root, [
    [panel, [half - 0.36, 2.56, 0.08], [x, 1.49, 0.19]],
    [dark, [half - 0.85, 0.34, 0.035], [x, 2.03, 0.254]],
    [steel, [0.42, 0.08, 0.08], [x, 0.72, 0.29]],
  ]);
  for (const y of stepsBelow(0.36, 2.8, 0.17)) addBox(root, steel, [half - 0.37, 0.022, 0.026], [x, y, 0.24]);
  for (const pane of [-0.75, 0, 0.75]) addBox(root, glass, [0.62, 0.26, 0.014], [x + pane, 2.03, 0.279]);
}

function addGarageBays(front: ShopFront, wallWidth: number): void {
  addRollerDoor(front, front.half / 2);
  if (front.index === autoShop) {
    addRolledUpDoor(front, -front.half / 2);
    front.root.add(buildShowcaseGarage(wallWidth, front.material));
  } else {
    addRollerDoor(front, -front.half / 2);
  }
}

function addDisplay({ root, rim, steel, glass, kind }: ShopFront, x: number, width: number, interior: Material): void {
  addGeometry(root, atlasCellPlane(width, 2.2, interiorCells[kind], 0.012), interior, [x, 1.59, 0.177]);
  addBox(root, rim, [width + 0.14, 0.13, 0.2], [x, 2.67, 0.24]);
  addBox(root, rim, [width + 0.14, 0.13, 0.18], [x, 0.49, 0.24]);
  for (const side of sides) {
    const edge = (side * width) / 2;
    const glint = shardGeometry([edge, 1.1, 0], [edge, -0.7, 0], [edge - 0.48 * side, 0.78, 0]);
    addGeometry(root, glint, glass, [x, 1.59, 0.245]);
    addBox(root, steel, [0.1, 2.2, 0.15], [x + edge, 1.59, 0.23]);
  }
}

function addShopWindow(front: ShopFront, side: number, interior?: Material): void {
  const { root, steel, glass, material, kind, half } = front;
  const x = 0.56 * half * side;
  const width = half - 0.94;
  if (interior) addDisplay(front, x, width, interior);
  else addBox(root, glass, [width, 2.2, 0.07], [x, 1.59, 0.19]);
  addBox(root, steel, [0.045, 2.2, 0.07], [x, 1.57, 0.25]);
  addBox(root, steel, [width, 0.055, 0.07], [x, 1.55, 0.25]);
  const [boards, color] = kind === "hardware" ? [3, 0x8d806d] : [1, 0x6f7166];
  for (const board of upTo(boards)) {
    const tilt = side * (0.13 + 0.08 * board);
    addBox(root, material(color), [width + 0.04, 0.17, 0.06], [x, 0.83 + 0.52 * board, 0.31], [0, 0, tilt]);
  }
}

function addWindowsAndDoor(front: ShopFront, interior?: Material): void {
  for (const side of sides) addShopWindow(front, side, interior);
  addBoxes(front.root, [
    [front.steel, [1.32, 2.61, 0.12], [0, 1.39, 0.235]], // just proud of the middle pilaster
    [front.glass, [1.08, 1.6, 0.025], [0, 1.76, 0.301]],
    [front.rim, [0.04, 0.29, 0.065], [0.43, 1.3, 0.34]],
  ]);
}

function addAwning({ root, rim, steel, material, width, half }: ShopFront): void {
  const slatWidth = width / awningSlats;
  for (const slat of upTo(awningSlats)) {
    const x = (slat + 0.5) * slatWidth - half;
    const cloth = slat % 2 === 1 ? material(0x496958) : rim;
    addBox(root, cloth, [slatWidth, 0.06, 0.95], [x, 2.83, 0.59], [0.16, 0, 0]);
    addBox(root, cloth, [slatWidth, 0.24, 0.045], [x, 2.66, 1.02]);
  }
  for (const side of sides) addBox(root, steel, [0.04, 0.06, 0.88], [side * (half - 0.14), 2.62, 0.61], [-0.3, 0, 0]);
}

function addPharmacyCross({ root, rim, material, half }: ShopFront): void {
  const x = 0.6 - half;
  const red = material(0x963f3b, true);
  addBoxes(root, [
    [rim, [1.32, 1.45, 0.23], [x, 4.88, 0.22]],
    [red, [0.32, 1.05, 0.04], [x, 4.88, 0.355]],
    [red, [1.02, 0.31, 0.04], [x, 4.88, 0.355]],
  ]);
}

function addBalconyAndLadder({ root, steel, half, height }: ShopFront): void {
  const x = 0.4 * half;
  const ladderX = half - 0.44;
  const ladderY = Math.min(height - 1, 6.4);
  addBox(root, steel, [2.6, 0.12, 0.8], [x, 5.1, 0.4]);
  addBox(root, steel, [2.6, 0.055, 0.06], [x, 5.92, 0.76]);
  for (const side of sides) {
    addBox(root, steel, [0.06, 0.84, 0.06], [x + 1.25 * side, 5.52, 0.76]);
    addBox(root, steel, [0.045, 2.7, 0.045], [ladderX + 0.24 * side, ladderY, 0.34]);
  }
  for (const bar of upTo(8)) addBox(root, steel, [0.027, 0.76, 0.027], [x - 1.15 + 0.33 * bar, 5.52, 0.76]);
  for (const rung of upTo(9)) addBox(root, steel, [0.49, 0.034, 0.034], [ladderX, ladderY - 1.24 + 0.3 * rung, 0.34]);
}

const tradeTrim: Partial<Record<ShopKind, (front: ShopFront) => void>> = {
  market: addAwning,
  pharmacy: addPharmacyCross,
  hardware: addBalconyAndLadder,
};

/** The origin is the foot of the wall, and +z points out of it. Without an interior the windows are plain glass. */
export function createShopFacade(
  index: number,
  wallWidth: number,
  height: number,
  material: MaterialFactory,
  signs: Material,
  interior?: Material,
): Group {
  const kit = frontageKit(material, frontageName("riverside", shopSigns[index]));
  const width = shopFrontWidth(wallWidth);
  const front: ShopFront = { ...kit, index, kind: shopKinds[index], width, half: width / 2, height };
  addFraming(front);
  addSignBand(front, signs);
  if (front.kind === "garage") addGarageBays(front, wallWidth);
  else addWindowsAndDoor(front, interior);
  tradeTrim[front.kind]?.(front);
  return kit.root;
}
