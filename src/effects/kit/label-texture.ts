import { Texture } from "three";
import { type Brush, paintTexture } from "../../drawing/surfaces/canvas";

const outline = { color: "#101413", width: 6 } as const; // px

export interface LabelLine {
  text: string;
  color: string;
  size: number; // px; shrinks until the line fits
  y: number; // px, the middle of the line
}

/** What `paint` puts on a canvas; without a page, an empty texture. */
export function labelTexture(width: number, height: number, paint: (brush: Brush) => void): Texture {
  return typeof document === "undefined" ? new Texture() : paintTexture(width, height, paint);
}

/** One bold, outlined line in the middle of the canvas's width. */
export function drawLabelLine(brush: Brush, { text, color, size, y }: LabelLine, maxWidth: number): void {
  let fitted = size;
  do brush.font = `bold ${fitted}px Arial`;
  while (brush.measureText(text).width > maxWidth && --fitted > 0);
  const x = brush.canvas.width / 2;
  brush.textAlign = "center";
  brush.textBaseline = "middle";
  brush.lineJoin = "round";
  brush.lineWidth = outline.width;
  brush.strokeStyle = outline.color;
  brush.strokeText(text, x, y);
  brush.fillStyle = color;
  brush.fillText(text, x, y);
}
