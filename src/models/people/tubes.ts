// The soft shapes of bodies and clothes, from short lists of cross-sections. Lengths are metres.
import { BufferGeometry, CatmullRomCurve3, Float32BufferAttribute, SphereGeometry, TubeGeometry, Vector3 } from "three";
import type { Triple } from "../../drawing/measures";

/** One cut of a tube: its centre and its half-extents. */
export interface LoftSection {
  at: Triple;
  width: number;
  depth: number;
}

/** One cut of an upright shell: its height, and its half-extents along x and z. */
export type ProfileRing = Triple;

const loftSquareness = 0.82;

export function ellipsoid(radii: Triple, columns: number, rows: number): BufferGeometry {
  return new SphereGeometry(1, columns, rows).scale(...radii);
}

/** A seam, a cable or a lock of hair. */
export function strand(points: readonly Triple[], radius: number, segments: number, faces: number): BufferGeometry {
  const path = new CatmullRomCurve3(points.map((point) => new Vector3(...point)));
  return new TubeGeometry(path, segments, radius, faces);
}

/** Closes rings of `segments` + 1 points with a skin and a cap at each end. `flipped` turns the faces round. */
function closedTube(rings: readonly Vector3[][], centres: readonly Vector3[], flipped: boolean): BufferGeometry {
  const segments = rings[0].length - 1;
  const last = rings.length - 1;
  const positions = rings.flat();
  const uvs = rings.flatMap((ring, row) => ring.flatMap((_, corner) => [corner / segments, row / last]));
  const faces: number[] = [];
  const addFace = (a: number, b: number, c: number) => faces.push(...(flipped ? [a, c, b] : [a, b, c]));
  for (let row = 0; row < last; row++) {
    for (let corner = 0; corner < segments; corner++) {
      const here = row * (segments + 1) + corner;
      const above = here + segments + 1;
      addFace(here, here + 1, above);
      addFace(here + 1, above + 1, above);
    }
  }
  for (const row of [0, last]) {
    const centre = positions.push(centres[row]) - 1;
    uvs.push(0.5, row / last);
    for (let corner = 0; corner < segments; corner++) {
      const here = row * (segments + 1) + corner;
      if (row === 0) addFace(centre, here + 1, here);
      else addFace(centre, here, here + 1);
    }
  }
  const geometry = new BufferGeometry()
    .setAttribute(
      "position",
      new Float32BufferAttribute(
        positions.flatMap((point) => point.toArray()),
        3,
      ),
    )
    .setAttribute("uv", new Float32BufferAttribute(uvs, 2))
    .setIndex(faces);
  geometry.computeVertexNormals();
  return geometry;
}

/** Sweeps a squarish ellipse along the sections; -1 mirrors it in x. */
export function loftTube(sections: readonly LoftSection[], mirror = 1, segments = 10): BufferGeometry {
  const centres = sections.map(({ at }) => new Vector3(...at));
  const squared = (value: number) => Math.sign(value) * Math.abs(value) ** loftSquareness;
  const rings = sections.map(({ width, depth }, row) => {
    const before = centres[Math.max(0, row - 1)];
    const tangent = new Vector3().subVectors(centres[Math.min(centres.length - 1, row + 1)], before).normalize();
    const across = Math.abs(tangent.x) > 0.9 ? new Vector3(0, 0, 1) : new Vector3(1, 0, 0);
    across.addScaledVector(tangent, -across.dot(tangent)).normalize();
    const outward = new Vector3().crossVectors(tangent, across).normalize();
    return Array.from({ length: segments + 1 }, (_, corner) => {
      const angle = (2 * Math.PI * corner) / segments;
      return centres[row]
        .clone()
        .addScaledVector(across, squared(Math.cos(angle)) * width)
        .addScaledVector(outward, squared(Math.sin(angle)) * depth);
    });
  });
  for (const point of [...rings.flat(), ...centres]) point.x *= mirror;
  return closedTube(rings, centres, mirror < 0);
}

/** Stacks elliptic rings upwards. The wobble puts five soft lobes around them, but none at the two ends. */
export function profileTube(rings: readonly ProfileRing[], wobble = 0.0025, segments = 40): BufferGeometry {
  const last = rings.length - 1;
  const points = rings.map(([y, rx, rz], row) =>
    Array.from({ length: segments + 1 }, (_, corner) => {
      const angle = (2 * Math.PI * corner) / segments;
      const lobe = Math.sin(5 * angle + 43 * y) * Math.sin((Math.PI * row) / last) * wobble;
      return new Vector3(Math.sin(angle) * (rx + lobe), y, Math.cos(angle) * (rz + lobe));
    }),
  );
  const centres = rings.map(([y]) => new Vector3(0, y, 0));
  return closedTube(points, centres, false);
}
