import { clampNumber } from "../../../src/core/geometry";
import { heightInPicture, type PersonIdentity, pictureRowAt } from "../../../src/models/people/heads/sculpted-head";
import { eachTexel, mix, texelCount, tileSize } from "../textures/fields";

/** The width of the face that a picture spans, in metres. */
const pictureWidth = 0.46;

export type Spot = readonly [x: number, y: number]; // metres on the face

/** A front view of a face. Whoever paints it works in the metres of the modelled head. */
export class FaceCanvas {
  private readonly colors = new Float32Array(3 * texelCount); // sRGB, 0 to 255
  private readonly heights: Float32Array;

  constructor(private readonly identity: PersonIdentity) {
    this.heights = Float32Array.from({ length: tileSize }, (_, row) =>
      heightInPicture(identity, 1 - (row + 0.5) / tileSize),
    );
  }

  /** Visits every texel with its place on the face. */
  each(visit: (at: number, x: number, y: number) => void): void {
    eachTexel((at, column, row) => visit(at, ((column + 0.5) / tileSize - 0.5) * pictureWidth, this.heights[row]));
  }

  coat(at: number, color: number, cover = 1): void {
    const share = clampNumber(cover, 0, 1);
    if (share === 0) return;
    this.colors[3 * at] = mix(this.colors[3 * at], color >> 16, share);
    this.colors[3 * at + 1] = mix(this.colors[3 * at + 1], (color >> 8) & 255, share);
    this.colors[3 * at + 2] = mix(this.colors[3 * at + 2], color & 255, share);
  }

  /** Multiplies a texel's light; the tint shifts red against blue. */
  light(at: number, share: number, tint = 0): void {
    this.colors[3 * at] *= share * (1 + tint);
    this.colors[3 * at + 1] *= share;
    this.colors[3 * at + 2] *= share * (1 - tint);
  }

  /** A hair along a bent line, thinning towards its tip. The width is in texels. */
  hair(from: Spot, bend: Spot, to: Spot, width: number, color: number, cover: number): void {
    const [start, middle, end] = [from, bend, to].map((spot) => this.texelOf(spot));
    const length = Math.hypot(end[0] - start[0], end[1] - start[1]);
    const steps = Math.max(2, Math.ceil(length * 1.5));
    for (let step = 0; step <= steps; step++) {
      const along = step / steps;
      const [first, second, third] = [(1 - along) ** 2, 2 * along * (1 - along), along ** 2];
      const column = first * start[0] + second * middle[0] + third * end[0];
      const row = first * start[1] + second * middle[1] + third * end[1];
      this.dab(column, row, width * (1 - 0.7 * along), color, (cover * (1 - 0.5 * along)) / 1.5);
    }
  }

  bytes(): Uint8ClampedArray {
    return Uint8ClampedArray.from(this.colors);
  }

  private texelOf([x, y]: Spot): Spot {
    return [(0.5 + x / pictureWidth) * tileSize, (1 - pictureRowAt(this.identity, y)) * tileSize];
  }

  private dab(column: number, row: number, width: number, color: number, cover: number): void {
    const reach = width / 2 + 0.7;
    for (let y = Math.max(0, Math.floor(row - reach)); y <= Math.min(tileSize - 1, row + reach); y++) {
      for (let x = Math.max(0, Math.floor(column - reach)); x <= Math.min(tileSize - 1, column + reach); x++) {
        const away = Math.hypot(x + 0.5 - column, y + 0.5 - row);
        this.coat(y * tileSize + x, color, cover * clampNumber(reach - away, 0, 1));
      }
    }
  }
}
