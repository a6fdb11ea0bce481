/*
 * Does the pixel work on picture frames, going between sharp images and raw bytes of four
 * channels. A raster can be laid into a frame at a fractional place and scale by a filter that
 * runs across the rows first and then down the columns, and two rasters can be blended. Apart from
 * that, a photograph gets its glow and dark corners wholly within sharp. The one state kept
 * between calls is the map of vignettes, one for each frame size.
 */
import sharp, { type Sharp } from "sharp";
import type { Size } from "./video";

/** Raw pixels of red, green, blue and full opacity. */
export interface Raster {
  width: number;
  height: number;
  pixels: Uint8Array;
}

/**
 * As `gain * value + dark`, 255 becomes 161, 200 becomes 40, and all below about 182 turns black.
 * The blur counts shrunken pixels, so 3.2 spreads like some 26 at full size.
 */
const bloom = { shrink: 8, blur: 3.2, gain: 2.2, dark: -400 } as const; // only what is nearly white spills

export async function readRaster(image: Sharp): Promise<Raster> {
  // The code here steps four bytes a pixel, so a picture without alpha gets one first.
  const { data, info } = await image.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  return { width: info.width, height: info.height, pixels: data };
}

export function fromRaster({ width, height, pixels }: Raster): Sharp {
  return sharp(pixels, { raw: { width, height, channels: 4 } });
}

/**
 * For one column or row of the frame: the first of four neighbouring source pixels, and their
 * weights, which add up to 1.
 */
interface Taps {
  from: number;
  weights: number[];
}

/** A soft cubic over four neighbours, so that a slow pan neither jitters nor sparkles. */
function tapsAlong(length: number, start: number, scale: number, limit: number): Taps[] {
  // Weight by distance in source pixels: 8/9 at 0, 1/18 at 1, where both pieces meet, and 0 from 2
  // on. In between it dips below zero.
  const cubic = (x: number) => {
    const t = Math.abs(x);
    if (t < 1) return (7 * t ** 3 - 12 * t ** 2 + 16 / 3) / 6;
    return t < 2 ? ((-7 / 3) * t ** 3 + 12 * t ** 2 - 20 * t + 32 / 3) / 6 : 0;
  };
  return Array.from({ length }, (_, index) => {
    // Halves are added and taken off because pixels are measured at their centres. At start 0 and
    // scale 2, index 3 lands on 3.5 / 2 - 0.5 = 1.25 and uses source pixels 0 to 3.
    const place = (index + 0.5 - start) / scale - 0.5;
    const first = Math.floor(place) - 1;
    const weights = [0, 1, 2, 3].map((tap) => cubic(place - first - tap));
    const sum = weights.reduce((total, weight) => total + weight);
    const from = Math.max(0, Math.min(limit - 4, first));
    const shifted = [0, 0, 0, 0];
    // Weights that fall outside the picture are piled onto its border pixel. At place -0.25 the
    // taps are -2 to 1, so pixel 0 takes three weights and pixel 1 the last. The source must be at
    // least four pixels long for this.
    weights.forEach((weight, tap) => {
      shifted[Math.max(0, Math.min(3, first + tap - from))] += weight / sum;
    });
    return { from, weights: shifted };
  });
}

/** Lays the scaled picture into a frame, its left upper corner at that place, by fractions of a pixel. */
export function layPicture(source: Raster, [width, height]: Size, left: number, top: number, scale: number): Raster {
  const columns = tapsAlong(width, left, scale, source.width);
  const rows = tapsAlong(height, top, scale, source.height);
  // Only source rows that the frame touches are squeezed; this counts on `from` rising down the
  // rows, so the scale must be positive.
  const firstRow = rows[0].from;
  const lastRow = rows[height - 1].from + 4;
  const squeezed = new Float32Array((lastRow - firstRow) * width * 3);
  for (let row = firstRow, to = 0; row < lastRow; row++) {
    for (const { from, weights } of columns) {
      const at = (row * source.width + from) * 4;
      for (let channel = 0; channel < 3; channel++, to++) {
        const near = at + channel;
        const { pixels } = source;
        squeezed[to] =
          weights[0] * pixels[near] +
          weights[1] * pixels[near + 4] +
          weights[2] * pixels[near + 8] +
          weights[3] * pixels[near + 12];
      }
    }
  }
  // The filter's negative weights can overshoot 0 to 255; a clamped array clips and rounds, where
  // a plain one would wrap. The fill also sets the opacity, which the loops skip.
  const pixels = new Uint8ClampedArray(width * height * 4).fill(255);
  const stride = width * 3;
  rows.forEach(({ from, weights }, row) => {
    const start = (from - firstRow) * stride;
    for (let column = 0; column < width; column++) {
      for (let channel = 0; channel < 3; channel++) {
        const at = start + column * 3 + channel;
        pixels[(row * width + column) * 4 + channel] =
          weights[0] * squeezed[at] +
          weights[1] * squeezed[at + stride] +
          weights[2] * squeezed[at + 2 * stride] +
          weights[3] * squeezed[at + 3 * stride];
      }
    }
  });
  return { width, height, pixels: new Uint8Array(pixels.buffer) };
}

/** Fades from one frame to another of its size. */
export function mixRasters(from: Raster, to: Raster, share: number): Raster {
  // Stored as bytes, so fractions are dropped: halfway from 100 to 201 is 150. The share must stay
  // between 0 and 1, or values could wrap.
  const pixels = from.pixels.map((value, index) => value + (to.pixels[index] - value) * share);
  return { ...from, pixels };
}

/** A photographed frame at its full size, with light that spills over from what is bright, and darker corners. */
export async function developed(photo: string, [width, height]: Size, exposure = 1): Promise<Sharp> {
  const { shrink, blur, gain, dark } = bloom;
  const small = { width: Math.round(width / shrink), height: Math.round(height / shrink) };
  const glow = await sharp(photo)
    .resize(small)
    .linear(gain, dark)
    .blur(blur)
    .png()
    .toBuffer()
    .then((light) => sharp(light).resize(width, height, { kernel: "cubic" }).png({ compressionLevel: 0 }).toBuffer());
  // The glow comes from the photo before exposure, so exposure does not change how much spills.
  // The vignette goes on last and darkens the glow in the corners as well.
  return sharp(photo)
    .resize(width, height, { kernel: "lanczos3" })
    .linear(exposure, 0)
    .sharpen({ sigma: 0.8, m1: 0.3, m2: 0.8 })
    .composite([
      { input: glow, blend: "screen" },
      { input: vignette(width, height), blend: "multiply" },
    ]);
}

/**
 * Keyed by size, such as 1920x1080. Callers get the same buffer again, so it must not be written
 * to.
 */
const vignettes = new Map<string, Buffer>();

function vignette(width: number, height: number): Buffer {
  const key = `${width}x${height}`;
  const known =
    vignettes.get(key) ??
    Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><radialGradient id="v" r=".75">
      <stop offset=".55" stop-color="#fff"/><stop offset="1" stop-color="#8a9896"/></radialGradient><rect width="100%" height="100%" fill="url(#v)"/></svg>`);
  vignettes.set(key, known);
  return known;
}
