// The pieces that only weapons have. The hand is near the origin.
import {
  type BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  type Material,
  type Mesh,
  type Object3D,
  RingGeometry,
  type Shape,
  Vector3,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";
import { type Pair, quarterTurn, sides, type Triple, upTo } from "../../drawing/measures";
import { cylinder, outlineShape, type Pieces, solid, stretched } from "../../drawing/shapes/pieces";
import { gripMaterial, gunMetalMaterial } from "./materials";

/** The fixed pieces are merged by material; the named nodes stay apart, to move or light up. */
export interface WeaponDesign {
  fixed: Pieces;
  named?: readonly Object3D[];
}

const bevel = { bevelSize: 0.009, bevelThickness: 0.009, bevelSegments: 2 } as const;
const forward = new Vector3(0, 0, 1);

const weaponBoxGeometry = new RoundedBoxGeometry(1, 1, 1, 1, 0.08);
const weaponTubeGeometry = new CylinderGeometry(1, 1, 1, 16, 1, true).rotateX(quarterTurn);

/** Its edges are rounded by a share of each side. */
export function block(material: Material, size: Triple, at: Triple): Mesh {
  return stretched(material, weaponBoxGeometry, size, at);
}

/** Points a piece that lies along z in another direction. */
export function aimed(piece: Mesh, direction: Triple): Mesh {
  piece.quaternion.setFromUnitVectors(forward, new Vector3(...direction).normalize());
  return piece;
}

/** Its point is towards +z. */
export function cone(material: Material, radius: number, length: number, at: Triple, faces = 16): Mesh {
  return solid(material, new ConeGeometry(radius, length, faces).rotateX(quarterTurn), at);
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
export function sheet(material: Material, thickness: number, shape: Shape): Mesh {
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
    cylinder(gripMaterial, 0.87 * radius, 0.012, [x, y, z - 0.42 * length]),
    solid(gripMaterial, innerWall, [x, y, z]),
    solid(gunMetalMaterial, new RingGeometry(bore, radius, 16), [x, y, z + length / 2]),
  ];
}
