import { PlaneGeometry } from "three";
import { type Pair, upTo } from "../measures";
import { type Brush, fillRect } from "./canvas";

/** A plane that shows one window of an atlas: each range is a start and an extent in texture coordinates. */
export function atlasPlane(width: number, height: number, [left, across]: Pair, [bottom, up]: Pair): PlaneGeometry {
  const plane = new PlaneGeometry(width, height);
  const { uv } = plane.attributes;
  for (const corner of upTo(uv.count)) uv.setXY(corner, left + across * uv.getX(corner), bottom + up * uv.getY(corner));
  return plane;
}

/** A plane that shows one cell of a two-by-two atlas, less an inset that keeps its neighbours out. */
export function atlasCellPlane(width: number, height: number, cell: number, inset: number): PlaneGeometry {
  const range = (half: number): Pair => [(half + inset) / 2, 0.5 - inset];
  return atlasPlane(width, height, range(cell % 2), range(1 - Math.floor(cell / 2)));
}

/** Paints the four cells of a two-by-two atlas, each from its own corner and clipped to its margin. */
export function paintCells(brush: Brush, [width, height]: Pair, margin: number, paint: (cell: number) => void): void {
  for (const cell of upTo(4)) {
    brush.save();
    brush.translate((cell % 2) * width, Math.floor(cell / 2) * height);
    brush.beginPath();
    brush.rect(margin, margin, width - 2 * margin, height - 2 * margin);
    brush.clip();
    paint(cell);
    brush.restore();
  }
}

/** Starts a path through the points. */
export function traceLine(brush: Brush, points: readonly Pair[]): void {
  brush.beginPath();
  for (const [x, y] of points) brush.lineTo(x, y);
}

export function strokePath(brush: Brush, color: string, width: number): void {
  brush.strokeStyle = color;
  brush.lineWidth = width;
  brush.stroke();
}

export function fillPath(brush: Brush, color: string | CanvasGradient): void {
  brush.closePath();
  brush.fillStyle = color;
  brush.fill();
}

export function fillPolygon(brush: Brush, color: string, points: readonly Pair[]): void {
  traceLine(brush, points);
  fillPath(brush, color);
}

export function fillDisc(brush: Brush, color: string, x: number, y: number, radius: number): void {
  brush.beginPath();
  brush.arc(x, y, radius, 0, 2 * Math.PI);
  fillPath(brush, color);
}

export function frameRect(brush: Brush, color: string, line: number, [x, y]: Pair, [width, height]: Pair): void {
  brush.beginPath();
  brush.rect(x, y, width, height);
  strokePath(brush, color, line);
}

/** Chips in a sign's paint. */
export interface Scuffs {
  count: number;
  pale: string;
  dark: string;
  paleEvery: number;
  /** How many different lengths they come in. */
  lengths: number;
}

export function paintScuffs(brush: Brush, scuffs: Scuffs, spot: (index: number) => Pair): void {
  for (const index of upTo(scuffs.count)) {
    const color = index % scuffs.paleEvery === 0 ? scuffs.pale : scuffs.dark;
    fillRect(brush, color, ...spot(index), 2 + (index % scuffs.lengths), 1 + (index % 3));
  }
}
