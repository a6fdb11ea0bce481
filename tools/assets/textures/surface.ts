import { clampNumber } from "../../../src/core/geometry";
import { blur, eachTexel, mix, texelAt, texelCount } from "./fields";

/** One point of a surface, while its coats are laid on from the bottom up. */
export class Texel {
  red = 0; // sRGB, 0 to 255
  green = 0;
  blue = 0;
  height = 0; // in texel widths
  roughness = 0.9;

  coat(colour: number, cover = 1, roughness = this.roughness): void {
    this.red = mix(this.red, colour >> 16, cover);
    this.green = mix(this.green, (colour >> 8) & 255, cover);
    this.blue = mix(this.blue, colour & 255, cover);
    this.roughness = mix(this.roughness, roughness, cover);
  }

  /** Lightens by a share, or darkens by a negative one. */
  lighten(share: number): void {
    this.red *= 1 + share;
    this.green *= 1 + share;
    this.blue *= 1 + share;
  }
}

export type Painter = (texel: Texel, at: number, x: number, y: number) => void;

/** Three bytes per texel each, under the names that the files carry. */
export type SurfaceMaps = Record<"diff" | "nor_gl" | "rough", Uint8ClampedArray>;

const hollows = { reach: 4, darkening: 0.13, darkest: -0.55, brightest: 0.12 } as const;

/** Paints every texel, lets dirt settle in the hollows, and reads the normals (+y up) off the heights. */
export function renderSurface(paint: Painter): SurfaceMaps {
  const [diff, normals, rough] = Array.from({ length: 3 }, () => new Uint8ClampedArray(texelCount * 3));
  const height = new Float32Array(texelCount);
  eachTexel((at, x, y) => {
    const texel = new Texel();
    paint(texel, at, x, y);
    height[at] = texel.height;
    diff.set([texel.red, texel.green, texel.blue], at * 3);
    rough.fill(texel.roughness * 255, at * 3, at * 3 + 3);
  });
  const level = blur(height, hollows.reach);
  eachTexel((at, x, y) => {
    const light = 1 + clampNumber((height[at] - level[at]) * hollows.darkening, hollows.darkest, hollows.brightest);
    const right = (height[texelAt(x - 1, y)] - height[texelAt(x + 1, y)]) / 2;
    const up = (height[texelAt(x, y + 1)] - height[texelAt(x, y - 1)]) / 2;
    const length = Math.hypot(right, up, 1);
    [right, up, 1].forEach((part, channel) => {
      normals[at * 3 + channel] = 127.5 * (1 + part / length);
      diff[at * 3 + channel] *= light;
    });
  });
  return { diff, nor_gl: normals, rough };
}
