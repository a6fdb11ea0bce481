import { MeshoptSimplifier } from "meshoptimizer/simplifier";
import type { BufferGeometry } from "three";

/** Ever coarser sets of triangles: what they keep of a body's own, and up to which height in the picture they serve. */
const farSets = [
  { share: 0.35, below: 250 }, // pixels
  { share: 0.2, below: 140 },
  { share: 0.14, below: 90 },
] as const;
/** What a lost colour or a turned surface counts, beside a lost place. */
const surfaceWeights = { color: 0.2, normal: 0.05 } as const;
/** Faces and hair are seen first, so a head counts as if it were so much larger. */
const headConfig = { from: 1.6, gain: 2 } as const; // m

/** Begin each coarser set, so that it names vertex 0: Windows may count a body's vertices from the lowest one drawn. */
const emptyTriangles = [0, 0, 0, 0, 0, 0]; // two, as a Mac copies a set that begins after an odd number of triangles

/** False where the browser refuses the simplifier's compiled code. */
const canSimplify: Promise<boolean> = Promise.resolve(MeshoptSimplifier.ready).then(
  () => MeshoptSimplifier.supported,
  (error: unknown) => {
    console.warn("Drawing the crowd with all its triangles", error);
    return false;
  },
);

/** The first three numbers of each vertex, one attribute after the other. */
function verticesOf({ attributes }: BufferGeometry, names: readonly string[]): Float32Array {
  const { count } = attributes.position;
  const stride = 3 * names.length;
  const numbers = new Float32Array(stride * count);
  for (const [place, name] of names.entries()) {
    const attribute = attributes[name];
    for (let vertex = 0; vertex < count; vertex++) {
      const at = stride * vertex + 3 * place;
      numbers[at] = attribute.getX(vertex);
      numbers[at + 1] = attribute.getY(vertex);
      numbers[at + 2] = attribute.getZ(vertex);
    }
  }
  return numbers;
}

/** Puts so many coarser sets of triangles behind a body's own, on the same vertices. The own ones stay the drawn ones. */
export async function addFarTriangles(geometry: BufferGeometry, count: number): Promise<void> {
  const { index } = geometry;
  if (!index || !(await canSimplify)) return;
  const names = (["color", "normal"] as const).filter((name) => geometry.hasAttribute(name));
  const places = verticesOf(geometry, ["position"]);
  const { from, gain } = headConfig;
  for (let at = 0; at < places.length; at += 3) {
    if (places[at + 1] < from) continue;
    places[at] *= gain;
    places[at + 1] += (gain - 1) * (places[at + 1] - from);
    places[at + 2] *= gain;
  }
  const surface = verticesOf(geometry, names);
  const weights = names.flatMap((name) => Array<number>(3).fill(surfaceWeights[name]));
  let set: Uint32Array = Uint32Array.from(index.array);
  let corners = [...set];
  const starts = [0, corners.length];
  for (const { share } of farSets.slice(0, count)) {
    const wish = 3 * Math.floor((share * index.count) / 3);
    [set] = MeshoptSimplifier.simplifyWithAttributes(set, places, 3, surface, weights.length, weights, null, wish, 1, [
      "RegularizeLight",
      "PreserveFolds",
    ]);
    corners = [...corners, ...emptyTriangles, ...set];
    starts.push(corners.length);
  }
  geometry.userData.setStarts = starts;
  geometry.setIndex(corners);
  showTriangles(geometry, Infinity);
}

/** Draws a body with as many triangles as show at its height in the picture, in pixels. */
export function showTriangles(geometry: BufferGeometry, height: number): void {
  const starts: readonly number[] | undefined = geometry.userData.setStarts;
  if (!starts) return;
  const set = Math.min(farSets.filter(({ below }) => height < below).length, starts.length - 2);
  geometry.setDrawRange(starts[set], starts[set + 1] - starts[set]);
}

/** For whoever works on a copy of the body itself. */
export function dropFarTriangles(geometry: BufferGeometry): void {
  const { index, userData } = geometry;
  if (!index || !userData.setStarts) return;
  geometry.setIndex([...index.array.slice(0, userData.setStarts[1])]);
  geometry.setDrawRange(0, Infinity);
  delete userData.setStarts;
}
