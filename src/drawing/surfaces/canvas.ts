import { CanvasTexture, DoubleSide, Mesh, MeshBasicMaterial, PlaneGeometry, SRGBColorSpace, Texture } from "three";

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
  if (!brush) throw new Error("No 2D canvas to paint on");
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
  brush.font = `${font}, sans-serif`; // or Firefox paints letters with serifs where the font is missing
  brush.fillStyle = color;
  brush.textAlign = "center";
  brush.textBaseline = "middle";
  brush.fillText(text, x, y, maxWidth);
}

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
  do brush.font = `bold ${fitted}px Arial, sans-serif`;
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

/** An unlit, framed sign of one line. */
export function makeLabelPlate(
  text: string,
  background: string,
  foreground: string,
  width = 4,
  height = 0.8,
): Mesh<PlaneGeometry, MeshBasicMaterial> {
  const map = paintTexture(512, 128, (brush) => {
    fillRect(brush, background, 0, 0, 512, 128);
    brush.strokeStyle = foreground;
    brush.lineWidth = 5;
    brush.strokeRect(8, 8, 496, 112);
    fillLabel(brush, text, "bold 48px Arial", foreground, 256, 66, 470);
  });
  return new Mesh(new PlaneGeometry(width, height), new MeshBasicMaterial({ map, side: DoubleSide }));
}
