import { CanvasTexture, SRGBColorSpace } from "three";

export type Brush = CanvasRenderingContext2D;

export function canvasTexture(canvas: HTMLCanvasElement): CanvasTexture {
  const texture = new CanvasTexture(canvas);
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = 4;
  return texture;
}

/** A colour texture of what `paint` puts on a new canvas. */
export function paintTexture(width: number, height: number, paint: (brush: Brush) => void): CanvasTexture {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  // Keeps the canvas off the graphics card, where many small strokes are ten times slower.
  const brush = canvas.getContext("2d", { willReadFrequently: true });
  if (!brush) throw new Error("No 2D canvas to paint the town on");
  paint(brush);
  return canvasTexture(canvas);
}

export function fillRect(brush: Brush, color: string, x: number, y: number, width: number, height: number): void {
  brush.fillStyle = color;
  brush.fillRect(x, y, width, height);
}

/** Text centred both ways on its point. */
export function fillLabel(
  brush: Brush,
  text: string,
  font: string,
  color: string,
  x: number,
  y: number,
  maxWidth?: number,
): void {
  brush.font = font;
  brush.fillStyle = color;
  brush.textAlign = "center";
  brush.textBaseline = "middle";
  brush.fillText(text, x, y, maxWidth);
}
