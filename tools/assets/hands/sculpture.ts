// The hand's surfaces, melted from lumps and hung on its bones.
import { MeshoptSimplifier } from "meshoptimizer";
import { MathUtils, Vector3 } from "three";
import { type Field, fieldOf, type Lump, lumpsNear, type Paint, slopeAt } from "../crowd/field";
import { type BoneMove, bonesPerVertex, carryVertex, lastTurn, type SkinWeights } from "../crowd/skeleton";
import { countOpenEdges, gridLines, meshField } from "../crowd/surface-nets";
import { bones } from "./skeleton";

/** A surface in the place where it was modelled. */
export interface Shell {
  positions: Float32Array;
  normals: Float32Array;
  paints: Float32Array;
  triangles: Uint32Array;
  skin: SkinWeights;
}

const fineCell = 0.0019; // m
const softness = 0.0045; // m over which one bone's hold fades into the next one's

export function lump(distance: Lump["distance"], blend: number, paint: Paint): Lump {
  return { bone: "handR", bare: 1, isHollow: false, distance, blend, paint };
}

/** The nearest bone, and the one that it is jointed to there. */
export function holdOf(point: Vector3, allowed: readonly number[]): { bones: number[]; weights: number[] } {
  const near = bones.map(({ from, to, radii }) => {
    const way = to.clone().sub(from);
    const along = MathUtils.clamp(point.clone().sub(from).dot(way) / way.lengthSq(), 0, 1);
    return point.distanceTo(from.clone().addScaledVector(way, along)) - MathUtils.lerp(...radii, along);
  });
  const lead = [...allowed].sort((a, b) => near[a] - near[b])[0];
  const joined = allowed.filter((bone) => bones[bone].parent === lead || bones[lead].parent === bone);
  const next = joined.sort((a, b) => near[a] - near[b])[0] ?? lead;
  const share = 0.5 * (1 - MathUtils.smoothstep(near[next] - near[lead], 0, 2 * softness));
  return next === lead ? { bones: [lead], weights: [1] } : { bones: [lead, next], weights: [1 - share, share] };
}

function weightsFor(positions: Float32Array, allowed: readonly number[]): SkinWeights {
  const count = positions.length / 3;
  const skin = { bones: new Uint8Array(count * bonesPerVertex), weights: new Float32Array(count * bonesPerVertex) };
  for (let vertex = 0; vertex < count; vertex++) {
    const hold = holdOf(new Vector3().fromArray(positions, 3 * vertex), allowed);
    skin.bones.set(hold.bones, vertex * bonesPerVertex);
    skin.weights.set(hold.weights, vertex * bonesPerVertex);
  }
  return skin;
}

function extent(lumps: readonly Lump[]): [Vector3, Vector3] {
  const field = fieldOf(lumps);
  const low = new Vector3(1, 1, 1);
  const high = low.clone().negate();
  const step = 0.006;
  const point = new Vector3();
  for (let x = -0.12; x < 0.1; x += step)
    for (let y = -0.15; y < 0.72; y += step)
      for (let z = -0.09; z < 0.09; z += step) {
        if (field(x, y, z) > step) continue;
        low.min(point.set(x, y, z));
        high.max(point);
      }
  return [low.subScalar(2 * step), high.addScalar(2 * step)];
}

function paintAt(lumps: readonly Lump[], { x, y, z }: Vector3): Paint {
  const sum = [0, 0, 0];
  let total = 0;
  for (const { distance, paint } of lumps) {
    const weight = Math.exp(-Math.max(-0.004, distance(x, y, z)) / 0.0008);
    total += weight;
    for (const channel of [0, 1, 2]) sum[channel] += weight * paint[channel];
  }
  return [sum[0] / total, sum[1] / total, sum[2] / total];
}

/** How open a point is to the light: 1 in the open, less between fingers and under hems. */
function lightAt(around: Field, at: Vector3, normal: Vector3): number {
  let light = 1;
  for (const reach of [0.003, 0.008, 0.018]) {
    const { x, y, z } = at.clone().addScaledVector(normal, reach);
    light -= 0.24 * MathUtils.clamp((reach - around(x, y, z)) / reach, 0, 1);
  }
  return light;
}

/** Melts the lumps into a mesh of about so many vertices. */
export async function melt(
  lumps: readonly Lump[],
  vertices: number,
  allowed: readonly number[],
  around: Field,
  cell = fineCell,
): Promise<Shell> {
  await MeshoptSimplifier.ready;
  const [low, high] = extent(lumps);
  const lines = (axis: "x" | "y" | "z") => gridLines(low[axis], high[axis], cell, cell, []);
  const dense = meshField(lumps, lines("x"), lines("y"), lines("z"));
  const [kept] = MeshoptSimplifier.simplify(dense.triangles, dense.positions, 3, (vertices - 2) * 6, 1, [
    "ErrorAbsolute",
    "RegularizeLight",
  ]);
  if (countOpenEdges(kept) > 0) throw new Error("A hand's surface has a hole");
  const places = new Map<number, number>();
  const triangles = kept.map((vertex) => {
    if (!places.has(vertex)) places.set(vertex, places.size);
    return places.get(vertex) ?? 0;
  });
  const positions = new Float32Array(3 * places.size);
  for (const [vertex, place] of places) {
    positions.set(dense.positions.subarray(3 * vertex, 3 * vertex + 3), 3 * place);
  }
  const normals = new Float32Array(positions.length);
  const paints = new Float32Array(positions.length);
  const point = new Vector3();
  const normal = new Vector3();
  for (let at = 0; at < positions.length; at += 3) {
    point.fromArray(positions, at);
    slopeAt(fieldOf(lumpsNear(lumps, point.x, point.y, point.z, 0.01)), point, normal, 0.0009).toArray(normals, at);
    const light = lightAt(around, point, normal);
    paintAt(lumps, point).forEach((value, channel) => {
      paints[at + channel] = value * light;
    });
  }
  return { positions, normals, paints, triangles, skin: weightsFor(positions, allowed) };
}

export function join(shells: readonly Shell[]): Shell {
  const triangles: number[] = [];
  let first = 0;
  for (const shell of shells) {
    for (const corner of shell.triangles) triangles.push(first + corner);
    first += shell.positions.length / 3;
  }
  const all = (pick: (shell: Shell) => ArrayLike<number>) => shells.flatMap((shell) => Array.from(pick(shell)));
  return {
    positions: Float32Array.from(all(({ positions }) => positions)),
    normals: Float32Array.from(all(({ normals }) => normals)),
    paints: Float32Array.from(all(({ paints }) => paints)),
    triangles: Uint32Array.from(triangles),
    skin: {
      bones: Uint8Array.from(all(({ skin }) => skin.bones)),
      weights: Float32Array.from(all(({ skin }) => skin.weights)),
    },
  };
}

/** Positions and normals in a pose. */
export function carried({ positions, normals, skin }: Shell, moves: readonly BoneMove[]) {
  const posed = { positions: new Float32Array(positions.length), normals: new Float32Array(positions.length) };
  const point = new Vector3();
  for (let at = 0; at < positions.length; at += 3) {
    carryVertex(at / 3, skin, moves, point.fromArray(positions, at)).toArray(posed.positions, at);
    point.fromArray(normals, at).applyQuaternion(lastTurn).toArray(posed.normals, at);
  }
  return posed;
}
