import type { Group, Material } from "three";
import { districts } from "../../../core/tables";
import { type Pair, sides, stepsBelow, tipSideways, upTo } from "../../../drawing/measures";
import { addGeometry, addRing, revealFrame } from "../../../drawing/shapes/placing";
import { litGlass, type MaterialFactory } from "../district-materials";
import { atlasRowPlane, facilitySigns, hazardRow, windowBandRow } from "./facility-signs";
import { accentMaterial, type FrontageKit, frontageKit, frontageName } from "./frontage-kit";

/** Metres. A building taller than `upperBandAbove` gets a band of windows over its front. */
const facilityConfig = { widest: 11.6, tallest: 4.25, nameDrop: 0.47, upperBandAbove: 5.8, glazingRow: 0.8 } as const;

interface FacilityFront extends FrontageKit {
  accent: Material;
  signs: Material;
  slot: number;
  width: number;
  top: number;
  nameY: number;
  height: number; // of the building
}

interface Reveal {
  name: string;
  at: Pair;
  outer: Pair;
  inner: Pair;
  depth?: Pair;
}

function addReveal({ root }: FacilityFront, material: Material, { name, at, outer, inner, depth }: Reveal): void {
  addGeometry(root, revealFrame(...outer, ...inner, depth?.[0], depth?.[1]), material, [...at, 0]).name = name;
}

function addNameAndFraming(front: FacilityFront): void {
  const { root, boxes, rim, steel, dark, signs, slot, width, top, nameY } = front;
  addGeometry(root, atlasRowPlane(width - 0.5, 0.72, slot), signs, [0, nameY, 0.28]).name = "facility-name";
  boxes(
    [dark, [width - 0.04, top, 0.13], [0, top / 2, 0.065]], // within the rim: flush sides would flicker
    [steel, [width - 0.32, 0.83, 0.17], [0, nameY, 0.16]],
    [rim, [width + 0.16, 0.19, 0.32], [0, top, 0.16]],
  );
  for (const side of sides) boxes([rim, [0.26, top, 0.31], [side * (width / 2 - 0.13), top / 2, 0.155]]);
}

function addLoadingBay(front: FacilityFront): void {
  const { root, boxes, steel, panel, accent, signs } = front;
  const x = -0.12 * front.width;
  const width = 0.64 * front.width;
  const height = front.nameY - 0.58;
  const y = height / 2 + 0.08;
  boxes([panel, [width, height, 0.1], [x, y, 0.17]], [steel, [width + 0.52, 0.26, 0.31], [x, height + 0.18, 0.17]]);
  for (const slatY of stepsBelow(0.27, height, 0.22)) boxes([steel, [width - 0.1, 0.034, 0.045], [x, slatY, 0.234]]);
  for (const along of stepsBelow(0.2 - width / 2, width / 2, 0.5)) {
    boxes([panel, [0.13, 0.06, 0.035], [x + along, height + 0.18, 0.35]]);
  }
  for (const side of sides) {
    const railX = x + side * (width / 2 + 0.1);
    boxes([steel, [0.2, height + 0.18, 0.28], [railX, y, 0.16]], [accent, [0.19, 1.1, 0.035], [railX, 0.55, 0.3]]);
    // Stood on end, so that the stripes keep their slant.
    addGeometry(root, atlasRowPlane(0.9, 0.19, hazardRow), signs, [railX, 0.54, 0.322], tipSideways);
  }
  addReveal(front, steel, {
    name: "loading-bay-reveal",
    at: [x, y],
    outer: [width + 0.16, height + 0.16],
    inner: [width - 0.08, height - 0.08],
    depth: [0.2, 0.31],
  });
}

function addServiceDoor(front: FacilityFront): void {
  const { boxes, rim, steel, dark, panel, glass } = front;
  const x = front.width / 2 - 1.15;
  addReveal(front, steel, { name: "service-door-reveal", at: [x, 1.13], outer: [1.36, 2.26], inner: [1.12, 2.05] });
  addReveal(front, dark, {
    name: "service-door-window-seal",
    at: [x, 1.65],
    outer: [0.87, 0.55],
    inner: [0.79, 0.47],
    depth: [0.181, 0.224],
  });
  boxes(
    [panel, [1.12, 2.05, 0.022], [x, 1.13, 0.17]],
    [glass, [0.79, 0.47, 0.02], [x, 1.65, 0.192]],
    [rim, [0.05, 0.24, 0.07], [x + 0.41, 1.05, 0.22]],
  );
  for (const y of stepsBelow(2.5, front.nameY - 0.42, 0.15)) boxes([steel, [1.4, 0.046, 0.1], [x, y, 0.19]]);
}

function addHosePoint({ root, boxes, tube, link, steel, panel, accent, width }: FacilityFront): void {
  const x = 0.5 - width / 2;
  tube(panel, 0.075, 2.9, [x, 1.55, 0.26]);
  for (const y of [0.45, 1.38, 2.38]) boxes([steel, [0.22, 0.07, 0.22], [x, y, 0.24]]);
  addRing(root, accent, [0.18, 0.026], [x, 1.36, 0.42]);
  link(steel, [x - 0.18, 1.36, 0.42], [x + 0.18, 1.36, 0.42], 0.02);
}

/** Small panes, a few of them lit: plain glass of this size is a black slab. */
function addClerestory(front: FacilityFront): void {
  const { boxes, rim, steel, panel, glass, material, width, top } = front;
  const height = front.height - top - 0.8;
  const y = (top + front.height - 0.35) / 2;
  const inner: Pair = [(width - 1.6) / 6, height - 0.2];
  const outer: Pair = [inner[0] + 0.12, height];
  const rows = Math.ceil(inner[1] / facilityConfig.glazingRow);
  const rowHeight = inner[1] / rows;
  boxes(
    [steel, [width - 0.35, height, 0.16], [0, y, 0.08]],
    [rim, [width - 0.1, 0.12, 0.36], [0, y - height / 2 - 0.06, 0.18]],
  );
  for (const side of sides) boxes([steel, [0.12, height, 0.3], [side * (width / 2 - 0.17), y, 0.16]]);
  for (const pane of upTo(6)) {
    const x = ((pane - 2.5) * (width - 0.5)) / 6;
    boxes([glass, [...inner, 0.035], [x, y, 0.185]], [panel, [0.04, inner[1], 0.04], [x, y, 0.22]]);
    for (const row of upTo(rows)) {
      const rowY = y - inner[1] / 2 + row * rowHeight;
      boxes([panel, [inner[0], 0.04, 0.04], [x, rowY, 0.22]]);
      if ((3 * pane + 5 * row + front.slot) % 7 > 1) continue;
      const side = sides[(pane + row) % 2];
      const at = [x + (side * inner[0]) / 4, rowY + rowHeight / 2, 0.205] as const;
      boxes([material(litGlass), [inner[0] / 2, rowHeight, 0.01], at]);
    }
    addReveal(front, panel, { name: "clerestory-reveal", at: [x, y], outer, inner, depth: [0.18, 0.3] });
  }
}

function addContainmentDoor(front: FacilityFront): void {
  const { root, boxes, rim, steel, dark, panel, glass, accent, signs } = front;
  const height = Math.min(2.8, front.nameY - 0.56);
  const leaf = height - 0.15;
  const y = height / 2 + 0.05;
  const outer: Pair = [3.71, height + 0.15];
  addReveal(front, rim, { name: "containment-door-reveal", at: [0, y], outer, inner: [3.05, leaf] });
  for (const side of sides) {
    const x = 0.75 * side;
    boxes(
      [panel, [1.45, leaf, 0.08], [x, y, 0.19]],
      [steel, [0.06, leaf, 0.04], [0.06 * side, y, 0.245]],
      [dark, [0.64, 0.36, 0.05], [x, height - 0.42, 0.25]],
      [glass, [0.52, 0.24, 0.02], [x, height - 0.42, 0.28]],
      [steel, [0.05, 0.44, 0.09], [0.18 * side, 1.27, 0.28]],
    );
    for (const slatY of stepsBelow(0.45, height - 0.6, 0.55)) boxes([steel, [1.3, 0.045, 0.03], [x, slatY, 0.24]]);
  }
  boxes(
    [accent, [4.01, 0.14, 0.22], [0, height + 0.22, 0.27]],
    [dark, [0.28, 0.54, 0.18], [2.1, 1.3, 0.22]], // keypad
    [accent, [0.19, 0.24, 0.02], [2.1, 1.39, 0.32]],
  );
  addGeometry(root, atlasRowPlane(3.55, 0.18, hazardRow), signs, [0, 0.13, 0.376]);
}

/** The lamps sit on the cornice, clear of the name. */
function addLamps({ boxes, steel, material, top }: FacilityFront): void {
  for (const side of sides) {
    boxes(
      [steel, [0.7, 0.15, 0.28], [2.1 * side, top + 0.17, 0.2]],
      [material(litGlass), [0.47, 0.073, 0.025], [2.1 * side, top + 0.17, 0.35]],
    );
  }
}

function addObservationWindows(front: FacilityFront): void {
  const { root, boxes, steel, panel, accent, signs } = front;
  const width = 0.23 * front.width;
  for (const side of sides) {
    const x = 0.345 * front.width * side;
    const outer: Pair = [width + 0.22, 1.36];
    addReveal(front, panel, { name: "observation-window-reveal", at: [x, 1.9], outer, inner: [width, 1.1] });
    addGeometry(root, atlasRowPlane(width, 1.1, windowBandRow), signs, [x, 1.9, 0.22]);
    for (const third of [-1, 0, 1]) boxes([steel, [0.045, 1.1, 0.06], [x + (third * width) / 3, 1.9, 0.26]]);
    boxes([panel, [width + 0.23, 0.83, 0.25], [x, 0.46, 0.24]], [accent, [width, 0.08, 0.03], [x, 0.76, 0.375]]);
    for (const y of [0.24, 0.39, 0.54]) boxes([steel, [width - 0.2, 0.04, 0.03], [x, y, 0.375]]);
  }
}

function addUpperObservationBand(front: FacilityFront): void {
  const { boxes, steel, panel, glass, accent, width } = front;
  const y = front.height - 0.95;
  const inner: Pair = [0.45 * width, 0.91];
  const outer: Pair = [inner[0] + 0.16, 1.09];
  boxes([steel, [width - 0.45, 1.13, 0.16], [0, y, 0.08]], [accent, [width - 0.32, 0.09, 0.24], [0, y - 0.68, 0.12]]);
  for (const side of sides) {
    const x = 0.25 * width * side;
    boxes([glass, [...inner, 0.035], [x, y, 0.185]]);
    addReveal(front, panel, { name: "upper-observation-reveal", at: [x, y], outer, inner, depth: [0.16, 0.3] });
    for (const slat of [-0.25, 0, 0.25]) boxes([panel, [inner[0], 0.04, 0.08], [x, y + slat, 0.25]]);
  }
}

const industrial = { street: [addLoadingBay, addServiceDoor, addHosePoint], upperBand: addClerestory };
const containment = {
  street: [addContainmentDoor, addObservationWindows, addLamps],
  upperBand: addUpperObservationBand,
};

/** The origin is the foot of the wall, and +z points out of it. */
export function buildFacilityFrontage(
  district: number,
  slot: number,
  wallWidth: number,
  height: number,
  material: MaterialFactory,
  signs: Material,
): Group {
  const { widest, tallest, nameDrop, upperBandAbove } = facilityConfig;
  const kit = frontageKit(material, frontageName("facility", facilitySigns[district][slot].name));
  const width = Math.min(wallWidth - 0.65, widest);
  const top = Math.min(height - 0.3, tallest);
  const accent = accentMaterial(kit, district);
  const front = { ...kit, accent, signs, slot, width, top, nameY: top - nameDrop, height };
  const style = district === districts.ironworks ? industrial : containment;
  addNameAndFraming(front);
  for (const addFitting of style.street) addFitting(front);
  if (height > upperBandAbove) style.upperBand(front);
  return kit.root;
}
