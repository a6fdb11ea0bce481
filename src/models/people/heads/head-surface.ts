import { BufferGeometry, Float32BufferAttribute } from "three";

/** One vertex: its position, and its place in the texture. */
export type SurfacePoint = readonly [x: number, y: number, z: number, u: number, v: number];

/** A bell of height 1 around the centre. */
export function bell(value: number, centre: number, width: number): number {
  return Math.exp(-(((value - centre) / width) ** 2));
}

/** Reads a table of (position, value) rows, with straight lines between them. */
export function piecewise(rows: readonly (readonly [number, number])[], at: number): number {
  const next = rows.findIndex(([position]) => position >= at);
  if (next <= 0) return rows[next === 0 ? 0 : rows.length - 1][1];
  const [from, to] = [rows[next - 1], rows[next]];
  return from[1] + ((to[1] - from[1]) * (at - from[0])) / (to[0] - from[0]);
}

/** A grid of points, rows upwards and columns from -x over +z to +x, so that it faces outwards. */
export function gridSurface(
  rows: number,
  columns: number,
  pointAt: (row: number, column: number) => SurfacePoint,
): BufferGeometry {
  const positions: number[] = [];
  const uvs: number[] = [];
  const faces: number[] = [];
  for (let row = 0; row <= rows; row++) {
    for (let column = 0; column <= columns; column++) {
      const [x, y, z, u, v] = pointAt(row, column);
      positions.push(x, y, z);
      uvs.push(u, v);
      if (row === rows || column === columns) continue;
      const here = row * (columns + 1) + column;
      const above = here + columns + 1;
      faces.push(here, here + 1, above, here + 1, above + 1, above);
    }
  }
  const geometry = new BufferGeometry()
    .setAttribute("position", new Float32BufferAttribute(positions, 3))
    .setAttribute("uv", new Float32BufferAttribute(uvs, 2))
    .setIndex(faces);
  geometry.computeVertexNormals();
  return geometry;
}
