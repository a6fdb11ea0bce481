import { type Material, Mesh, MeshStandardMaterial } from "three";
import { rowAt } from "../../../core/tables";
import type { Pair } from "../../../drawing/measures";
import {
  atlasPlane,
  fillDisc,
  fillPath,
  paintScuffs,
  type Scuffs,
  strokePath,
  traceLine,
} from "../../../drawing/surfaces/atlas";
import { type Brush, fillLabel, fillRect, paintTexture } from "../../../drawing/surfaces/canvas";

/** Where each band of the atlas starts, from the bottom, and how high it is. */
const bands = { name: [0.75, 0.25], map: [0.25, 0.5], story: [0, 0.25] } as const;
const bandInset = 0.006;

// biome-ignore format: one district a line
const boardTexts = [
  { title: "RIVERSIDE / 1948", color: "#415b51", story: "QUARRO REPAIRS / LAST PICKUP 06:00", note: "SIMCOE SAFE ROUTE" },
  { title: "VELLORAN WATER WORKS", color: "#6e4e3c", story: "SHIFT 09 / NOBODY LEFT BEHIND", note: "PRESSURE LOST / VALVES SEALED" },
  { title: "QUARRO / SIGNAL 03", color: "#3c555e", story: "VELLORAN RELAY / STILL TRANSMITTING", note: "DO NOT TRUST THE QUIET" },
  { title: "PORT DOVER / HARBOR", color: "#3e6162", story: "LIGHT 04 / BOATS STILL WAITING", note: "RESCUE FREQUENCY / 04" },
  { title: "TURKEY POINT / REFUGE", color: "#556153", story: "RANGER POST / KEEP THE SHORE OPEN", note: "LAKE ERIE / LAST ROUTE" },
] as const;

const towns = {
  DELHI: [205, 212],
  SIMCOE: [525, 220],
  "TURKEY POINT": [405, 317],
  "PORT DOVER": [785, 304],
} as const satisfies Record<string, Pair>;

const roads = [
  [towns.DELHI, towns.SIMCOE, towns["TURKEY POINT"]],
  [towns.SIMCOE, towns["PORT DOVER"]],
] as const;

const boardScuffs: Scuffs = { count: 320, pale: "#efead31a", dark: "#1b28261c", paleEvery: 2, lengths: 13 };

function paintCountyMap(brush: Brush): void {
  fillRect(brush, "#bcc5b2", 0, 128, 1024, 256);
  traceLine(brush, [
    [1024, 384],
    [0, 384],
    [0, 340],
  ]);
  brush.bezierCurveTo(170, 290, 400, 335, 530, 316);
  brush.bezierCurveTo(670, 295, 850, 300, 1024, 330);
  fillPath(brush, "#507d88");
  for (const road of roads) {
    traceLine(brush, road);
    strokePath(brush, "#7d7960", 5);
  }
  for (const [name, [x, y]] of Object.entries(towns)) {
    fillDisc(brush, "#293e40", x, y, 6);
    fillLabel(brush, name, "bold 29px Arial", "#293e40", x, y - 22);
  }
  fillLabel(brush, "LAKE ERIE", "italic 23px Arial", "#dce5d6", 690, 356);
  fillLabel(brush, "KEEP THE CHANNEL OPEN", "bold 25px Arial", "#862f31", 520, 157);
}

export function landmarkAtlas(district: number): Material {
  const { title, color, story, note } = rowAt(boardTexts, district);
  const map = paintTexture(1024, 512, (brush) => {
    fillRect(brush, "#293d40", 0, 0, 1024, 128);
    for (const y of [8, 120]) fillRect(brush, "#d4d6c6", 8, y, 1008, 3);
    fillLabel(brush, title, "900 62px Arial", "#d4d6c6", 512, 66, 958);
    paintCountyMap(brush);
    fillRect(brush, color, 0, 384, 1024, 128);
    fillLabel(brush, story, "bold 38px Arial", "#e1dcc6", 512, 432, 970);
    fillLabel(brush, note, "bold 23px Arial", "#e1dcc6", 512, 473);
    paintScuffs(brush, boardScuffs, (chip) => [(113 * chip) % 1024, (71 * chip) % 512]);
  });
  return new MeshStandardMaterial({ name: "district-landmark-atlas", map, roughness: 0.9 });
}

export function landmarkBoard(width: number, height: number, band: keyof typeof bands, atlas: Material): Mesh {
  const [start, extent] = bands[band];
  const board = new Mesh(atlasPlane(width, height, [0, 1], [start + bandInset, extent - 2 * bandInset]), atlas);
  board.name = `landmark-${band}`;
  return board;
}
