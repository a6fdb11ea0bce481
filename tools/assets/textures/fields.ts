import { clampNumber } from "../../../src/core/geometry";

/** One number per texel of a square that wraps round on both axes. Row 0 is the top. */
export type Field = Float32Array;
export type Chance = () => number;

export const tileSize = 1024;
export const texelCount = tileSize * tileSize;
const fullTurn = 2 * Math.PI;

export const wrap = (value: number, period: number): number => value - Math.floor(value / period) * period;
export const mix = (from: number, to: number, share: number): number => from + (to - from) * share;
export const texelAt = (x: number, y: number): number =>
  wrap(Math.round(y), tileSize) * tileSize + wrap(Math.round(x), tileSize);

/** Rises smoothly from 0 at `from` to 1 at `to`, whichever is the larger. */
export function ramp(from: number, to: number, value: number): number {
  const share = clampNumber((value - from) / (to - from), 0, 1);
  return share * share * (3 - 2 * share);
}

export function eachTexel(visit: (at: number, x: number, y: number) => void): void {
  for (let y = 0; y < tileSize; y++) for (let x = 0; x < tileSize; x++) visit(y * tileSize + x, x, y);
}

export function fieldOf(valueAt: (at: number, x: number, y: number) => number): Field {
  const field = new Float32Array(texelCount);
  eachTexel((at, x, y) => {
    field[at] = valueAt(at, x, y);
  });
  return field;
}

function splineWeights(share: number): number[] {
  const rest = 1 - share;
  return [rest ** 3, 4 - 3 * share * share * (1 + rest), 4 - 3 * rest * rest * (1 + share), share ** 3];
}

/** Stretches every row of a lattice to the tile's width with a cubic spline, and answers it transposed. */
function stretchRows(lattice: Float32Array, columns: number, shift: number): Float32Array {
  const rows = lattice.length / columns;
  const stretched = new Float32Array(rows * tileSize);
  for (let x = 0; x < tileSize; x++) {
    const position = (x / tileSize + shift) * columns;
    splineWeights(position % 1).forEach((weight, tap) => {
      const column = (Math.floor(position) + tap) % columns;
      for (let row = 0; row < rows; row++) stretched[x * rows + row] += (weight / 6) * lattice[row * columns + column];
    });
  }
  return stretched;
}

/** Fractal noise with mean 0 and deviation 1, from `across` x `down` cells to single texels. `grit` near 1 is harsh. */
export function noise(chance: Chance, across: number, grit = 0.6, down = across): Field {
  const sum = new Float32Array(texelCount);
  for (let scale = 1, weight = 1; Math.max(across, down) * scale <= tileSize; scale *= 2, weight *= grit) {
    const lattice = Float32Array.from({ length: across * down * scale * scale }, chance);
    const octave = stretchRows(stretchRows(lattice, across * scale, chance()), down * scale, chance());
    for (let at = 0; at < texelCount; at++) sum[at] += weight * octave[at];
  }
  const mean = sum.reduce((total, value) => total + value) / texelCount;
  const deviation = Math.sqrt(sum.reduce((total, value) => total + (value - mean) ** 2, 0) / texelCount);
  return sum.map((value) => (value - mean) / deviation);
}

export function blur(field: Field, radius: number): Field {
  const average = (source: Field, alongX: number, alongY: number) =>
    fieldOf((_, x, y) => {
      let total = 0;
      for (let step = -radius; step <= radius; step++) total += source[texelAt(x + step * alongX, y + step * alongY)];
      return total / (2 * radius + 1);
    });
  return average(average(field, 1, 0), 0, 1);
}

/** What rain washes down from a source: each texel passes the share `carry` on to the one below. */
export function runOff(source: Field, carry: (at: number) => number): Field {
  const stain = source.slice();
  const flow = (at: number, x: number, y: number) => {
    stain[at] = Math.max(stain[at], stain[texelAt(x, y - 1)] * carry(at));
  };
  eachTexel(flow);
  eachTexel(flow); // carries the bottom rows over into the top
  return blur(stain, 1);
}

function eachTexelNear(x: number, y: number, reach: number, visit: (at: number, dx: number, dy: number) => void): void {
  for (let row = Math.ceil(y - reach); row <= y + reach; row++)
    for (let column = Math.ceil(x - reach); column <= x + reach; column++)
      visit(texelAt(column, row), column - x, row - y);
}

/** Angular stones, mostly small. `rise` is 0 between them and 1 on top; `tone` is one draw per stone. */
export function stones(chance: Chance, count: number, smallest: number, largest: number): { rise: Field; tone: Field } {
  const rise = new Float32Array(texelCount);
  const tone = new Float32Array(texelCount);
  for (let stone = 0; stone < count; stone++) {
    const radius = mix(smallest, largest, chance() ** 3);
    const [turn, shade] = [chance() * fullTurn, chance()];
    const faces = Array.from({ length: 6 }, (_, face) => {
      const angle = turn + ((face + chance() * 0.7) / 6) * fullTurn;
      const distance = radius * mix(0.6, 1.2, chance());
      return { x: Math.cos(angle) / distance, y: Math.sin(angle) / distance };
    });
    eachTexelNear(chance() * tileSize, chance() * tileSize, radius * 1.8, (at, dx, dy) => {
      const top = ramp(1.15, 0.45, Math.max(...faces.map((face) => face.x * dx + face.y * dy)));
      if (top <= rise[at]) return;
      rise[at] = top;
      tone[at] = shade;
    });
  }
  return { rise, tone };
}

export interface CrackPattern {
  count: number;
  length: number; // texels
  width: number; // texels
  jag: number; // radians that a stretch may stray from the heading; straight lines don't fork
  heading?: number; // radians, any if absent
}

/** Cracks or scratches that taper at both ends: 1 in the groove, 0 beside it. */
export function cracks(chance: Chance, { count, length, width, jag, heading }: CrackPattern): Field {
  const depth = new Float32Array(texelCount);
  const run = (x: number, y: number, course: number, steps: number, widest: number) => {
    let [stray, gape] = [0, 1];
    for (let step = 0; step < steps; step++) {
      if (chance() < 0.2) [stray, gape] = [(chance() * 2 - 1) * jag, mix(0.5, 1.3, chance())];
      course += (chance() - 0.5) * 0.12 * jag;
      x += Math.cos(course + stray);
      y += Math.sin(course + stray);
      const radius = widest * gape * Math.sqrt(Math.sin((Math.PI * step) / steps));
      eachTexelNear(x, y, radius + 1, (at, dx, dy) => {
        depth[at] = Math.max(depth[at], Math.min(1, radius) * ramp(radius + 0.7, 0, Math.hypot(dx, dy)));
      });
      if (steps > 60 && chance() < 0.008 * jag) run(x, y, course + (chance() - 0.5) * 3, steps * 0.3, radius * 0.8);
    }
  };
  for (let crack = 0; crack < count; crack++) {
    const course = heading ?? chance() * fullTurn;
    run(
      chance() * tileSize,
      chance() * tileSize,
      course,
      length * mix(0.4, 1, chance()),
      width * mix(0.5, 1, chance()),
    );
  }
  return depth;
}
