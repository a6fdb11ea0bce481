// Turns a field into a closed mesh: one vertex in each cell that the surface passes.
import { Vector3 } from "three";
import { type Field, fieldOf, type Lump, lumpsNear, slopeAt } from "./field";

/** Positions along one axis, finer where the ranges say so. */
export function gridLines(
  from: number,
  to: number,
  coarse: number,
  fine: number,
  ranges: readonly (readonly [number, number])[],
): number[] {
  const lines = [from];
  while (lines[lines.length - 1] < to) {
    const at = lines[lines.length - 1];
    const isFine = ranges.some(([low, high]) => at >= low && at < high);
    lines.push(at + (isFine ? fine : coarse));
  }
  return lines;
}

export interface Mesh {
  positions: Float32Array;
  triangles: Uint32Array;
}

const blockSize = 6; // cells

export function meshField(lumps: readonly Lump[], xs: number[], ys: number[], zs: number[]): Mesh {
  const [nx, ny, nz] = [xs.length, ys.length, zs.length];
  const depths = new Float32Array(nx * ny * nz).fill(1);
  const at = (i: number, j: number, k: number) => i + nx * (j + ny * k);
  const whole = fieldOf(lumps);
  const blocks = (lines: number[]) =>
    Array.from({ length: Math.ceil(lines.length / blockSize) }, (_, b) => b * blockSize);
  for (const k0 of blocks(zs))
    for (const j0 of blocks(ys))
      for (const i0 of blocks(xs)) {
        const [i1, j1, k1] = [Math.min(nx, i0 + blockSize), Math.min(ny, j0 + blockSize), Math.min(nz, k0 + blockSize)];
        const [x, y, z] = [(xs[i0] + xs[i1 - 1]) / 2, (ys[j0] + ys[j1 - 1]) / 2, (zs[k0] + zs[k1 - 1]) / 2];
        const radius = Math.hypot(xs[i1 - 1] - x, ys[j1 - 1] - y, zs[k1 - 1] - z);
        const middle = whole(x, y, z);
        const isFar = Math.abs(middle) > radius * 1.8 + 0.05;
        const field: Field = isFar ? () => middle : fieldOf(lumpsNear(lumps, x, y, z, radius));
        for (let k = k0; k < k1; k++)
          for (let j = j0; j < j1; j++) for (let i = i0; i < i1; i++) depths[at(i, j, k)] = field(xs[i], ys[j], zs[k]);
      }

  const cellVertex = new Int32Array(nx * ny * nz).fill(-1);
  const positions: number[] = [];
  const triangles: number[] = [];
  const corners = Array.from({ length: 8 }, (_, c) => [c & 1, (c >> 1) & 1, c >> 2]);
  const edges = corners.flatMap((from, a) =>
    [1, 2, 4].filter((axis) => (a & axis) === 0).map((axis) => [from, corners[a | axis]] as const),
  );
  for (let k = 0; k < nz - 1; k++)
    for (let j = 0; j < ny - 1; j++)
      for (let i = 0; i < nx - 1; i++) {
        let crossings = 0;
        let [x, y, z] = [0, 0, 0];
        for (const [from, to] of edges) {
          const a = depths[at(i + from[0], j + from[1], k + from[2])];
          const b = depths[at(i + to[0], j + to[1], k + to[2])];
          if (a < 0 === b < 0) continue;
          const share = a / (a - b);
          crossings++;
          x += xs[i + from[0]] + (xs[i + to[0]] - xs[i + from[0]]) * share;
          y += ys[j + from[1]] + (ys[j + to[1]] - ys[j + from[1]]) * share;
          z += zs[k + from[2]] + (zs[k + to[2]] - zs[k + from[2]]) * share;
        }
        if (crossings === 0) continue;
        cellVertex[at(i, j, k)] = positions.length / 3;
        positions.push(x / crossings, y / crossings, z / crossings);
      }
  const quad = (a: number, b: number, c: number, d: number, flip: boolean) => {
    if (flip) triangles.push(a, c, b, a, d, c);
    else triangles.push(a, b, c, a, c, d);
  };
  for (let k = 1; k < nz - 1; k++)
    for (let j = 1; j < ny - 1; j++)
      for (let i = 1; i < nx - 1; i++) {
        const inside = depths[at(i, j, k)] < 0;
        const v = (a: number, b: number, c: number) => cellVertex[at(i - a, j - b, k - c)];
        if (inside !== depths[at(i + 1, j, k)] < 0) quad(v(0, 1, 1), v(0, 0, 1), v(0, 0, 0), v(0, 1, 0), !inside);
        if (inside !== depths[at(i, j + 1, k)] < 0) quad(v(1, 0, 1), v(1, 0, 0), v(0, 0, 0), v(0, 0, 1), !inside);
        if (inside !== depths[at(i, j, k + 1)] < 0) quad(v(1, 1, 0), v(0, 1, 0), v(0, 0, 0), v(1, 0, 0), !inside);
      }
  return { positions: settle(lumps, Float32Array.from(positions)), triangles: Uint32Array.from(triangles) };
}

/** Moves each vertex onto the surface itself. */
function settle(lumps: readonly Lump[], positions: Float32Array): Float32Array {
  const point = new Vector3();
  const slope = new Vector3();
  for (let vertex = 0; vertex < positions.length; vertex += 3) {
    point.fromArray(positions, vertex);
    const field = fieldOf(lumpsNear(lumps, point.x, point.y, point.z, 0.01));
    for (let pass = 0; pass < 2; pass++) {
      const depth = field(point.x, point.y, point.z);
      point.addScaledVector(slopeAt(field, point, slope), -Math.max(-0.004, Math.min(0.004, depth)) * 0.8);
    }
    point.toArray(positions, vertex);
  }
  return positions;
}

/** Edges that have more triangles on one side than on the other. */
export function countOpenEdges(triangles: ArrayLike<number>): number {
  const balance = new Map<string, number>();
  for (let corner = 0; corner < triangles.length; corner++) {
    const from = triangles[corner];
    const to = triangles[corner % 3 === 2 ? corner - 2 : corner + 1];
    const edge = from < to ? `${from} ${to}` : `${to} ${from}`;
    balance.set(edge, (balance.get(edge) ?? 0) + (from < to ? 1 : -1));
  }
  return [...balance.values()].filter(Boolean).length;
}
