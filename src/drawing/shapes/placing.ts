// What is added to a scene piece by piece and freed with it. Cached models are made in pieces.ts, pools in solids.ts.
import {
  BoxGeometry,
  BufferGeometry,
  CylinderGeometry,
  Float32BufferAttribute,
  IcosahedronGeometry,
  LatheGeometry,
  type Material,
  Mesh,
  type Object3D,
  TorusGeometry,
  Vector2,
  Vector3,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";
import { mergeVertices } from "three/addons/utils/BufferGeometryUtils.js";
import type { Pair, Triple } from "../measures";

/** One row of a table of pieces. `turn` is in radians about x, y and z. */
export type Piece = readonly [material: Material, size: Triple, at: Triple, turn?: Triple];

const bevelConfig = { leastSide: 0.14, leastVolume: 0.09, radius: 0.025, radiusPerSide: 0.09 } as const;

// Batching copies these, so the town never uploads them and they can outlive it.
const unitBox = new BoxGeometry();
const unitCylinder = new CylinderGeometry(1, 1, 1, 12);
const unitLump = new IcosahedronGeometry(1, 1);

/** Puts a group or mesh into its parent, turned about the vertical. */
export function place<Placed extends Object3D>(parent: Object3D, object: Placed, at: Triple, heading = 0): Placed {
  object.position.set(...at);
  object.rotation.y = heading;
  parent.add(object);
  return object;
}

/** Any shape, scaled by the piece's size. */
export function addShape(parent: Object3D, geometry: BufferGeometry, ...[material, size, at, turn]: Piece): Mesh {
  const mesh = place(parent, new Mesh(geometry, material), at);
  mesh.scale.set(...size);
  if (turn) mesh.rotation.set(...turn);
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  return mesh;
}

/** A plain box: the only piece, besides a building's block, that bullet marks sit on. */
export function addBox(parent: Object3D, ...piece: Piece): Mesh {
  return addShape(parent, unitBox, ...piece);
}

export function addBoxes(parent: Object3D, pieces: readonly Piece[]): void {
  for (const piece of pieces) addBox(parent, ...piece);
}

export function addBevelBox(parent: Object3D, ...[material, size, at, turn]: Piece): Mesh {
  return addShape(parent, bevelBox(...size), material, [1, 1, 1], at, turn);
}

/** A twelve-sided cylinder around its centre, upright unless turned. */
export function addCylinder(
  parent: Object3D,
  material: Material,
  radius: number,
  height: number,
  at: Triple,
  turn?: Triple,
): Mesh {
  return addShape(parent, unitCylinder, material, [radius, height, radius], at, turn);
}

/** A faceted ball; the size gives its three radii. */
export function addLump(parent: Object3D, ...piece: Piece): Mesh {
  return addShape(parent, unitLump, ...piece);
}

/** A box whose edges catch the light; plain where it is too small for that to show. */
export function bevelBox(width: number, height: number, depth: number): BufferGeometry {
  const { leastSide, leastVolume, radius, radiusPerSide } = bevelConfig;
  const smallest = Math.min(width, height, depth);
  if (smallest < leastSide || width * height * depth < leastVolume) return new BoxGeometry(width, height, depth);
  const rounded = new RoundedBoxGeometry(width, height, depth, 1, Math.min(radius, radiusPerSide * smallest));
  const welded = mergeVertices(rounded);
  rounded.dispose();
  return welded;
}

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
