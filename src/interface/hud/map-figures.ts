import type { Point } from "../../core/geometry";

export const mapSize = 176; // px
const mapReach = 50; // m from the crossing to each edge
export const pixelsPerMetre = mapSize / (2 * mapReach);
const usualOutline = 2; // px
const solid: number[] = [];

export type Brush = CanvasRenderingContext2D;

/** Traces a shape around the origin, in pixels; +y is "ahead". */
type Shape = (brush: Brush) => void;

export interface Figure {
  shape: Shape;
  fill?: string;
  outline?: string;
  width?: number; // of the outline
}

interface LineStyle {
  color: string;
  width: number;
  dash?: number[];
  round?: boolean; // ends and joins; they close up short dashes
}

export function brushOf(canvas: Element): Brush {
  const brush = canvas instanceof HTMLCanvasElement && canvas.getContext("2d");
  if (!brush) throw new Error("The map has no canvas to draw on.");
  return brush;
}

/** The same for both axes: +x is to the right, +z down. */
function mapPixel(metres: number): number {
  return (metres + mapReach) * pixelsPerMetre;
}

export function box(width: number, height = width, shift = 0): Shape {
  return (brush) => brush.rect(shift - width / 2, -height / 2, width, height);
}

export function circle(radius: number): Shape {
  return (brush) => brush.arc(0, 0, radius, 0, 2 * Math.PI);
}

export function polygon(...corners: [x: number, y: number][]): Shape {
  return (brush) => {
    for (const [x, y] of corners) brush.lineTo(x, y);
    brush.closePath();
  };
}

export function diamond(halfWidth: number): Shape {
  return polygon([0, -halfWidth], [halfWidth, 0], [0, halfWidth], [-halfWidth, 0]);
}

export function cross(length: number, thickness: number): Shape {
  return (brush) => {
    brush.rect(-length / 2, -thickness / 2, length, thickness);
    brush.rect(-thickness / 2, -length / 2, thickness, length);
  };
}

/** Draws figures one over the other at a point of the street; nothing without a point. */
export function stamp(brush: Brush, at: Point | undefined, figures: readonly Figure[], heading = 0): void {
  if (!at) return;
  brush.translate(mapPixel(at.x), mapPixel(at.z));
  brush.rotate(-heading);
  for (const { shape, fill, outline, width = usualOutline } of figures) {
    brush.beginPath();
    shape(brush);
    if (fill) {
      brush.fillStyle = fill;
      brush.fill();
    }
    if (outline) {
      brush.strokeStyle = outline;
      brush.lineWidth = width;
      brush.stroke();
    }
  }
  brush.resetTransform();
}

/** A small square, in pixels. The horde has hundreds, so it goes without a figure's transforms. */
export function dot(brush: Brush, at: Point, size: number, color: string): void {
  brush.fillStyle = color;
  brush.fillRect(mapPixel(at.x) - size / 2, mapPixel(at.z) - size / 2, size, size);
}

export function drawLine(
  brush: Brush,
  points: readonly Point[],
  { color, width, dash = solid, round }: LineStyle,
): void {
  brush.save();
  brush.strokeStyle = color;
  brush.lineWidth = width;
  if (round) brush.lineCap = brush.lineJoin = "round";
  brush.setLineDash(dash);
  brush.beginPath();
  for (const { x, z } of points) brush.lineTo(mapPixel(x), mapPixel(z));
  brush.stroke();
  brush.restore();
}
