import sharp, { type Sharp } from "sharp";
import { mix, ramp } from "../textures/fields";

type Color = readonly [red: number, green: number, blue: number];

const size = { width: 2048, height: 1024 } as const;
const colors = {
  zenith: [84, 138, 170],
  sky: [158, 198, 212],
  haze: [226, 220, 204],
  dawn: [255, 196, 136],
  cloud: [255, 246, 230],
  cloudShade: [146, 164, 178],
  lake: [70, 124, 134],
  land: [122, 128, 104],
  woods: [52, 78, 70],
} as const satisfies Record<string, Color>;
/** Ridges of the shore, the furthest first. The nearest two stand on this side of the lake, one with the town's roofs. */
const ridges = [
  { detail: 3, height: 0.075, foot: 0.006, haze: 0.7 },
  { detail: 6, height: 0.045, foot: 0.012, haze: 0.48 },
  { detail: 9, height: 0.022, foot: 0.03, haze: 0.3, roofs: true },
  { detail: 17, height: 0.008, foot: 0.05, haze: 0.42 },
] as const; // bumps round the horizon, rad, rad, share
const roofConfig = { count: 260, built: 0.5, lowest: 0.008, highest: 0.02 } as const; // round the horizon, share, rad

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
  const dawn = ramp(-0.4, 1, 0.2 * x - 0.98 * z) * Math.exp(-5 * up);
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
  return blend(colors.haze, near, ramp(-0.01, 0.11, down));
}

/** The height of a gabled roof, or none, at an angle. */
function roofAt(angle: number): number {
  const { count, built, lowest, highest } = roofConfig;
  const place = (angle / (2 * Math.PI) + 0.5) * count;
  const house = Math.floor(place);
  if (lattice(house, 3, 1) > built) return 0;
  const across = Math.abs(place - house - 0.5);
  return across > 0.42 ? 0 : mix(lowest, highest, lattice(house, 5, 2)) * (1 - 0.8 * across);
}

function colorAt(angle: number, elevation: number): Color {
  const [x, z] = [Math.cos(angle), Math.sin(angle)];
  const level = Math.cos(elevation);
  const up = Math.sin(elevation);
  const inland = ramp(0.1, -0.3, z);
  let color = up > 0 ? skyAt(x * level, up, z * level) : groundAt(x * level, -up, z * level);
  for (const [index, ridge] of ridges.entries()) {
    const { detail, height, foot, haze } = ridge;
    const hill = noise(detail * x + 9, 5 * index, detail * z) + 0.22 * noise(14 * detail * x, index, 14 * detail * z);
    const near = foot > 0.02 ? inland : 1;
    const crest =
      height * hill * mix(0.3, 1, inland) - (1 - near) * 0.1 + ("roofs" in ridge && inland === 1 ? roofAt(angle) : 0);
    const base = mix(0.003, foot, inland);
    const wooded = ramp(crest + 0.002, crest - 0.002, elevation) * ramp(-1.3 * base, -0.7 * base, elevation);
    color = blend(color, blend(colors.woods, colors.haze, mix(0.8, haze, inland)), wooded * near);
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
