import { MeshoptSimplifier } from "meshoptimizer/simplifier";
import { type BufferGeometry, Vector3 } from "three";

const farConfig = { share: 0.35, tolerance: 0.02 } as const; // of the body's own triangles, of its size

const place = new Vector3();

/** False where the browser refuses the simplifier's compiled code. */
const canSimplify: Promise<boolean> = Promise.resolve(MeshoptSimplifier.ready).then(
  () => MeshoptSimplifier.supported,
  (error: unknown) => {
    console.warn("Drawing the crowd with all its triangles", error);
    return false;
  },
);

/** Puts a coarser set of triangles behind a body's own, on the same vertices. The own ones stay the drawn ones. */
export async function addFarTriangles(geometry: BufferGeometry): Promise<void> {
  const { index } = geometry;
  if (!index || !(await canSimplify)) return;
  const { position } = geometry.attributes;
  const places = new Float32Array(3 * position.count);
  for (let vertex = 0; vertex < position.count; vertex++) {
    place.fromBufferAttribute(position, vertex).toArray(places, 3 * vertex);
  }
  const own = Uint32Array.from(index.array);
  const wish = 3 * Math.floor((farConfig.share * own.length) / 3);
  const [far] = MeshoptSimplifier.simplify(own, places, 3, wish, farConfig.tolerance);
  geometry.setIndex([...own, ...far]);
  geometry.userData.ownCorners = own.length;
  showTriangles(geometry, "own");
}

export function showTriangles(geometry: BufferGeometry, set: "own" | "far"): void {
  const { ownCorners } = geometry.userData;
  if (ownCorners === undefined) return;
  if (set === "own") geometry.setDrawRange(0, ownCorners);
  else geometry.setDrawRange(ownCorners, Infinity);
}

/** For whoever works on a copy of the body itself. */
export function dropFarTriangles(geometry: BufferGeometry): void {
  const { index, userData } = geometry;
  if (!index || userData.ownCorners === undefined) return;
  geometry.setIndex([...index.array.slice(0, userData.ownCorners)]);
  geometry.setDrawRange(0, Infinity);
  delete userData.ownCorners;
}
