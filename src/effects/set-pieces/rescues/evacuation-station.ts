import {
  BoxGeometry,
  type BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshBasicMaterial,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { quarterTurn, sides, upTo } from "../../../drawing/measures";
import { partMaterial } from "../../../drawing/shapes/parts";
import { box, mirrored, type Pieces, rod, solid } from "../../../drawing/shapes/pieces";
import type { ColoredBox } from "../../../drawing/shapes/solids";
import { type Brush, fillLabel, fillRect } from "../../../drawing/surfaces/canvas";
import type { EscortRecord } from "../../../missions/kit/escort";
import { taskResults } from "../../../missions/rescues/rescue-task";
import { colouredBoxMesh } from "../kit/coloured-mesh";
import { glowMaterial } from "../kit/links";
import { StatePlate } from "../kit/plates";

const colors = {
  frame: 0x6d807a,
  dark: 0x26332f,
  crate: 0x6f7d57,
  pale: 0xdfe8d8,
  cabinet: 0x47605d,
  screen: 0x7fd4bd,
  amber: 0xe0a448,
  chevron: 0xcfdcc4,
} as const;
const lampColors = { lit: 0xffedbd, dark: 0x465c55 } as const;
const lampX = 1.65; // m
const poolConfig = { radius: 0.82, segments: 24, y: 0.032, z: -2.05, color: 0xffe4a3, opacity: 0.3 } as const; // m
const chevronConfig = { length: 0.52, turn: 0.55, z: [-1.3, -0.65, 0] } as const; // m, rad

const sheet = { width: 512, height: 128, frame: "#8cae97", text: "#e0efe1" } as const; // px
/** The first until he is safe, then the one that names his task's result. */
const signs = ["EVACUATION", ...Object.values(taskResults).map(({ sign }) => sign)];
const results = Object.keys(taskResults);

function paintSign(brush: Brush, row: number): void {
  const { width, height, frame, text } = sheet;
  fillRect(brush, row === 0 ? "#243b35" : "#244c3b", 0, 0, width, height);
  brush.strokeStyle = frame;
  brush.lineWidth = 4;
  brush.strokeRect(5, 5, width - 10, height - 10);
  fillLabel(brush, signs[row], "bold 40px Arial", text, width / 2, 61);
  fillLabel(brush, "VELLORAN RELIEF / QUARRO NETWORK", "20px Arial", text, width / 2, 98);
}

const { frame, dark, crate, pale, cabinet, screen, amber, chevron } = colors;

/** The gantry, which stands behind the exit, and what was set down under it. */
const boxes: readonly ColoredBox[] = [
  [frame, [3.45, 0.09, 0.09], [0, 2.25, -2.8]],
  [dark, [2.5, 0.48, 0.05], [0, 1.96, -2.87]],
  ...sides.flatMap((side): ColoredBox[] => [
    [frame, [0.1, 2.3, 0.1], [lampX * side, 1.15, -2.8]],
    [dark, [0.42, 0.06, 0.46], [lampX * side, 0.03, -2.8]],
    [dark, [0.06, 0.06, 0.26], [lampX * side, 2.3, -2.7]],
    [dark, [0.34, 0.07, 0.2], [lampX * side, 2.27, -2.6]],
    [dark, [0.04, 0.1, 0.05], [0.9 * side, 2.2, -2.84]],
    [dark, [0.05, 0.52, 0.75], [1.9 + 0.24 * side, 0.25, -2.5]],
  ]),
  [crate, [0.72, 0.46, 0.7], [1.9, 0.23, -2.5]],
  [crate, [0.76, 0.1, 0.74], [1.9, 0.53, -2.5]],
  [pale, [0.26, 0.08, 0.03], [1.9, 0.26, -2.145]],
  [pale, [0.08, 0.26, 0.03], [1.9, 0.26, -2.145]],
  [cabinet, [0.56, 0.8, 0.42], [-1.96, 0.43, -2.46]],
  [dark, [0.62, 0.05, 0.48], [-1.96, 0.855, -2.46]],
  [dark, [0.5, 0.06, 0.36], [-1.96, 0.03, -2.46]],
  [dark, [0.42, 0.28, 0.03], [-1.96, 0.64, -2.245]],
  [screen, [0.35, 0.21, 0.03], [-1.96, 0.64, -2.235]],
  ...upTo(4).map(
    (button): ColoredBox => [button === 3 ? amber : screen, [0.055, 0.04, 0.03], [-2.11 + 0.1 * button, 0.42, -2.24]],
  ),
  ...upTo(3).map((slat): ColoredBox => [dark, [0.4, 0.025, 0.02], [-1.96, 0.19 + 0.06 * slat, -2.245]]),
];

function roundPieces(): Pieces {
  const antenna = partMaterial(dark);
  return [
    rod(antenna, 0.02, [-2.16, 0.86, -2.58], [-2.16, 1, -2.58]),
    rod(antenna, 0.008, [-2.16, 1, -2.58], [-2.2, 1.72, -2.62]),
    sides.map((side) => rod(partMaterial(frame), 0.025, [lampX * side, 1.85, -2.8], [1.25 * side, 2.25, -2.8])),
    mirrored([
      solid(partMaterial(amber), new CylinderGeometry(0.085, 0.095, 0.72, 14), [2.1, 0.38, -1.1]),
      solid(partMaterial(pale), new CylinderGeometry(0.092, 0.095, 0.1, 14), [2.1, 0.58, -1.1]),
      solid(partMaterial(dark), new CylinderGeometry(0.17, 0.19, 0.05, 14), [2.1, 0.025, -1.1]),
    ]),
    chevronConfig.z.map((z) => {
      const { length, turn } = chevronConfig;
      const aside = (length / 2) * Math.cos(turn);
      return sides.map((side) =>
        box(partMaterial(chevron), [length, 0.03, 0.11], [aside * side, 0.015, z], [0, -turn * side, 0]),
      );
    }),
  ];
}

/** Bright in the middle, gone at the rim. */
function lightPool(x: number): BufferGeometry {
  const { radius, segments, y, z, opacity } = poolConfig;
  const disc = new CircleGeometry(radius, segments).rotateX(-quarterTurn).translate(x, y, z);
  const fade = upTo(segments + 2).flatMap((corner) => [1, 1, 1, corner === 0 ? opacity : 0]);
  return disc.setAttribute("color", new Float32BufferAttribute(fade, 4));
}

function evacuationStationModel() {
  const root = new Group();
  root.name = "evacuation-station";
  const lamps = new Mesh(
    mergeGeometries(sides.map((side) => new BoxGeometry(0.27, 0.055, 0.12).translate(lampX * side, 2.21, -2.59))),
    glowMaterial(lampColors.dark),
  );
  lamps.name = "evac-restored-lamps";
  const spill = new Mesh(
    mergeGeometries(sides.map((side) => lightPool(lampX * side))),
    new MeshBasicMaterial({
      color: poolConfig.color,
      vertexColors: true,
      transparent: true,
      depthWrite: false,
      polygonOffset: true,
      polygonOffsetFactor: -2,
      polygonOffsetUnits: -2,
    }),
  );
  spill.name = "evac-restored-light-pools";
  const sign = new StatePlate([2.43, 0.44], signs.length, sheet.height, paintSign);
  sign.mesh.name = "evac-status-sign";
  sign.mesh.position.set(0, 1.96, -2.818);
  root.add(colouredBoxMesh(boxes, roundPieces()), lamps, spill, sign.mesh);
  return { root, lamps, spill, sign };
}

function signRow({ phase, task }: EscortRecord): number {
  return phase === "complete" ? 1 + results.indexOf(task?.kind ?? "safe") : 0;
}

/** The gantry at the specialist's exit. Once he is safe, its lamps are lit and its sign tells what he did. */
export class EvacuationStation {
  private readonly model = evacuationStationModel();
  readonly root = this.model.root;
  readonly lamps = this.model.lamps;
  readonly spill = this.model.spill;
  readonly sign = this.model.sign;

  constructor() {
    this.update(undefined);
  }

  update(rescue: EscortRecord | undefined): void {
    const isDone = rescue?.phase === "complete";
    this.sign.show(rescue ? signRow(rescue) : 0);
    this.lamps.material.color.setHex(isDone ? lampColors.lit : lampColors.dark);
    this.spill.visible = isDone;
  }
}
