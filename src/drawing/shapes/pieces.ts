// What vehicles, weapons and aircraft are made of. They point along +z with +y up; lengths are metres.
import {
  type BufferGeometry,
  CatmullRomCurve3,
  CylinderGeometry,
  type Material,
  Mesh,
  type Object3D,
  Shape,
  SphereGeometry,
  TorusGeometry,
  TubeGeometry,
  Vector2,
  Vector3,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";
import { type Pair, quarterTurn, type Triple } from "../measures";
import { mergeMeshesByMaterial, sharedMesh } from "./merging";
import { span } from "./placing";

/** One mesh, or any nesting of them. */
export type Pieces = Mesh | readonly Pieces[];

const pieceConfig = { bevel: 0.025, offCentre: 1e-6 } as const; // m
const zero: Triple = [0, 0, 0];

/** A geometry at its own size. `turn` is in radians about x, y and z. */
export function solid(material: Material, geometry: BufferGeometry, at = zero, turn = zero): Mesh {
  const mesh = sharedMesh(geometry, material);
  mesh.position.set(...at);
  mesh.rotation.set(...turn);
  return mesh;
}

/** A shape of unit size, scaled. */
export function stretched(material: Material, geometry: BufferGeometry, size: Triple, at: Triple, turn?: Triple): Mesh {
  const mesh = solid(material, geometry, at, turn);
  mesh.scale.set(...size);
  return mesh;
}

/** The rounding is at most a third of the smallest side. */
export function roundedBoxGeometry(size: Triple, rounding: number, segments: number): BufferGeometry {
  return new RoundedBoxGeometry(...size, segments, Math.min(rounding, Math.min(...size) / 3));
}

export function box(material: Material, size: Triple, at: Triple, turn?: Triple): Mesh {
  return solid(material, roundedBoxGeometry(size, pieceConfig.bevel, 1), at, turn);
}

/** Lies along z. */
export function cylinder(material: Material, radius: number, length: number, at: Triple): Mesh {
  return solid(material, new CylinderGeometry(radius, radius, length, 20).rotateX(quarterTurn), at);
}

/** A cylinder that lies along x: a hub, a bolt's head or a cap. */
export function pin(material: Material, radius: number, length: number, at: Triple): Mesh {
  return cylinder(material, radius, length, at).rotateY(quarterTurn);
}

export function rod(material: Material, radius: number, from: Triple, to: Triple): Mesh {
  return span(solid(material, new CylinderGeometry(radius, radius, 1, 10)), from, to);
}

/** Goes around z. */
export function ring(material: Material, radius: number, tube: number, at: Triple): Mesh {
  return solid(material, new TorusGeometry(radius, tube, 6, 20), at);
}

/** A ball with three radii, such as a lens or a hubcap. */
export function dome(material: Material, radii: Triple, at: Triple): Mesh {
  return solid(material, new SphereGeometry(1, 16, 8).scale(...radii), at);
}

/** A hose, a handle or a line of trim, bent through the points. */
export function bentTube(
  material: Material,
  radius: number,
  points: readonly Triple[],
  segments = 5 * points.length,
  faces = 6,
): Mesh {
  const path = new CatmullRomCurve3(points.map((point) => new Vector3(...point)));
  return solid(material, new TubeGeometry(path, segments, radius, faces));
}

export function outlineShape(outline: readonly Pair[]): Shape {
  return new Shape(outline.map((point) => new Vector2(...point)));
}

function meshesIn(pieces: Pieces): Mesh[] {
  return pieces instanceof Mesh ? [pieces] : pieces.flatMap(meshesIn);
}

function mirrorImage(mesh: Mesh): Mesh {
  const twin = mesh.clone();
  twin.position.x *= -1;
  twin.rotation.set(mesh.rotation.x, -mesh.rotation.y, -mesh.rotation.z);
  return twin;
}

/** The pieces, and a twin on the other side for each that lies off the centre line. */
export function mirrored(pieces: Pieces): Mesh[] {
  return meshesIn(pieces).flatMap((mesh) =>
    Math.abs(mesh.position.x) > pieceConfig.offCentre ? [mesh, mirrorImage(mesh)] : [mesh],
  );
}

/** Adds copies, so that one table can fill several groups. */
export function addPieces<Parent extends Object3D>(parent: Parent, ...pieces: Pieces[]): Parent {
  for (const mesh of meshesIn(pieces)) parent.add(mesh.clone());
  return parent;
}

/** Adds the pieces, and merges all that the group holds into one mesh for each material. */
export function assemble<Parent extends Object3D>(group: Parent, ...pieces: Pieces[]): Parent {
  mergeMeshesByMaterial(addPieces(group, pieces));
  return group;
}
