import { Group, type Material, Mesh, MeshStandardMaterial, PlaneGeometry } from "three";
import type { Point } from "../../../core/geometry";
import { roadblocks } from "../../../core/street/district-layout";
import { districts } from "../../../core/tables";
import { quarterTurn, sides, type Triple, tipForward, tipSideways, upTo } from "../../../drawing/measures";
import { thinBeforeHero } from "../../../drawing/shaders/hero-window";
import { addBevelBox, addBox, addBoxes, addCylinder, place } from "../../../drawing/shapes/placing";
import { frameRect } from "../../../drawing/surfaces/atlas";
import { fillLabel, fillRect, paintTexture } from "../../../drawing/surfaces/canvas";
import type { AftermathBuild } from "./aftermath-build";

const boardConfig = { specks: 1600, standOff: 0.036 } as const;
const busAxles = [-2.7, 2.55] as const;
const poleColor = 0x878b84;

interface Board {
  lines: readonly string[];
  at: Triple;
  width: number;
  heading: number;
  twoFaced?: boolean;
}

function boardMaterial(lines: readonly string[], draw: () => number): Material {
  const map = paintTexture(512, 256, (brush) => {
    fillRect(brush, "#343e38", 0, 0, 512, 256);
    frameRect(brush, "#999d8b", 7, [8, 8], [496, 240]);
    for (const [row, line] of lines.entries()) {
      fillLabel(brush, line, "bold 52px Arial", "#c8c9b9", 256, 75 + 62 * row, 465);
    }
    for (const speck of upTo(boardConfig.specks)) {
      const color = speck % 3 === 0 ? "#b5b1a733" : "#20282755";
      fillRect(brush, color, 512 * draw(), 256 * draw(), 10 * draw() + 1, 3 * draw() + 1);
    }
  });
  return thinBeforeHero(new MeshStandardMaterial({ map, roughness: 0.92 }));
}

function addBoard(
  { root, statics, thinMaterial, draw }: AftermathBuild,
  { lines, at, width, heading, twoFaced }: Board,
): void {
  const face = new PlaneGeometry(width, width / 2).translate(0, 0, boardConfig.standOff);
  const material = boardMaterial(lines, draw);
  for (const facing of twoFaced ? [heading, heading + Math.PI] : [heading]) {
    place(root, new Mesh(face, material), at, facing).receiveShadow = true;
  }
  addBox(statics, thinMaterial(poleColor, true), [width, width / 2, 0.06], at, [0, heading, 0]);
}

function addBusFlank(bus: Group, { steel, dark, glass, rubber, stripePaint }: AftermathBuild, side: number): void {
  for (const pane of upTo(7)) {
    const z = 1.05 * pane - 3.2;
    const isBroken = pane % 3 === 0;
    addBox(bus, isBroken ? dark : glass, [0.024, 0.89, 0.86], [1.362 * side, 1.99, z]);
    if (isBroken) addBox(bus, steel, [0.035, 0.91, 0.041], [1.38 * side, 1.99, z], [0.36, 0, 0]);
  }
  for (const z of busAxles) {
    addCylinder(bus, rubber, 0.54, 0.2, [1.32 * side, 0.54, z], tipSideways);
    addCylinder(bus, steel, 0.26, 0.06, [1.44 * side, 0.54, z], tipSideways);
  }
  addBox(bus, stripePaint, [0.026, 0.12, 8.1], [1.362 * side, 1.13, 0]);
}

/** The camera looks at a bus's end and roof, which would else be a bare crate's. */
function addBusEnd(bus: Group, { steel, dark, glass, paper, stripePaint }: AftermathBuild, end: number): void {
  const z = 4.16 * end;
  addBoxes(bus, [
    [dark, [2.74, 0.24, 0.16], [0, 0.48, z]],
    [dark, [1.2, 0.34, 0.03], [0, 0.86, z]],
    [stripePaint, [2.5, 0.12, 0.026], [0, 1.13, z]],
    [steel, [1, 0.12, 1.2], [0, 2.78, 2.2 * end]], // roof hatch
    [dark, [0.76, 0.02, 0.96], [0, 2.85, 2.2 * end]],
  ]);
  for (const side of sides) {
    addBox(bus, glass, [1.14, 0.98, 0.024], [0.61 * side, 1.92, z]);
    addCylinder(bus, paper, 0.12, 0.05, [1.02 * side, 0.86, z], tipForward);
  }
}

function addBus(build: AftermathBuild, { x, z }: Point, side: number): void {
  const bus = place(build.statics, new Group(), [x, 0, z]);
  addBevelBox(bus, build.steel, [2.7, 2.37, 8.3], [0, 1.38, 0]);
  addBox(bus, build.dark, [2.55, 0.4, 8.1], [0, 0.42, 0]);
  addBevelBox(bus, build.darkConcrete, [2.74, 0.16, 8.35], [0, 2.65, 0]);
  for (const half of sides) {
    addBusFlank(bus, build, half);
    addBusEnd(bus, build, half);
  }
  const at: Triple = [x + 1.39 * side, 1.26, z];
  addBoard(build, { lines: ["STILL HUMAN", "KEEP MOVING"], at, width: 3.4, heading: side * quarterTurn });
}

function addBarrier({ statics, lightConcrete, stripePaint, dark }: AftermathBuild, { x, z }: Point): void {
  addBevelBox(statics, lightConcrete, [1.6, 0.74, 0.62], [x, 0.37, z]);
  addBevelBox(statics, lightConcrete, [1.35, 0.22, 0.4], [x, 0.78, z], [0, 0, 0.025]);
  for (const [stripe, paint] of [stripePaint, dark, stripePaint].entries()) {
    for (const face of sides) {
      addBox(statics, paint, [0.27, 0.21, 0.013], [x - 0.44 + 0.43 * stripe, 0.44, z + 0.322 * face], [0, 0, 0.23]);
    }
  }
}

function addUtilityPole({ statics, thinMaterial }: AftermathBuild, side: number, z: number): void {
  const steel = thinMaterial(poleColor, true);
  const dark = thinMaterial(0x252c2b);
  const x = 12.1 * side;
  const hangerX = x - 2.35 * side;
  addCylinder(statics, steel, 0.09, 5.2, [x, 2.6, z]);
  addBox(statics, steel, [2.7, 0.12, 0.13], [x - 1.3 * side, 5, z]);
  addBox(statics, dark, [0.32, 0.84, 0.3], [hangerX, 4.54, z]);
  for (const [disc, paint] of [thinMaterial(0x925652, true), dark, dark].entries()) {
    addCylinder(statics, paint, 0.085, 0.015, [hangerX, 4.78 - 0.23 * disc, z + 0.17], tipForward);
  }
}

function addEvacuationBanner(build: AftermathBuild, side: number): void {
  const [width, postOffset] = build.district === districts.riverside ? [3.8, 1.35] : [5.2, 1.9];
  const [x, y, z] = [15 * side, 3.9, 12 * side];
  const heading = side > 0 ? Math.PI : 0;
  const lines = ["RIVERSIDE", "EVACUATION"];
  addBoard(build, { lines, at: [x, y, z], width, heading, twoFaced: side > 0 });
  // The posts are thicker than the board: any higher and they would stand in its words.
  const height = y - width / 4 + 0.3;
  for (const post of sides)
    addCylinder(build.statics, build.thinMaterial(poleColor, true), 0.07, height, [
      x + post * postOffset,
      height / 2,
      z,
    ]);
}

/** What the evacuation left on both sides of the crossing. */
export function addRoadblocks(build: AftermathBuild): void {
  for (const { side, bus, barriers } of roadblocks) {
    addBus(build, bus, side);
    for (const barrier of barriers) addBarrier(build, barrier);
    for (const z of [-11, 11]) addUtilityPole(build, side, z);
    addEvacuationBanner(build, side);
  }
}
