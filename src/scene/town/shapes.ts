import {
  BufferGeometry,
  Float32BufferAttribute,
  LatheGeometry,
  type Material,
  type Mesh,
  type Object3D,
  TorusGeometry,
  Vector2,
  Vector3,
} from "three";
import { addCylinder, addShape, quarterTurn, type Triple } from "./pieces";

export type Pair = readonly [number, number];

/** Turns for what is built upright: to lie along z (a ring: flat on the ground), or along x. */
export const tipForward: Triple = [quarterTurn, 0, 0];
export const tipSideways: Triple = [0, 0, quarterTurn];

const upright = new Vector3(0, 1, 0);
const quadCorners = [0, 1, 2, 0, 2, 3] as const;
// biome-ignore format: the corners of a square, against the clock
const squareCorners: readonly Pair[] = [[0, 0], [1, 0], [1, 1], [0, 1]];

/** A geometry at its own size. */
export function addGeometry(
  parent: Object3D,
  geometry: BufferGeometry,
  material: Material,
  at: Triple,
  turn?: Triple,
): Mesh {
  return addShape(parent, geometry, material, [1, 1, 1], at, turn);
}

/** A torus that faces +z unless turned. */
export function addRing(parent: Object3D, material: Material, [radius, tube]: Pair, at: Triple, turn?: Triple): Mesh {
  return addGeometry(parent, new TorusGeometry(radius, tube, 6, radius < 0.5 ? 16 : 32), material, at, turn);
}

/** Stretches an upright piece of unit height from one point to another. */
export function span(piece: Mesh, from: Triple, to: Triple): Mesh {
  const reach = new Vector3(...to).sub(new Vector3(...from));
  piece.position.set(...from).addScaledVector(reach, 0.5);
  piece.scale.y = reach.length();
  piece.quaternion.setFromUnitVectors(upright, reach.normalize());
  return piece;
}

export function addLink(parent: Object3D, material: Material, from: Triple, to: Triple, radius: number): Mesh {
  return span(addCylinder(parent, material, radius, 1, from), from, to);
}

/** Flat-shaded triangles, three corners each. */
export function facetedGeometry(corners: readonly Triple[], uvs: readonly Pair[]): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(corners.flat(), 3));
  geometry.setAttribute("uv", new Float32BufferAttribute(uvs.flat(), 2));
  geometry.computeVertexNormals();
  return geometry;
}

/** A triangle that is seen from both sides. */
export function shardGeometry(first: Triple, second: Triple, third: Triple): BufferGeometry {
  const uvs = squareCorners.slice(0, 3);
  return facetedGeometry([first, second, third, third, second, first], [...uvs, ...uvs]);
}

/** A bowl with a hollow and a back, from a profile of radii and heights that runs from the rim to the centre. */
export function dishGeometry(profile: readonly Pair[], segments: number): BufferGeometry {
  const hollow = profile.map(([radius, height]) => new Vector2(radius, height));
  const back = profile.map(([radius, height]) => new Vector2(radius, height - 0.03)).reverse();
  return new LatheGeometry([...hollow, ...back], segments);
}

/** A hollow frame that gives an opening depth. `backZ` is its face away from the wall, chamfered toward the hole. */
export function revealFrame(
  outerWidth: number,
  outerHeight: number,
  innerWidth: number,
  innerHeight: number,
  frontZ = 0.14,
  backZ = 0.37,
  bevel = 0.025,
): BufferGeometry {
  const chamfer = Math.min(bevel, (outerWidth - innerWidth) / 4, (outerHeight - innerHeight) / 4, (backZ - frontZ) / 3);
  const outlines: readonly Triple[] = [
    [outerWidth, outerHeight, frontZ],
    [outerWidth, outerHeight, backZ],
    [innerWidth + 2 * chamfer, innerHeight + 2 * chamfer, backZ],
    [innerWidth, innerHeight, backZ - chamfer],
    [innerWidth, innerHeight, frontZ],
  ];
  const rings = outlines.map(([width, height, z]) =>
    squareCorners.map(([u, v]): Triple => [(u - 0.5) * width, (v - 0.5) * height, z]),
  );
  const quads = rings.flatMap((ring, index) => {
    const next = rings[(index + 1) % rings.length];
    return ring.map((corner, edge) => [corner, ring[(edge + 1) % 4], next[(edge + 1) % 4], next[edge]]);
  });
  return facetedGeometry(
    quads.flatMap((quad) => quadCorners.map((corner) => quad[corner])),
    quads.flatMap(() => quadCorners.map((corner) => squareCorners[corner])),
  );
}
