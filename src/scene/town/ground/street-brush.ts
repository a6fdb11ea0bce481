import type { Brush } from "../../../drawing/surfaces/canvas";

/** A place on the street and a turn, clockwise from above. */
export type Spot = readonly [x: number, z: number, turn?: number];

export function paintAround(brush: Brush, [x, z, turn = 0]: Spot, paint: () => void): void {
  brush.save();
  brush.translate(x, z);
  brush.rotate(turn);
  paint();
  brush.restore();
}

export function fillOval(brush: Brush, color: string, radiusX: number, radiusY: number): void {
  brush.fillStyle = color;
  brush.beginPath();
  brush.ellipse(0, 0, radiusX, radiusY, 0, 0, 2 * Math.PI);
  brush.fill();
}

/** An oval that fades toward its rim, as what has soaked in does. `color` ends in its alpha. */
export function fillStain(brush: Brush, color: string, radiusX: number, radiusY: number, turn = 0): void {
  const reach = 1.5;
  const soak = brush.createRadialGradient(0, 0, 0, 0, 0, reach);
  soak.addColorStop(0.15, color);
  soak.addColorStop(1, `${color.slice(0, -2)}00`);
  brush.rotate(turn);
  brush.scale(radiusX, radiusY);
  brush.fillStyle = soak;
  brush.fillRect(-reach, -reach, 2 * reach, 2 * reach);
}
