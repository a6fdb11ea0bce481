import { type BufferGeometry, ExtrudeGeometry, Group, Shape, Vector2 } from "three";
import type { HazardSite } from "../../../combat/hazards/hazard-sites";
import type { Building, RoofPerch } from "../../../core/street/district-layout";
import { quarterTurn, sides, stepsBelow, upTo } from "../../../drawing/measures";
import { addBox, addBoxes, addCylinder, addShape, place } from "../../../drawing/shapes/placing";
import { darkGlass, litGlass } from "../district-materials";
import { screenOf, type TownBuild } from "../town-build";

const envelopeBevel = 0.006;
const bayConfig = { height: 3, depth: 2.2, pier: 0.36 } as const;
const parapetPiecesPerSide = 7;

const colors = {
  stone: 0xc1c3b6,
  plinth: 0x596465,
  parapet: 0x899395,
  pipe: 0x647b7d,
  fitting: 0x536b68,
  rail: 0x798d88,
} as const;

/** A unit block with chamfered edges. */
function buildingEnvelope(): BufferGeometry {
  const half = 0.5 - envelopeBevel;
  const profile = new Shape([
    new Vector2(-half, -half),
    new Vector2(half, -half),
    new Vector2(half, half),
    new Vector2(-half, half),
  ]);
  const bevel = { bevelSegments: 1, bevelSize: envelopeBevel, bevelThickness: envelopeBevel };
  const block = new ExtrudeGeometry(profile, { depth: 2 * half, ...bevel }).center().rotateX(-quarterTurn);
  block.userData.buildingEnvelope = true;
  return block;
}

const envelope = buildingEnvelope();

function facadeColor({ theme }: TownBuild, { sx, sz, slot }: Building): number {
  return theme.walls[(slot + Number(sx > 0) + Number(sz > 0)) % theme.walls.length];
}

export function addBlock(town: TownBuild, building: Building): void {
  const { statics, material } = town;
  const { x, z, w, d, h } = building;
  addShape(statics, envelope, material(facadeColor(town, building)), [w, h, d], [x, h / 2, z]);
  addBox(statics, material(colors.plinth), [w + 0.14, 0.8, d + 0.14], [x, 0.4, z]);
}

/** The auto shop: its ground floor stands back from the street, between two piers. */
export function addBlockWithBay(town: TownBuild, building: Building): void {
  const { x, z, w, d, h, sz } = building;
  const { height, depth, pier } = bayConfig;
  const facade = town.material(facadeColor(town, building));
  const plinth = town.material(colors.plinth);
  const backZ = z + (sz * depth) / 2;
  const pierZ = z - (sz * (d - depth)) / 2;
  addShape(town.statics, envelope, facade, [w, h - height, d], [x, (h + height) / 2, z]);
  addBox(town.statics, facade, [w, height, d - depth], [x, height / 2, backZ]);
  addBox(town.statics, plinth, [w + 0.14, 0.8, d - depth + 0.14], [x, 0.4, backZ]);
  for (const side of sides) {
    const pierX = x + (side * (w - pier)) / 2;
    addBox(town.statics, facade, [pier, height, depth], [pierX, height / 2, pierZ]);
    addBox(town.statics, plinth, [pier + 0.14, 0.8, depth + 0.14], [pierX, 0.4, pierZ]);
  }
}

export function addScaffold({ statics, material, screens }: TownBuild, { x, y, z }: RoofPerch, sz: number): void {
  const rail = material(colors.rail, true);
  screens.push(screenOf(addBox(statics, material(colors.fitting, true), [2.7, 0.18, 2.6], [x, y, z])));
  for (const side of sides) {
    addBox(statics, material(0x526061, true), [0.12, 3.3, 0.12], [x + 1.2 * side, 1.65, z - 0.95 * sz]);
    for (const rise of [0.38, 0.7]) addBox(statics, rail, [0.07, 0.06, 2.5], [x + 1.25 * side, y + rise, z]);
    for (const post of [-1.2, 0, 1.2]) addBox(statics, rail, [0.06, 0.7, 0.06], [x + 1.25 * side, y + 0.36, z + post]);
  }
}

/** A stretch of solid wall for a cabinet or an alarm to hang on, where else there would be a window. */
export function addServicePier({ statics, material }: TownBuild, { x, z, angle, kind }: HazardSite): void {
  const width = kind === "alarm" ? 2.3 : 1.9;
  addBoxes(place(statics, new Group(), [x, 0, z], angle), [
    [material(colors.parapet), [width, 2.75, 0.38], [0, 1.375, 0.01]],
    [material(colors.stone), [width + 0.12, 0.12, 0.46], [0, 2.8, 0.03]],
  ]);
}

function addRoof({ statics, material }: TownBuild, { x, z, w, d, h, parapetDraws }: Building): void {
  addBox(statics, material(colors.stone), [w + 0.45, 0.2, d + 0.45], [x, h + 0.05, z]);
  addBox(statics, material(0x414f55), [w - 0.3, 0.15, d - 0.3], [x, h + 0.12, z]);
  for (const seam of stepsBelow(1.5 - w / 2, w / 2 - 0.5, 1.5)) {
    addBox(statics, material(0x333f44), [0.07, 0.01, d - 0.4], [x + seam, h + 0.2, z]);
  }
  parapetDraws.forEach((draw, index) => {
    const side = index < parapetPiecesPerSide ? -1 : 1;
    const piece = index % parapetPiecesPerSide;
    const along = (piece + 0.5) / parapetPiecesPerSide - 0.5;
    const rise = 0.2 + 0.75 * draw;
    const edgeX = x + (side * w) / 2;
    addBoxes(statics, [
      [material(colors.parapet), [0.24, rise, d / parapetPiecesPerSide - 0.1], [edgeX, h + rise / 2, z + along * d]],
      [
        material(colors.parapet),
        [w / parapetPiecesPerSide - 0.1, rise, 0.24],
        [x + along * w, h + rise / 2, z + (side * d) / 2],
      ],
    ]);
    if (piece % 3 === 0) addCylinder(statics, material(0x6e675b, true), 0.019, 0.8, [edgeX, h + 0.65, z + along * d]);
  });
}

function addCornerStones({ statics, material }: TownBuild, { x, z, w, d, h }: Building): void {
  for (const y of stepsBelow(2.4, h - 0.3, 0.62)) {
    const [width, depth] = Math.floor(y / 0.62) % 2 === 0 ? [0.34, 0.3] : [0.3, 0.34];
    for (const sideX of sides) {
      for (const sideZ of sides) {
        addBox(
          statics,
          material(colors.stone),
          [width, 0.26, depth],
          [x + sideX * (w / 2 - 0.16), y, z + sideZ * (d / 2 - 0.16)],
        );
      }
    }
  }
}

/** The z of a point so far in front of the street face. */
export function beforeStreetFace({ z, d, sz }: Building, distance: number): number {
  return z - sz * (d / 2 + distance);
}

function addDrainpipes({ statics, material }: TownBuild, building: Building): void {
  const { x, w, h } = building;
  const z = beforeStreetFace(building, 0.1);
  for (const side of sides) {
    const pipeX = x + side * (w / 2 - 0.3);
    addCylinder(statics, material(colors.pipe, true), 0.055, h, [pipeX, h / 2, z]);
    addBox(statics, material(colors.fitting, true), [0.18, 0.16, 0.24], [pipeX, h + 0.05, z]);
    for (const y of stepsBelow(1, h, 2))
      addBox(statics, material(colors.rail, true), [0.16, 0.045, 0.16], [pipeX, y, z]);
  }
}

function addWallFittings({ statics, material, district }: TownBuild, building: Building): void {
  const { x, z, w, d, h, sz, slot } = building;
  const out = (distance: number) => beforeStreetFace(building, distance);
  const pipe = material(colors.pipe, true);
  const fitting = material(colors.fitting, true);
  const lens = material((slot + district) % 3 === 0 ? litGlass : darkGlass);
  for (const lampX of [x - 0.27 * w, x + 0.27 * w]) {
    addBoxes(statics, [
      [pipe, [0.1, 0.28, 0.1], [lampX, 3.05, out(0.1)]],
      [fitting, [0.4, 0.15, 0.33], [lampX, 3.2, out(0.25)], [0.18 * sz, 0, 0]],
      [lens, [0.31, 0.055, 0.04], [lampX, 3.15, out(0.42)]],
    ]);
  }
  addBoxes(statics, [
    [pipe, [0.34, 0.5, 0.105], [x + 0.31 * w, 1.52, out(0.105)]], // the meter box and its door
    [fitting, [0.27, 0.39, 0.024], [x + 0.31 * w, 1.52, out(0.17)]],
    [pipe, [0.12, h, 0.12], [x - w / 2 - 0.09, h / 2, z + d / 2 - 0.6]],
  ]);
  const ventZ = z - d / 2 + 0.9; // between the last window and the corner
  for (const slat of upTo(4)) {
    addBox(statics, material(0x455a60, true), [0.13, 0.08, 1.4], [x + w / 2 + 0.12, 0.7 + 0.36 * slat, ventZ]);
  }
}

/** What every building has, besides its block and its windows. */
export function addShellTrim(town: TownBuild, building: Building): void {
  addRoof(town, building);
  addCornerStones(town, building);
  addDrainpipes(town, building);
  addWallFittings(town, building);
}

export function addSolarPanels({ statics, material }: TownBuild, { x, z, h }: Building): void {
  for (const panelX of [x - 2, x, x + 2]) {
    addBox(statics, material(0x4b6571, true), [1.7, 0.08, 2.1], [panelX, h + 0.26, z + 1.8]);
    for (const strip of upTo(4)) {
      addBox(statics, material(0xa1b7bd, true), [0.025, 0.015, 2], [panelX - 0.64 + 0.42 * strip, h + 0.31, z + 1.8]);
    }
  }
}

export function addRoofPlant({ statics, material }: TownBuild, { x, z, w, h }: Building): void {
  const unitX = x - 0.25 * w;
  addBox(statics, material(0x9aa8a7, true), [2.6, 1, 2], [unitX, h + 0.6, z]);
  addCylinder(statics, material(0x667d80, true), 0.18, 1.8, [x + 0.26 * w, h + 1, z - 1]);
  for (const index of upTo(5)) {
    addBox(statics, material(0x4c6062), [0.2, 0.05, 1.7], [unitX - 0.95 + 0.47 * index, h + 1.12, z]);
    addBox(statics, material(0x736d60, true), [0.14, 0.14, 3.5], [x + 1.8 + 0.32 * index, h + 0.26, z - 2]);
  }
  for (const fanX of [unitX - 0.65, unitX + 0.65]) {
    addCylinder(statics, material(0x26383b, true), 0.48, 0.07, [fanX, h + 1.17, z]);
    addBox(statics, material(0x99a6a7, true), [0.82, 0.025, 0.11], [fanX, h + 1.22, z], [0, 0.7, 0]);
  }
}
