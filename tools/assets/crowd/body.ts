// From clay to a model's mesh: meshed, thinned out, painted, hung on its bones and set in every frame.
import { MeshoptSimplifier } from "meshoptimizer";
import { BufferAttribute, BufferGeometry, MathUtils, Mesh, MeshStandardMaterial, Vector3 } from "three";
import type { Clay } from "./clay";
import { fieldOf, type Lump, lumpsNear, slopeAt } from "./field";
import {
  areJoined,
  type BodyPose,
  boneNames,
  bonesPerVertex,
  carryVertex,
  type Joints,
  lastTurn,
  poseBones,
  type SkinWeights,
  type Triple,
} from "./skeleton";
import { countOpenEdges, gridLines, meshField, type Mesh as Surface } from "./surface-nets";

const bodyConfig = {
  cells: { coarse: 0.014, fine: 0.0062 }, // m
  softness: 0.02, // m over which one bone's hold fades into the next one's
  paintSoftness: 0.005, // m
  smoothing: 4, // passes over the bones' hold
  paintWeight: 0.08, // of a whole step of colour, in metres of error
  thinningStep: 3, // vertices
  places: 2048, // steps to a metre
  normals: 64, // steps to 1
} as const;
export const standFrame = 8;

/** A body in the place where it was modelled. */
export interface Sculpture extends Skinned {
  paint: Float32Array;
  bare: Float32Array;
}

export interface FineRanges {
  x: readonly (readonly [number, number])[];
  y: readonly (readonly [number, number])[];
  z: readonly (readonly [number, number])[];
}

/** Melts, meshes and paints the clay, and leaves it with the wished number of vertices. */
export async function sculpt(clay: Clay, vertices: number, fine: FineRanges, coarseness = 1): Promise<Sculpture> {
  await MeshoptSimplifier.ready;
  const cells = [bodyConfig.cells.coarse * coarseness, bodyConfig.cells.fine * coarseness] as const;
  const { low, high } = extentOf(clay.lumps);
  const dense = meshField(
    clay.lumps,
    gridLines(low.x, high.x, ...cells, fine.x),
    gridLines(low.y, high.y, ...cells, fine.y),
    gridLines(low.z, high.z, ...cells, fine.z),
  );
  const pieceVertices = clay.pieces.reduce((sum, { positions }) => sum + positions.length / 3, 0);
  const surface = joinPieces(thinOut(clay, dense, vertices - pieceVertices), clay);
  return { surface, ...finish(clay, surface, surface.positions.length / 3 - pieceVertices) };
}

/** A box that holds every lump, found by feeling for them. */
function extentOf(lumps: readonly Lump[]): { low: Vector3; high: Vector3 } {
  const field = fieldOf(lumps);
  const low = new Vector3(9, 9, 9);
  const high = new Vector3(-9, -9, -9);
  const step = 0.05;
  const point = new Vector3();
  for (let x = -1.5; x <= 1.5; x += step)
    for (let y = -0.1; y <= 2.7; y += step)
      for (let z = -1; z <= 1; z += step) {
        if (field(x, y, z) > step) continue;
        low.min(point.set(x, y, z));
        high.max(point);
      }
  return { low: low.subScalar(step * 1.5), high: high.addScalar(step * 1.5) };
}

const apart = 2e-6; // m

function thinOut(clay: Clay, { positions, triangles }: Surface, vertices: number): Surface {
  const count = positions.length / 3;
  const judged = new Float32Array(positions.length);
  const paints = new Float32Array(count * 3);
  const point = new Vector3();
  const away = new Vector3();
  for (let vertex = 0; vertex < count; vertex++) {
    point.fromArray(positions, vertex * 3);
    paintAt(clay, point).forEach((value, channel) => {
      if (channel < 3) paints[vertex * 3 + channel] = value;
    });
    const shown = point.clone();
    for (const { at, radius, gain } of clay.cares) {
      away.subVectors(point, away.set(...at));
      shown.addScaledVector(away, (gain - 1) * Math.min(1, radius / Math.max(1e-6, away.length())));
    }
    // The simplifier takes vertices in one place for one, and tears the surfaces that touch there.
    shown.addScalar((vertex % 64) * apart).toArray(judged, vertex * 3);
  }
  // The simplifier now and then tears a thin place open, and a step fewer mends it.
  for (let wish = vertices; wish > vertices / 2; wish -= bodyConfig.thinningStep) {
    const [kept] = MeshoptSimplifier.simplifyWithAttributes(
      triangles,
      judged,
      3,
      paints,
      3,
      new Array<number>(3).fill(bodyConfig.paintWeight),
      null,
      (wish - 2) * 2 * 3,
      1,
      ["ErrorAbsolute", "RegularizeLight"],
    );
    const thinned = compact(positions, withoutFlaps(kept));
    if (thinned.positions.length / 3 <= vertices && countOpenEdges(thinned.triangles) === 0) return thinned;
  }
  throw new Error("A body can't be thinned out without a hole");
}

/** Two triangles on the same corners enclose nothing. */
function withoutFlaps(triangles: Uint32Array): Uint32Array {
  const keyOf = (corner: number) => [...triangles.subarray(corner, corner + 3)].sort((a, b) => a - b).join(" ");
  const counts = new Map<string, number>();
  for (let corner = 0; corner < triangles.length; corner += 3) {
    counts.set(keyOf(corner), (counts.get(keyOf(corner)) ?? 0) + 1);
  }
  return triangles.filter((_, corner) => counts.get(keyOf(corner - (corner % 3))) !== 2);
}

function compact(positions: Float32Array, triangles: Uint32Array): Surface {
  const places = new Map<number, number>();
  const kept: number[] = [];
  const corners = triangles.map((vertex) => {
    let place = places.get(vertex);
    if (place === undefined) {
      place = places.size;
      places.set(vertex, place);
      kept.push(...positions.subarray(vertex * 3, vertex * 3 + 3));
    }
    return place;
  });
  return { positions: Float32Array.from(kept), triangles: corners };
}

function joinPieces(body: Surface, { pieces }: Clay): Surface {
  const positions = [...body.positions];
  const triangles = [...body.triangles];
  for (const piece of pieces) {
    const first = positions.length / 3;
    positions.push(...piece.positions);
    triangles.push(...[...piece.triangles].map((corner) => corner + first));
  }
  return { positions: Float32Array.from(positions), triangles: Uint32Array.from(triangles) };
}

/** Red, green, blue and bareness of the flesh at a point, without its shade. */
function paintAt(clay: Clay, { x, y, z }: Vector3): [number, number, number, number] {
  let total = 0;
  const sum: [number, number, number, number] = [0, 0, 0, 0];
  for (const lump of clay.lumps) {
    if (lump.isHollow) continue;
    const distance = lump.distance(x, y, z);
    if (distance > 0.06) continue;
    const weight = Math.exp(-Math.max(-0.03, distance) / bodyConfig.paintSoftness);
    total += weight;
    for (let channel = 0; channel < 3; channel++) sum[channel] += lump.paint[channel] * weight;
    sum[3] += lump.bare * weight;
  }
  for (let channel = 0; channel < 4; channel++) sum[channel] /= total || 1;
  for (const { at, radii, paint, strength, bare } of clay.stains) {
    const reach = Math.hypot((x - at[0]) / radii[0], (y - at[1]) / radii[1], (z - at[2]) / radii[2]);
    const share = strength * (1 - MathUtils.smoothstep(reach, 0.55, 1));
    for (let channel = 0; channel < 3; channel++) sum[channel] += (paint[channel] - sum[channel]) * share;
    if (bare !== undefined) sum[3] += (bare - sum[3]) * share;
  }
  return sum;
}

const shadeSteps = [
  { reach: 0.012, weight: 0.35 },
  { reach: 0.035, weight: 0.4 },
  { reach: 0.09, weight: 0.4 },
] as const; // m

function finish(clay: Clay, { positions, triangles }: Surface, bodyVertices: number): Omit<Sculpture, "surface"> {
  const count = positions.length / 3;
  const normals = facing(positions, triangles);
  const spans = meanEdges(positions, triangles);
  const paint = new Float32Array(count * 3);
  const bare = new Float32Array(count);
  const hold = new Float32Array(count * boneNames.length);
  const point = new Vector3();
  const normal = new Vector3();
  for (let vertex = 0; vertex < bodyVertices; vertex++) {
    point.fromArray(positions, vertex * 3);
    const field = fieldOf(lumpsNear(clay.lumps, point.x, point.y, point.z, 0.05));
    slopeAt(field, point, normal, MathUtils.clamp(spans[vertex] * 0.3, 0.0015, 0.02)).toArray(normals, vertex * 3);
    let shade = 1;
    for (const { reach, weight } of shadeSteps) {
      const { x, y, z } = point.clone().addScaledVector(normal, reach);
      shade -= weight * MathUtils.clamp((reach - field(x, y, z)) / reach, 0, 1);
    }
    const [red, green, blue, skin] = paintAt(clay, point);
    const light = MathUtils.clamp(shade, 0.25, 1);
    paint.set([red * light, green * light, blue * light], vertex * 3);
    bare[vertex] = skin;
    holdOf(clay.lumps, point).forEach((value, bone) => {
      hold[vertex * boneNames.length + bone] = value;
    });
  }
  let vertex = bodyVertices;
  for (const piece of clay.pieces) {
    for (let corner = 0; corner < piece.positions.length / 3; corner++, vertex++) {
      paint.set(piece.paints.subarray(corner * 3, corner * 3 + 3), vertex * 3);
      bare[vertex] = 1;
      hold[vertex * boneNames.length + boneNames.indexOf(piece.bone)] = 1;
    }
  }
  return { normals, paint, bare, skin: strongest(smoothed(hold, triangles, count)) };
}

/** The mean length of the edges at each vertex: how much of the surface it speaks for. */
function meanEdges(positions: Float32Array, triangles: Uint32Array): Float32Array {
  const sums = new Float32Array(positions.length / 3);
  const counts = new Float32Array(positions.length / 3);
  triangles.forEach((from, corner) => {
    const to = triangles[corner % 3 === 2 ? corner - 2 : corner + 1];
    const [x, y, z] = [0, 1, 2].map((axis) => positions[from * 3 + axis] - positions[to * 3 + axis]);
    sums[from] += Math.hypot(x, y, z);
    counts[from]++;
  });
  return sums.map((sum, vertex) => sum / counts[vertex]);
}

/** How firmly each bone holds a point: the nearest one, and those joined to it. */
export function holdOf(lumps: readonly Lump[], { x, y, z }: Vector3): number[] {
  const nearest = new Array<number>(boneNames.length).fill(9);
  for (const { isHollow, bone, distance } of lumps) {
    if (isHollow) continue;
    const index = boneNames.indexOf(bone);
    nearest[index] = Math.min(nearest[index], Math.max(-0.05, distance(x, y, z)));
  }
  const least = Math.min(...nearest);
  const lead = boneNames[nearest.indexOf(least)];
  const hold = nearest.map((distance, bone) =>
    areJoined(lead, boneNames[bone]) ? Math.exp((least - distance) / bodyConfig.softness) : 0,
  );
  const total = hold.reduce((sum, value) => sum + value, 0);
  return hold.map((value) => value / total);
}

function smoothed(hold: Float32Array, triangles: Uint32Array, count: number): Float32Array {
  const bones = boneNames.length;
  let now = hold;
  for (let pass = 0; pass < bodyConfig.smoothing; pass++) {
    const next = Float32Array.from(now);
    const shares = new Float32Array(count).fill(1);
    for (let corner = 0; corner < triangles.length; corner++) {
      const vertex = triangles[corner];
      const neighbour = triangles[corner % 3 === 2 ? corner - 2 : corner + 1];
      shares[vertex] += 0.5;
      for (let bone = 0; bone < bones; bone++) next[vertex * bones + bone] += now[neighbour * bones + bone] * 0.5;
    }
    now = next.map((value, index) => value / shares[Math.floor(index / bones)]);
  }
  return now;
}

function strongest(hold: Float32Array): SkinWeights {
  const count = hold.length / boneNames.length;
  const bones = new Uint8Array(count * bonesPerVertex);
  const weights = new Float32Array(count * bonesPerVertex);
  for (let vertex = 0; vertex < count; vertex++) {
    const row = boneNames.map((_, bone) => ({ bone, value: hold[vertex * boneNames.length + bone] }));
    const best = row.sort((a, b) => b.value - a.value).slice(0, bonesPerVertex);
    const total = best.reduce((sum, { value }) => sum + value, 0);
    best.forEach(({ bone, value }, slot) => {
      bones[vertex * bonesPerVertex + slot] = bone;
      weights[vertex * bonesPerVertex + slot] = value / total;
    });
  }
  return { bones, weights };
}

export function facing(positions: Float32Array, triangles: Uint32Array): Float32Array {
  const geometry = new BufferGeometry()
    .setAttribute("position", new BufferAttribute(positions, 3))
    .setIndex(new BufferAttribute(triangles, 1));
  geometry.computeVertexNormals();
  return Float32Array.from(geometry.attributes.normal.array);
}

export interface Frame {
  positions: Float32Array;
  normals: Float32Array;
}

/** A mesh with the hold that bones have on it: a body or its gear. */
export interface Skinned {
  surface: Surface;
  normals: Float32Array;
  skin: SkinWeights;
}

/** Carried by the bones in each pose. */
export function inPoses({ surface, normals, skin }: Skinned, joints: Joints, poses: readonly BodyPose[]): Frame[] {
  const point = new Vector3();
  return poses.map((pose) => {
    const posed = poseBones(joints, pose);
    const moves = boneNames.map((bone) => posed[bone]);
    const frame = { positions: Float32Array.from(surface.positions), normals: Float32Array.from(normals) };
    for (let at = 0; at < frame.positions.length; at += 3) {
      carryVertex(at / 3, skin, moves, point.fromArray(surface.positions, at)).toArray(frame.positions, at);
      point.fromArray(normals, at).applyQuaternion(lastTurn).toArray(frame.normals, at);
    }
    return frame;
  });
}

/** How high each frame's lowest point is. */
export function footHeights(frames: readonly Frame[]): number[] {
  return frames.map(({ positions }) =>
    positions.reduce((low, value, at) => (at % 3 === 1 ? Math.min(low, value) : low), 9),
  );
}

export function lower(frames: readonly Frame[], heights: readonly number[]): void {
  frames.forEach(({ positions }, frame) => {
    for (let y = 1; y < positions.length; y += 3) positions[y] -= heights[frame];
  });
}

/** What the game reads of a model besides its shape. */
export interface ModelMarks {
  name: string;
  colour: Triple;
  extras: Record<string, number>;
}

/** One mesh whose base shape is the stand, with every pose as a frame. */
export function framedMesh(
  frames: readonly Frame[],
  triangles: Uint32Array,
  paint: Float32Array,
  marks: ModelMarks,
  bare?: Float32Array,
): Mesh {
  const { places, normals: normalSteps } = bodyConfig;
  const rounded = (values: Float32Array, steps: number) => values.map((value) => Math.round(value * steps) / steps);
  const base = { positions: rounded(frames[standFrame].positions, places), normals: frames[standFrame].normals };
  const attribute = (values: Float32Array | Uint32Array, size = 3) => new BufferAttribute(values, size);
  const offsets = (values: Float32Array, from: Float32Array, steps: number) =>
    attribute(
      rounded(
        values.map((value, index) => value - from[index]),
        steps,
      ),
    );
  const uv = new Float32Array((base.positions.length / 3) * 2);
  for (let vertex = 0; vertex < uv.length / 2; vertex++) {
    uv[vertex * 2] = base.positions[vertex * 3] / 2 + 0.5;
    uv[vertex * 2 + 1] = base.positions[vertex * 3 + 1] / 2;
  }
  const geometry = new BufferGeometry()
    .setIndex(attribute(triangles, 1))
    .setAttribute("position", attribute(base.positions))
    .setAttribute("normal", attribute(base.normals))
    .setAttribute("uv", attribute(uv, 2))
    .setAttribute("color", attribute(rounded(paint, 256)));
  if (bare) geometry.setAttribute("sculptmask", attribute(rounded(bare, 64), 1));
  geometry.morphAttributes.position = frames.map(({ positions }) => offsets(positions, base.positions, places));
  geometry.morphAttributes.normal = frames.map(({ normals }) => offsets(normals, base.normals, normalSteps));
  geometry.morphTargetsRelative = true;
  const material = new MeshStandardMaterial({ name: marks.name, roughness: 0.9, metalness: 0, vertexColors: true });
  material.color.setRGB(...marks.colour);
  const mesh = new Mesh(geometry, material);
  mesh.name = marks.name;
  mesh.userData = marks.extras;
  return mesh;
}
