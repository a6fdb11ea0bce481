// The three boards on the garage's wall, drawn on canvases. Lengths are pixels.
import type { CanvasTexture } from "three";
import { type RecordId, streetRecords } from "../../core/progress/street-records";
import type { Pair } from "../../drawing/measures";
import { fillPolygon, frameRect, strokePath, traceLine } from "../../drawing/surfaces/atlas";
import { type Brush, fillRect, paintTexture } from "../../drawing/surfaces/canvas";
import type { HomeContact } from "../../missions/rescues/brotherhood";

const notesLook = {
  ground: "#394a42",
  frame: "#d1b878",
  title: "#e8dcae",
  card: "#e7e9df",
  ink: "#243a34",
  tape: "#b27a52",
  tilts: [-0.012, 0.014], // rad, by turns
} as const;
const mapLook = {
  ground: "#e0ddd0",
  grid: "#b9b7a8",
  lake: "#8fbcc2",
  road: "#9d7861",
  town: "#4a5652",
  water: "#396b78",
  title: "#314843",
  found: "#6a2924",
  missing: "#a3a599",
  cell: 40,
} as const;
const plaqueLook = { ground: "#263c3b", frame: "#b6a56a", ink: "#ecdfb4" } as const;

const towns = {
  Delhi: [150, 245],
  Simcoe: [490, 260],
  "Turkey Point": [410, 465],
  "Port Dover": [735, 450],
} as const satisfies Record<string, Pair>;
const roads = [
  [towns.Delhi, towns.Simcoe, towns["Port Dover"]],
  [towns.Simcoe, towns["Turkey Point"], towns["Port Dover"]],
] as const;
// biome-ignore format: one outline
const lake: readonly Pair[] = [[0, 525], [360, 485], [580, 500], [1024, 480], [1024, 640], [0, 640]];
const toes: readonly Pair[] = [
  [33, 78],
  [48, 64],
  [67, 64],
  [82, 78],
];

function board(width: number, height: number, ground: string, draw: (brush: Brush) => void): CanvasTexture {
  return paintTexture(width, height, (brush) => {
    fillRect(brush, ground, 0, 0, width, height);
    draw(brush);
  });
}

function write(brush: Brush, text: string, font: string, color: string, [x, y]: Pair, width?: number): void {
  brush.font = `${font} Arial, sans-serif`;
  brush.fillStyle = color;
  brush.fillText(text, x, y, width);
}

function frame(brush: Brush, color: string, thickness: number): void {
  const { width, height } = brush.canvas;
  frameRect(brush, color, thickness, [6, 6], [width - 12, height - 12]);
}

function dot(brush: Brush, color: string, [x, y]: Pair, across: number, down = across): void {
  brush.fillStyle = color;
  brush.beginPath();
  brush.ellipse(x, y, across, down, 0, 0, 2 * Math.PI);
  brush.fill();
}

/** What the hero's brothers have written, at most three cards. */
export function notesBoard(notes: readonly HomeContact[]): CanvasTexture {
  const { ground, title, card, ink, tape, tilts } = notesLook;
  return board(1024, 512, ground, (brush) => {
    frame(brush, notesLook.frame, 12);
    write(brush, "A WAY HOME", "bold 48px", title, [45, 66]);
    notes.forEach(({ name, message }, index) => {
      brush.save();
      brush.translate(45, 100 + 128 * index);
      brush.rotate(tilts[index % 2]);
      fillRect(brush, card, 0, 0, 930, 108);
      write(brush, name, "bold 37px", ink, [24, 42]);
      write(brush, message, "27px", ink, [24, 83], 880);
      fillRect(brush, tape, 780, -6, 95, 15);
      brush.restore();
    });
  });
}

function drawCountry(brush: Brush): void {
  const { width, height } = brush.canvas;
  brush.strokeStyle = mapLook.grid;
  brush.lineWidth = 1;
  for (let x = 0; x <= width; x += mapLook.cell) brush.strokeRect(x, 0, 0, height);
  for (let y = 0; y <= height; y += mapLook.cell) brush.strokeRect(0, y, width, 0);
  fillPolygon(brush, mapLook.lake, lake);
  for (const road of roads) {
    traceLine(brush, road);
    strokePath(brush, mapLook.road, 5);
  }
}

/** The country around the lake, and which of the street's records have been found. */
export function mapBoard(found: readonly RecordId[]): CanvasTexture {
  return board(1024, 640, mapLook.ground, (brush) => {
    drawCountry(brush);
    for (const [name, [x, y]] of Object.entries(towns)) {
      dot(brush, mapLook.town, [x, y], 7);
      write(brush, name, "bold 25px", mapLook.town, [x + 12, y - 13]);
    }
    write(brush, "LAKE ERIE", "24px", mapLook.water, [490, 570]);
    write(brush, "VELLORAN / FIELD RECORDS", "bold 30px", mapLook.title, [45, 55]);
    streetRecords.forEach(({ id, label }, index) => {
      const [x, y] = [90 + 300 * (index % 3), 100 + 64 * Math.floor(index / 3)];
      const known = found.includes(id);
      const color = known ? mapLook.found : mapLook.missing;
      dot(brush, color, [x, y], 8);
      write(brush, known ? label : "UNRECOVERED", "18px", color, [x + 16, y + 6]);
    });
  });
}

/** Once his maker's work order has been read, the plaque carries the dedication from it. */
export function wobbinPlaque(hasWorkOrder: boolean): CanvasTexture {
  const { ground, ink } = plaqueLook;
  const dedication = hasWorkOrder
    ? "For my little dog. Let your kindness keep going."
    : "A little friend. Built before the world changed.";
  return board(768, 180, ground, (brush) => {
    frame(brush, plaqueLook.frame, 4);
    write(brush, "WOBBIN", "bold 42px", ink, [110, 70]);
    write(brush, dedication, "23px", ink, [110, 122]);
    dot(brush, ink, [56, 103], 20, 17);
    for (const toe of toes) dot(brush, ink, toe, 7, 10);
  });
}
