// What some of the infected carry: plates beaten to the shape of the body under them, and solid pieces.
import { type BufferGeometry, MathUtils, Vector3 } from "three";
import { facing, holdOf, type Skinned } from "./body";
import type { Clay } from "./clay";
import { type Field, fieldOf, type Paint } from "./field";
import { type BoneName, boneNames, bonesPerVertex, type Side, type Triple } from "./skeleton";

/** Colours choose the game's finish: rust and cloth, steel, dark straps, glass and bone. */
export const gearPaints = {
  rust: [0.2, 0.1, 0.056],
  paleRust: [0.27, 0.155, 0.09],
  sheetIron: [0.135, 0.14, 0.138],
  steel: [0.25, 0.26, 0.262],
  brightSteel: [0.42, 0.44, 0.44],
  strap: [0.06, 0.05, 0.042],
  glass: [0.1, 0.3, 0.36],
  bone: [0.66, 0.58, 0.4],
  oldBone: [0.5, 0.42, 0.27],
} as const satisfies Record<string, Paint>;

/** A plate: rays run against `out` until they are `stand` metres from the body. */
export interface Plate {
  /** Omitted for what gives way with the skin. */
  bone?: BoneName;
  /**
   * The plate's middle across and in height; with `dome` it is the point from which the rays fan
   * out.
   */
  at: Triple;
  /**
   * Only the part square to `up` counts, so this may lean but must not run parallel to `up`.
   */
  out: Triple;
  up: Triple;
  /** Metres across, or radians around the line through `at` along `up`. */
  width?: number;
  sweep?: number;
  height: number;
  /** Its width at the lower end, as a share, and metres by which its sides are drawn up. */
  taper?: number;
  /**
   * Reaches its full value at the lower corners and 0.4 of it at the upper ones; the middle line
   * stays put.
   */
  bow?: number;
  /** Radians over which a swept plate closes into a dome, instead of its height. */
  dome?: number;
  /**
   * Cells, not points: 4 columns and 2 rows give 5 by 3 rays. Both counts must be at least 1,
   * since `beaten` divides by them.
   */
  columns: number;
  rows: number;
  /** Metres from which the rays set out, when something else is near. */
  reach?: number;
  stand?: number;
  thick?: number;
  /** 1 is as flat as sheet metal. */
  stiff?: number;
  paint: Paint;
  edge?: Paint;
  rivets?: Paint;
}

const gearConfig = { reach: 0.45, stand: 0.012, thick: 0.018, depth: 0.16, rivet: 0.011, inset: 0.14 } as const; // m

interface Part {
  positions: number[];
  normals: number[];
  triangles: number[];
  paint: Paint;
  /**
   * Gives one value per bone, in the order of `boneNames`; `finish` uses the index as the bone's
   * number.
   */
  holds: (point: Triple) => number[];
}

/**
 * Collects parts against one body. `plate` and `solid` append through `add`, and `finish` then
 * merges the parts into a single skinned mesh.
 */
export class Harness {
  private readonly parts: Part[] = [];
  private readonly field: Field;

  constructor(readonly clay: Clay) {
    this.field = fieldOf(clay.lumps);
  }

  /** Written for the +x side. */
  both(build: (side: Side, flip: (place: Triple) => Triple) => void): void {
    // Mirrors places, not triangles. A plate built from flipped places still faces outwards,
    // because `beaten` works out its sideways direction afresh.
    this.clay.both((side) => build(side, ([x, y, z]) => [side === "L" ? x : -x, y, z]));
  }

  plate(plate: Plate): void {
    const { columns, rows, paint, edge = paint, rivets } = plate;
    const [outer, inner] = this.beaten(plate);
    const row = columns + 1;
    const triangles: number[] = [];
    for (let j = 0; j < rows; j++)
      for (let i = 0; i < columns; i++) {
        const corner = j * row + i;
        // Counter-clockwise seen from outside. With 4 columns, the cell at i = 2, j = 1 has
        // corners 7, 8, 13 and 12.
        triangles.push(corner, corner + 1, corner + row + 1, corner, corner + row + 1, corner + row);
      }
    this.add(plate.bone, outer.flat(), triangles, paint);
    // Walks once round the border without repeating a corner. For 4 columns and 2 rows: 0 1 2 3, 4
    // 9, 14 13 12 11, 10 5.
    const rim = [
      ...Array.from({ length: columns }, (_, i) => i),
      ...Array.from({ length: rows }, (_, j) => j * row + columns),
      ...Array.from({ length: columns }, (_, i) => rows * row + columns - i),
      ...Array.from({ length: rows }, (_, j) => (rows - j) * row),
    ];
    // Outer and inner points alternate, so rim place n owns vertices 2n and 2n + 1. They are
    // copies, which lets the edge have its own paint and normals.
    const wall = rim.flatMap((place) => [...outer[place], ...inner[place]]);
    // The remainder joins the last rim place to the first and so closes the wall.
    const sidesOfRim = rim.flatMap((_, place) => {
      const [a, b] = [place * 2, ((place + 1) % rim.length) * 2];
      return [a, a + 1, b + 1, a, b + 1, b];
    });
    this.add(plate.bone, wall, sidesOfRim, edge);
    if (rivets)
      for (const [u, v] of [
        [0, 0],
        [1, 0],
        [0, 1],
        [1, 1],
      ])
        this.rivet(plate, outer, u, v, rivets);
  }

  /** A finished shape, in place. */
  solid(bone: BoneName, shape: BufferGeometry, paint: Paint): void {
    const { position, normal } = shape.attributes;
    // A shape without an index uses its vertices in order, three to a triangle.
    const triangles = shape.index ? [...shape.index.array] : [...Array(position.count).keys()];
    this.add(bone, [...position.array], triangles, paint, [...normal.array]);
  }

  finish(): Skinned & { paint: Float32Array } {
    const [positions, normals, triangles, paint]: number[][] = [[], [], [], []];
    const bones: number[] = [];
    const weights: number[] = [];
    for (const part of this.parts) {
      // Must be read before this part's vertices are pushed: its triangles count from zero and are
      // moved up by this much.
      const first = positions.length / 3;
      for (const corner of part.triangles) triangles.push(corner + first);
      for (let at = 0; at < part.positions.length; at += 3) {
        const [x, y, z] = part.positions.slice(at, at + 3);
        positions.push(x, y, z);
        normals.push(...part.normals.slice(at, at + 3));
        paint.push(...part.paint);
        // The bone's number is attached before sorting, which would otherwise lose it.
        const held = part.holds([x, y, z]).map((value, bone) => ({ bone, value }));
        // The strongest bone comes first, and `carryVertex` relies on that slot for its lead turn.
        // A rigid part yields weights 1, 0, 0, 0, so four slots are still filled.
        const best = held.sort((a, b) => b.value - a.value).slice(0, bonesPerVertex);
        const total = best.reduce((sum, { value }) => sum + value, 0);
        for (const { bone, value } of best) {
          bones.push(bone);
          weights.push(value / total);
        }
      }
    }
    return {
      surface: { positions: Float32Array.from(positions), triangles: Uint32Array.from(triangles) },
      normals: Float32Array.from(normals),
      paint: Float32Array.from(paint),
      skin: { bones: Uint8Array.from(bones), weights: Float32Array.from(weights) },
    };
  }

  private add(
    bone: BoneName | undefined,
    positions: number[],
    triangles: number[],
    paint: Paint,
    normals?: number[],
  ): void {
    // Without a bone this stays undefined, and the weights come from the clay around the vertex
    // instead.
    const rigid = bone && boneNames.map((name) => (name === bone ? 1 : 0));
    this.parts.push({
      positions,
      triangles,
      paint,
      normals: normals ?? [...facing(Float32Array.from(positions), Uint32Array.from(triangles))],
      // Runs in `finish`, so the lumps are consulted then and not when the part is added.
      holds: ([x, y, z]) => rigid ?? holdOf(this.clay.lumps, new Vector3(x, y, z)),
    });
  }

  /**
   * Shoots a grid of rays at the body, lower row first, and returns the points of the outer face
   * and of the face next to the skin.
   */
  private beaten(plate: Plate): [outer: Triple[], inner: Triple[]] {
    const { at, out, up, width = 0, taper = 1, bow = 0, sweep = 0, height, dome = 0, columns, rows, stiff = 0 } = plate;
    const { depth } = gearConfig;
    const stand = plate.stand ?? gearConfig.stand;
    const top = new Vector3(...up).normalize();
    // Takes the share along `up` out of `out`: (0, 0.5, 1) with `up` (0, 1, 0) becomes (0, 0, 1).
    const ahead = new Vector3(...out).addScaledVector(top, -top.dot(new Vector3(...out))).normalize();
    const across = new Vector3().crossVectors(top, ahead);
    const rays: { away: Vector3; middle: Vector3; distance: number }[] = [];
    for (let j = 0; j <= rows; j++)
      for (let i = 0; i <= columns; i++) {
        const [u, v] = [i / columns - 0.5, j / rows];
        const away = ahead.clone().applyAxisAngle(top, u * sweep);
        // `v` is 0 at the lower end. A width of 0.3 with taper 0.6 reaches 0.09 to either side
        // there and 0.15 at the top.
        const middle = new Vector3(...at).addScaledVector(across, u * width * MathUtils.lerp(taper, 1, v));
        if (dome) {
          // The lowest row dips slightly below level; the top row climbs to `dome`.
          const rise = MathUtils.lerp(-0.12, dome, v);
          away.multiplyScalar(Math.cos(rise)).addScaledVector(top, Math.sin(rise));
        } else middle.addScaledVector(top, (v - 0.5) * height + bow * 4 * u * u * (1 - v * 0.6));
        rays.push({ away, middle, distance: this.touch(middle, away, plate.reach ?? gearConfig.reach, stand) });
      }
    const furthest = Math.max(...rays.map(({ distance }) => distance));
    const thick = plate.thick ?? gearConfig.thick;
    const along = (extra: number) =>
      rays.map(({ away, middle, distance }): Triple => {
        // Keeps a ray that fell into a dip, or missed, within `depth` of the furthest one. With
        // furthest 0.2 and distance 0.02 this gives 0.04; `stiff` 0.5 then brings it to 0.12.
        const even = Math.max(distance, furthest - depth);
        // Cloned because `along` runs twice over the same rays.
        return middle
          .clone()
          .addScaledVector(away, MathUtils.lerp(even, furthest, stiff) + extra)
          .toArray();
      });
    return [along(thick), along(0)];
  }

  /** How far along the ray the skin lies, seen from outside. */
  private touch(middle: Vector3, away: Vector3, reach: number, stand: number): number {
    const point = new Vector3();
    // Marches inwards from outside, so the first hit is the outermost skin, to within one 4 mm
    // step. Negative distances lie beyond the ray's middle.
    for (let distance = reach; distance > -gearConfig.reach; distance -= 0.004) {
      const { x, y, z } = point.copy(middle).addScaledVector(away, distance);
      if (this.field(x, y, z) <= stand) return distance;
    }
    return -gearConfig.reach;
  }

  private rivet({ bone, columns, rows }: Plate, outer: Triple[], u: number, v: number, paint: Paint): void {
    const { inset, rivet } = gearConfig;
    const corner = (i: number, j: number) => new Vector3(...outer[j * (columns + 1) + i]);
    const [i, j] = [u * columns, v * rows];
    const [beside, above] = [corner(u ? i - 1 : 1, j), corner(i, v ? j - 1 : 1)];
    const place = corner(i, j);
    const right = beside.sub(place);
    const upwards = above.sub(place);
    // Both edges point into the plate, so their cross product faces inwards at two of the four
    // corners; the sign turns it out again.
    const normal = new Vector3()
      .crossVectors(right, upwards)
      .normalize()
      .multiplyScalar(u === v ? 1 : -1);
    // Needs the edges at full length, so it comes before `setLength`. With 8 columns the rivet
    // moves 0.56 of a cell, 7% of the width.
    place
      .addScaledVector(right, inset * Math.max(1, columns / 2))
      .addScaledVector(upwards, inset * Math.max(1, rows / 2));
    right.setLength(rivet);
    upwards.crossVectors(normal, right);
    const ring = [0, 1, 2, 3].map((step) =>
      place
        .clone()
        .addScaledVector(right, Math.cos((step * Math.PI) / 2))
        .addScaledVector(upwards, Math.sin((step * Math.PI) / 2)),
    );
    // A low pyramid: its tip stands 8.8 mm above a square ring, and the fan of four triangles
    // leaves its base open.
    const points = [place.clone().addScaledVector(normal, rivet * 0.8), ...ring];
    this.add(
      bone,
      points.flatMap((point) => point.toArray()),
      [0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 1],
      paint,
    );
  }
}
