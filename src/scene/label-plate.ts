import { DoubleSide, Mesh, MeshBasicMaterial, PlaneGeometry } from "three";
import { fillLabel, fillRect, paintTexture } from "../drawing/surfaces/canvas";

/** An unlit, framed sign of one line. */
export function makeLabelPlate(text: string, background: string, foreground: string, width = 4, height = 0.8): Mesh {
  const map = paintTexture(512, 128, (brush) => {
    fillRect(brush, background, 0, 0, 512, 128);
    brush.strokeStyle = foreground;
    brush.lineWidth = 5;
    brush.strokeRect(8, 8, 496, 112);
    fillLabel(brush, text, "bold 48px Arial", foreground, 256, 66, 470);
  });
  return new Mesh(new PlaneGeometry(width, height), new MeshBasicMaterial({ map, side: DoubleSide }));
}
