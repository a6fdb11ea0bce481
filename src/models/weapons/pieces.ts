// What weapons are made of. A weapon points along +z, with +y up and the hand near the origin; lengths are metres.
import {
  type BufferGeometry,
  CatmullRomCurve3,
  ConeGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  type Material,
  Mesh,
  type Object3D,
  RingGeometry,
  Shape,
  TorusGeometry,
  TubeGeometry,
  Vector2,
  Vector3,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";
import { quarterTurn, sides, type Triple, upTo } from "../../scene/town/pieces";
import type { Pair } from "../../scene/town/shapes";
import { sharedMesh } from "../merging";
import { gripMaterial, gunMetalMaterial } from "./materials";

/** One mesh, or any nesting of them. */
export type Pieces = Mesh | readonly Pieces[];

/** The fixed pieces are merged by material; the named nodes stay apart, to move or light up. */
export interface WeaponDesign {
  fixed: Pieces;
  named?: readonly Object3D[];
}

const bevel = { bevelSize: 0.009, bevelThickness: 0.009, bevelSegments: 2 } as const;
const forward = new Vector3(0, 0, 1);

const weaponBoxGeometry = new RoundedBoxGeometry(1, 1, 1, 1, 0.08);
const weaponCylinderGeometry = new CylinderGeometry(1, 1, 1, 20).rotateX(quarterTurn);
const weaponTubeGeometry = new CylinderGeometry(1, 1, 1, 16, 1, true).rotateX(quarterTurn);

export function meshesIn(pieces: Pieces): Mesh[] {
  return pieces instanceof Mesh ? [pieces] : pieces.flatMap(meshesIn);
}

/** A geometry of its own, which the merge frees. */
export function solid(material: Material, geometry: BufferGeometry, at: Triple = [0, 0, 0]): Mesh {
  const mesh = new Mesh(geometry, material);
  mesh.position.set(...at);
  return mesh;
}

function stretched(material: Material, geometry: BufferGeometry, size: Triple, at: Triple): Mesh {
  const mesh = sharedMesh(geometry, material);
  mesh.scale.set(...size);
  mesh.position.set(...at);
  return mesh;
}

export function box(material: Material, size: Triple, at: Triple): Mesh {
  return stretched(material, weaponBoxGeometry, size, at);
}

/** Lies along z. */
export function rod(material: Material, radius: number, length: number, at: Triple): Mesh {
  return stretched(material, weaponCylinderGeometry, [radius, radius, length], at);
}

/** A rod that lies along x: a pin, a bolt's head or a cap. */
export function pin(material: Material, radius: number, length: number, at: Triple): Mesh {
  return rod(material, radius, length, at).rotateY(quarterTurn);
}

/** Points a piece that lies along z in another direction. */
export function aimed(piece: Mesh, direction: Triple): Mesh {
  piece.quaternion.setFromUnitVectors(forward, new Vector3(...direction).normalize());
  return piece;
}

/** Goes around z. */
export function ring(material: Material, radius: number, thickness: number, at: Triple): Mesh {
  return solid(material, new TorusGeometry(radius, thickness, 6, 20), at);
}

/** Its point is towards +z. */
export function cone(material: Material, radius: number, length: number, at: Triple, faces = 16): Mesh {
  return solid(material, new ConeGeometry(radius, length, faces).rotateX(quarterTurn), at);
}

/** A hose, a guard or a handle, bent through the points. */
export function bentTube(material: Material, radius: number, points: readonly Triple[]): Mesh {
  const path = new CatmullRomCurve3(points.map((point) => new Vector3(...point)));
  return solid(material, new TubeGeometry(path, 5 * points.length, radius, 6));
}

export function outlineShape(outline: readonly Pair[]): Shape {
  return new Shape(outline.map((point) => new Vector2(...point)));
}

function extrudeCentred(shape: Shape, depth: number): BufferGeometry {
  return new ExtrudeGeometry(shape, { ...bevel, depth }).translate(0, 0, -depth / 2);
}

function extrudeWeaponProfile(outline: readonly Pair[], depth: number): BufferGeometry {
  return extrudeCentred(outlineShape(outline), depth).rotateY(-quarterTurn);
}

/** A side view of (z, y) points, given a width. */
export function profile(material: Material, width: number, outline: readonly Pair[]): Mesh {
  return solid(material, extrudeWeaponProfile(outline, width));
}

/** A view from above in (x, z), given a thickness: blades lie flat, so that the street camera sees their shape. */
export function plate(material: Material, thickness: number, shape: Shape): Mesh {
  return solid(material, extrudeCentred(shape, thickness).rotateX(quarterTurn));
}

export function bothSides(make: (side: number) => Pieces): Pieces {
  return sides.map(make);
}

export function row(count: number, from: number, step: number, make: (value: number) => Pieces): Pieces {
  return upTo(count).map((index) => make(from + index * step));
}

/** Evenly around z; `make` is given the outward direction. */
export function around(count: number, make: (x: number, y: number) => Pieces): Pieces {
  return row(count, 0, (2 * Math.PI) / count, (angle) => make(Math.cos(angle), Math.sin(angle)));
}

/** A hollow muzzle with a dark inside. */
export function addMuzzleBore(x: number, y: number, z: number, radius: number, length: number): Pieces {
  const bore = 0.8 * radius;
  // Mirroring turns the winding round but leaves the normals pointing outward.
  const innerWall = weaponTubeGeometry.clone().scale(bore, bore, -0.96 * length);
  innerWall.computeVertexNormals();
  return [
    stretched(gunMetalMaterial, weaponTubeGeometry, [radius, radius, length], [x, y, z]),
    rod(gripMaterial, 0.87 * radius, 0.012, [x, y, z - 0.42 * length]),
    solid(gripMaterial, innerWall, [x, y, z]),
    solid(gunMetalMaterial, new RingGeometry(bore, radius, 16), [x, y, z + length / 2]),
  ];
}
