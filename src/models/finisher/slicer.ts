// Cuts bodies by planes, and closes them with flesh. Lengths are metres.
import {
  BufferAttribute,
  BufferGeometry,
  Float32BufferAttribute,
  MathUtils,
  type Plane,
  ShapeUtils,
  Vector2,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { upTo } from "../../drawing/measures";
import { plainCopy } from "../../drawing/shapes/merging";

/** A part of a body: its skin, and what shows where it was cut. */
export interface Piece {
  surface: BufferGeometry;
  wound: BufferGeometry;
}

/** Where one triangle crosses the plane. */
export type CutSegment = readonly [Vector3, Vector3];

/** A point on the way from one vertex to another. */
type EdgeCut = readonly [from: number, to: number, share: number];

/**
 * Vertices this near to the plane count as lying on it, and line ends this near to each other as
 * one point.
 */
const tolerance = 1e-5;
/**
 * Must stay below boneConfig.ahead, or the cut edge of an old bone could be joined to the outline
 * of the flesh.
 */
const widestGap = 1e-4;
/**
 * The bone's radius is 0.13 of the wound's, at most 0.026: a wound of 0.1 gets 0.013, and from 0.2
 * on it stops growing. `ahead` lifts the bone 0.5 mm off the flesh, so the two don't flicker in
 * one plane.
 */
const boneConfig = { leastWound: 0.025, share: 0.13, most: 0.026, ahead: 0.0005, corners: 12 } as const;
const boneColor = [0.58, 0.43, 0.3] as const;
const leastLoopRadius = 0.01;

export function hasVertices(geometry: BufferGeometry): boolean {
  return geometry.getAttribute("position").count > 0;
}

export function emptyWound(): BufferGeometry {
  const geometry = new BufferGeometry();
  // There is no uv here, though a cap has one. That is harmless as long as mergeFilled leaves
  // empty geometries out.
  for (const name of ["position", "normal", "color"]) geometry.setAttribute(name, new Float32BufferAttribute([], 3));
  return geometry;
}

/** The named vertices of a geometry; numbers past its last one name the cuts. */
function gather(source: BufferGeometry, corners: readonly number[], cuts: readonly EdgeCut[]): BufferGeometry {
  // Each attribute is treated alike, so colours or other extra data of the skin survive a cut.
  // With 100 vertices in the source, corner 102 means cuts[2].
  const geometry = new BufferGeometry();
  for (const [name, from] of Object.entries(source.attributes)) {
    const { itemSize, count } = from;
    const values = new Float32Array(corners.length * itemSize);
    let place = 0;
    for (const corner of corners) {
      for (let item = 0; item < itemSize; item++) {
        if (corner < count) values[place++] = from.getComponent(corner, item);
        else {
          const [start, end, share] = cuts[corner - count];
          values[place++] = MathUtils.lerp(from.getComponent(start, item), from.getComponent(end, item), share);
        }
      }
    }
    geometry.setAttribute(name, new BufferAttribute(values, itemSize));
  }
  return geometry;
}

/** What lies on the plane's positive side, without an index, and the lines along which it is open. */
export function clipByPlane(
  source: BufferGeometry,
  plane: Plane,
): { geometry: BufferGeometry; segments: CutSegment[] } {
  const { position } = source.attributes;
  const { count } = position;
  const vertexAt = (vertex: number) => new Vector3().fromBufferAttribute(position, vertex);
  const point = new Vector3();
  // Measured once per vertex, so triangles that share a vertex agree on its side.
  const distances = new Float64Array(count);
  for (let vertex = 0; vertex < count; vertex++) {
    distances[vertex] = plane.distanceToPoint(point.fromBufferAttribute(position, vertex));
  }
  const cuts: EdgeCut[] = [];
  const corners: number[] = [];
  const segments: CutSegment[] = [];

  // Walks round the triangle and collects the corners of what remains. Distances of 1, 1 and -1
  // keep two corners and add two cuts, which makes two triangles; 1, -1 and -1 leave one.
  const clipTriangle = (triangle: readonly number[]): void => {
    const kept: number[] = [];
    const touched: Vector3[] = [];
    const touch = (at: Vector3) => {
      if (touched.every((other) => other.distanceTo(at) > tolerance)) touched.push(at);
    };
    triangle.forEach((from, corner) => {
      const to = triangle[(corner + 1) % 3];
      const [start, end] = [distances[from], distances[to]];
      if (Math.abs(start) <= tolerance) touch(vertexAt(from));
      if (start >= -tolerance) kept.push(from);
      // An end on the plane has been noted as a corner already; cutting beside it would only add a
      // sliver.
      if (Math.min(Math.abs(start), Math.abs(end)) <= tolerance || start * end > 0) return;
      // From 0.3 to -0.1 the plane is met at 0.3 / 0.4 = 0.75 of the way.
      const share = start / (start - end);
      // push returns the new length, so one less is the cut's own index, moved past the real
      // vertices.
      kept.push(count + cuts.push([from, to, share]) - 1);
      touch(vertexAt(from).lerp(vertexAt(to), share));
    });
    // One point is a mere touch, and three mean that the triangle lies in the plane; neither gives
    // a line. Two corners on the plane do give one, even if nothing of the triangle is kept.
    if (touched.length === 2) segments.push([touched[0], touched[1]]);
    // A fan is enough, because a clipped triangle is convex.
    for (let corner = 2; corner < kept.length; corner++) corners.push(kept[0], kept[corner - 1], kept[corner]);
  };

  const { index } = source;
  const total = index?.count ?? count;
  const vertexOf = (corner: number) => index?.getX(corner) ?? corner;
  for (let corner = 0; corner < total; corner += 3) {
    const a = vertexOf(corner);
    const b = vertexOf(corner + 1);
    const c = vertexOf(corner + 2);
    // Triangles wholly beyond go in unchanged, those near or across the plane are clipped, and
    // those wholly behind fall out.
    if (Math.min(distances[a], distances[b], distances[c]) > tolerance) corners.push(a, b, c);
    else if (Math.max(distances[a], distances[b], distances[c]) >= -tolerance) clipTriangle([a, b, c]);
  }

  const geometry = gather(source, corners, cuts);
  if (corners.length > 0) {
    // A normal mixed from two different ones is shorter than 1.
    if (geometry.hasAttribute("normal")) geometry.normalizeNormals();
    geometry.computeBoundingBox();
    geometry.computeBoundingSphere();
  }
  return { geometry, segments };
}

/** Joins the lines into closed outlines; lines that lead nowhere are left out. */
function closedLoops(segments: readonly CutSegment[]): Vector3[][] {
  const points: Vector3[] = [];
  // Sets, because two triangles that meet along an edge in the plane both report that line.
  const neighbours: Set<number>[] = [];
  /** A line's end, which two triangles may have rounded apart. */
  const placeOf = (point: Vector3): number => {
    const known = points.findIndex((other) => other.distanceToSquared(point) <= tolerance ** 2);
    if (known >= 0) return known;
    neighbours.push(new Set());
    return points.push(point) - 1;
  };
  const join = (start: number, end: number) => {
    neighbours[start].add(end);
    neighbours[end].add(start);
  };
  for (const [from, to] of segments) {
    const [start, end] = [placeOf(from), placeOf(to)];
    if (start !== end) join(start, end);
  }
  // Lines shorter than the tolerance are missing, and leave gaps.
  const ends = points.map((_, place) => place).filter((place) => neighbours[place].size === 1);
  for (const end of ends) {
    const isAcross = (other: number) => other !== end && points[other].distanceTo(points[end]) < widestGap;
    // The size is looked at again, since an earlier round may already have joined this end to
    // another.
    const other = neighbours[end].size === 1 ? ends.find(isAcross) : undefined;
    if (other !== undefined) join(end, other);
  }

  /** Uses up the lines that it walks. */
  const walk = (first: number, second: number): number[] | undefined => {
    const loop = [first];
    let [from, to] = [first, second];
    while (true) {
      // Each line goes from both ends at once, so none is walked twice and the walk must end.
      neighbours[from].delete(to);
      neighbours[to].delete(from);
      if (to === first) return loop;
      loop.push(to);
      const [next] = neighbours[to];
      // A dead end: the lines walked so far are gone, and no outline comes of them.
      if (next === undefined) return;
      [from, to] = [to, next];
    }
  };

  const loops: Vector3[][] = [];
  for (const [first, beside] of neighbours.entries()) {
    // Several outlines may meet in one point, so it is left only when all its lines are used up.
    while (beside.size > 0) {
      const [next] = beside;
      const loop = walk(first, next);
      if (loop && loop.length >= 3) loops.push(loop.map((place) => points[place]));
    }
  }
  return loops;
}

/** Flesh with the end of a bone over every outline that the lines close. It faces away from the plane's positive side. */
export function buildWoundCap(segments: readonly CutSegment[], plane: Plane): BufferGeometry {
  const facing = plane.normal.clone().negate();
  // For a nearly level cut the y axis runs along the normal, and their cross product would shrink
  // towards zero.
  const upright = Math.abs(facing.y) < 0.9 ? new Vector3(0, 1, 0) : new Vector3(1, 0, 0);
  const across = upright.cross(facing).normalize();
  // across, along and facing form a right-handed set, so an outline that runs counter-clockwise in
  // (across, along) faces the right way.
  const along = new Vector3().crossVectors(facing, across);
  const positions: number[] = [];
  const normals: number[] = [];
  const colors: number[] = [];
  const uvs: number[] = [];

  const closeLoop = (loop: Vector3[]): void => {
    const flat = (point: Vector3) => new Vector2(point.dot(across), point.dot(along));
    // The lines come in no set direction. A negative area means clockwise, and the triangles would
    // show their backs.
    if (ShapeUtils.area(loop.map(flat)) < 0) loop.reverse();
    const centre = loop.reduce((sum, point) => sum.add(point), new Vector3()).divideScalar(loop.length);
    // The lower limit keeps the division for the uv below away from zero.
    const radius = Math.max(leastLoopRadius, ...loop.map((point) => point.distanceTo(centre)));
    const add = (point: Vector3, color: readonly number[]) => {
      positions.push(...point);
      normals.push(...facing);
      colors.push(...color);
      const offset = flat(point).sub(flat(centre)).divideScalar(radius);
      uvs.push(...offset);
    };
    for (const corner of ShapeUtils.triangulateShape(loop.map(flat), []).flat()) {
      const { x, y, z } = loop[corner];
      // Depends on the place alone, between 0.45 and 0.85, so the two faces of one cut get
      // matching shades.
      const shade = 0.65 + 0.2 * Math.sin(37 * x + 43 * z + 29 * y);
      add(loop[corner], [0.36 * shade, 0.012 * shade, 0.025 * shade]);
    }
    if (radius <= boneConfig.leastWound) return;
    const middle = centre.clone().addScaledVector(facing, boneConfig.ahead);
    const boneRadius = Math.min(boneConfig.most, boneConfig.share * radius);
    // One point more than there are corners, because the last triangle reads rim[12]. The sine
    // makes the rim uneven, at 0.70 to 0.98 of the bone's radius.
    const rim = upTo(boneConfig.corners + 1).map((corner) => {
      const angle = (2 * Math.PI * corner) / boneConfig.corners;
      const distance = boneRadius * (0.84 + 0.14 * Math.sin(2.1 * corner));
      return middle
        .clone()
        .addScaledVector(across, Math.cos(angle) * distance)
        .addScaledVector(along, Math.sin(angle) * distance);
    });
    for (const corner of upTo(boneConfig.corners)) {
      for (const point of [middle, rim[corner], rim[corner + 1]]) add(point, boneColor);
    }
  };
  for (const loop of closedLoops(segments)) closeLoop(loop);

  return new BufferGeometry()
    .setAttribute("position", new Float32BufferAttribute(positions, 3))
    .setAttribute("normal", new Float32BufferAttribute(normals, 3))
    .setAttribute("color", new Float32BufferAttribute(colors, 3))
    .setAttribute("uv", new Float32BufferAttribute(uvs, 2));
}

export function disposePiece({ surface, wound }: Piece): void {
  surface.dispose();
  wound.dispose();
}

function mergeFilled(geometries: readonly BufferGeometry[]): BufferGeometry {
  // mergeGeometries demands the same attributes of all its inputs, and an empty wound lacks the uv
  // of a filled one. If all are empty, a copy of the first still carries attributes that
  // hasVertices can ask for.
  const filled = geometries.filter(hasVertices);
  const whole = filled.length > 0 ? mergeGeometries(filled) : plainCopy(geometries[0]);
  if (!whole) throw new Error("The pieces of a body do not merge");
  // Comes last, because the inputs are read until here. The result is a geometry of its own.
  for (const geometry of geometries) geometry.dispose();
  return whole;
}

function keepSide({ surface, wound }: Piece, plane: Plane): Piece {
  const skin = clipByPlane(surface, plane);
  const flesh = clipByPlane(wound, plane);
  // Where the plane crosses flesh from an earlier cut, the skin's lines alone leave the outline
  // open, and the old flesh supplies the missing one. Lines across an old bone lie 0.5 mm away
  // from it, lead nowhere and are left out.
  const cap = buildWoundCap([...skin.segments, ...flesh.segments], plane);
  return { surface: skin.geometry, wound: mergeFilled([flesh.geometry, cap]) };
}

/** Uses the piece up. */
export function splitPiece(piece: Piece, plane: Plane): [beyond: Piece, before: Piece] {
  // keepSide only reads the piece, so both sides can be taken from it before it is disposed of.
  // The turned plane makes the second cap face the other way.
  const sides: [Piece, Piece] = [keepSide(piece, plane), keepSide(piece, plane.clone().negate())];
  disposePiece(piece);
  return sides;
}

/** Uses the pieces up. */
export function mergePieces(pieces: readonly Piece[]): Piece {
  return {
    surface: mergeFilled(pieces.map(({ surface }) => surface)),
    wound: mergeFilled(pieces.map(({ wound }) => wound)),
  };
}
