import { strokePath, traceLine } from "./atlas";
import { type Brush, fillLabel } from "./canvas";
import { upTo } from "./pieces";
import type { Pair } from "./shapes";

/** A brush whose units are metres of the street, x across and z down, and the chance that it scatters by. */
export interface StreetBrush {
  brush: Brush;
  draw: () => number;
}

/** A place on the street and a turn, clockwise from above. */
export type Spot = readonly [x: number, z: number, turn?: number];

/** The turn at which writing stands upright in the picture. */
export const facingCamera = -0.49;

const typeSize = 100; // px; small fonts are hinted out of shape, so large ones are scaled down

export function paintAround(brush: Brush, [x, z, turn = 0]: Spot, paint: () => void): void {
  brush.save();
  brush.translate(x, z);
  brush.rotate(turn);
  paint();
  brush.restore();
}

export function strokeLine(brush: Brush, color: string, width: number, ...points: Pair[]): void {
  traceLine(brush, points);
  strokePath(brush, color, width);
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

export function pick<Choice>(draw: () => number, choices: readonly Choice[]): Choice {
  return choices[Math.floor(draw() * choices.length)];
}

/** Paints so many times, turned at random, thickest at the centre and thinning out toward the reach. */
export function scatter(
  { brush, draw }: StreetBrush,
  count: number,
  [x, z]: Spot,
  [reachX, reachZ]: Pair,
  paint: () => void,
): void {
  for (let mark = 0; mark < count; mark++) {
    paintAround(brush, [x + (draw() - draw()) * reachX, z + (draw() - draw()) * reachZ, 2 * Math.PI * draw()], paint);
  }
}

export function stencil(brush: Brush, text: string, color: string, size: number, spot: Spot): void {
  paintAround(brush, spot, () => {
    brush.scale(size / typeSize, size / typeSize);
    fillLabel(brush, text, `900 ${typeSize}px Arial`, color, 0, 0);
  });
}

/** Lines in an unsteady hand, each letter set down on its own. */
export function scrawl({ brush, draw }: StreetBrush, text: string, color: string, size: number, spot: Spot): void {
  paintAround(brush, spot, () => {
    brush.scale(size / typeSize, (1.3 * size) / typeSize); // tall, since the street is seen aslant
    for (const [row, line] of text.split("\n").entries()) {
      for (const column of upTo(line.length)) {
        const x = 0.72 * typeSize * (column - (line.length - 1) / 2);
        paintAround(brush, [x, typeSize * (1.05 * row + 0.14 * draw()), 0.3 * (draw() - 0.5)], () =>
          fillLabel(brush, line[column], `${typeSize}px Arial`, color, 0, 0),
        );
      }
    }
  });
}

/** Rubs small holes into all that has been painted so far. */
export function wearAway(street: StreetBrush, scuffs: number): void {
  const { brush, draw } = street;
  brush.globalCompositeOperation = "destination-out";
  brush.fillStyle = "#00000070";
  scatter(street, scuffs, [0, 0], [20, 20], () =>
    brush.fillRect(0, 0, 0.03 + 0.25 * draw() ** 3, 0.03 + 0.04 * draw()),
  );
  brush.globalCompositeOperation = "source-over";
}
