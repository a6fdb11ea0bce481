import sharp, { type Sharp } from "sharp";
import { mix, ramp } from "../textures/fields";

type Color = readonly [red: number, green: number, blue: number];

const size = { width: 2048, height: 1024 } as const;
const colors = {
  zenith: [98, 142, 165],
  sky: [168, 193, 199],
  haze: [203, 209, 202],
  dawn: [255, 214, 170],
  cloud: [240, 236, 226],
  cloudShade: [150, 166, 174],
  lake: [64, 112, 122],
  land: [116, 122, 110],
  woods: [66, 88, 84],
} as const satisfies Record<string, Color>;
/** Ridges of the far shore, the furthest first. */
const ridges = [
  { detail: 3, height: 0.05, haze: 0.72 },
  { detail: 6, height: 0.034, haze: 0.5 },
  { detail: 11, height: 0.02, haze: 0.28 },
] as const; // bumps round the horizon, rad, share

function lattice(x: number, y: number, z: number): number {
  let hash = Math.imul(x, 0x27d4eb2d) ^ Math.imul(y, 0x165667b1) ^ Math.imul(z, 0x9e3779b1);
  hash = Math.imul(hash ^ (hash >>> 15), 0x85ebca6b);
  hash = Math.imul(hash ^ (hash >>> 13), 0xc2b2ae35);
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32;
}

/** Smooth noise from 0 to 1. In space, so that it closes round the horizon. */
function noise(x: number, y: number, z: number): number {
  const [left, low, near] = [x, y, z].map(Math.floor);
  const [across, up, deep] = [ramp(0, 1, x - left), ramp(0, 1, y - low), ramp(0, 1, z - near)];
  const row = (dy: number, dz: number) =>
    mix(lattice(left, low + dy, near + dz), lattice(left + 1, low + dy, near + dz), across);
  return mix(mix(row(0, 0), row(1, 0), up), mix(row(0, 1), row(1, 1), up), deep);
}

function clouds(x: number, y: number, z: number): number {
  let sum = 0;
  for (let octave = 0, weight = 0.5, scale = 1; octave < 6; octave++, weight /= 2, scale *= 2.1) {
    sum += weight * noise(scale * x, scale * y + 7 * octave, scale * z);
  }
  return sum;
}

const blend = (from: Color, to: Color, share: number): Color => [
  mix(from[0], to[0], share),
  mix(from[1], to[1], share),
  mix(from[2], to[2], share),
];

function skyAt(x: number, up: number, z: number): Color {
  const dawn = ramp(0.1, 1, -0.85 * x - 0.5 * z) * Math.exp(-5 * up);
  let color = blend(colors.haze, colors.sky, ramp(0, 0.22, up));
  color = blend(color, colors.zenith, ramp(0.15, 0.9, up));
  color = blend(color, colors.dawn, 0.75 * dawn);
  // Long banks, drawn together towards the horizon.
  const bank = clouds(2.4 * x, 9 * up ** 0.8, 2.4 * z);
  const cover = ramp(0.47, 0.66, bank) * ramp(0.01, 0.1, up);
  const underside = blend(colors.cloudShade, colors.dawn, 0.5 * dawn);
  return blend(color, blend(underside, colors.cloud, ramp(0.5, 0.72, bank)), 0.7 * cover);
}

/** The lake lies to +z and the land to -z; both end in haze. */
function groundAt(x: number, down: number, z: number): Color {
  const land = ramp(0.25, -0.25, z + 0.15 * (noise(4 * x, 3, 4 * z) - 0.5));
  const near = blend(colors.lake, colors.land, land);
  return blend(colors.haze, near, ramp(-0.01, 0.16, down) * 0.9);
}

function colorAt(angle: number, elevation: number): Color {
  const [x, z] = [Math.cos(angle), Math.sin(angle)];
  const level = Math.cos(elevation);
  const up = Math.sin(elevation);
  let color = up > 0 ? skyAt(x * level, up, z * level) : groundAt(x * level, -up, z * level);
  for (const [index, { detail, height, haze }] of ridges.entries()) {
    const hill = noise(detail * x + 9, 5 * index, detail * z) + 0.22 * noise(14 * detail * x, index, 14 * detail * z);
    const far = mix(0.35, 1, ramp(0.5, -0.5, z)); // across the lake it is a thin line
    const crest = height * far * hill;
    const wooded = ramp(crest + 0.003, crest - 0.003, elevation) * ramp(-0.014, -0.002, elevation);
    color = blend(color, blend(colors.woods, colors.haze, mix(0.85, haze, far)), wooded);
  }
  return color;
}

/** Morning over the lake, all the way round. */
export function morningHorizon(): Sharp {
  const { width, height } = size;
  const pixels = new Uint8ClampedArray(width * height * 3);
  for (let row = 0; row < height; row++) {
    const elevation = (0.5 - (row + 0.5) / height) * Math.PI;
    for (let column = 0; column < width; column++) {
      const angle = ((column + 0.5) / width - 0.5) * 2 * Math.PI;
      pixels.set(colorAt(angle, elevation), 3 * (row * width + column));
    }
  }
  return sharp(pixels, { raw: { width, height, channels: 3 } });
}
