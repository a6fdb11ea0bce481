import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  IcosahedronGeometry,
  type Material,
  Mesh,
  type Object3D,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";
import { mergeVertices } from "three/addons/utils/BufferGeometryUtils.js";
import type { Obstacle } from "../../core/street/district-layout";

export type Triple = readonly [x: number, y: number, z: number];

/** One row of a table of pieces. `turn` is in radians about x, y and z. */
export type Piece = readonly [material: Material, size: Triple, at: Triple, turn?: Triple];

export const sides = [-1, 1] as const;
export const quarterTurn = Math.PI / 2;

const bevelConfig = { leastSide: 0.14, leastVolume: 0.09, radius: 0.025, radiusPerSide: 0.09 } as const;

// Batching copies these, so the town never uploads them and they can outlive it.
const unitBox = new BoxGeometry();
const unitCylinder = new CylinderGeometry(1, 1, 1, 12);
const unitLump = new IcosahedronGeometry(1, 1);

/** 0, 1, … count - 1. */
export function upTo(count: number): number[] {
  return Array.from({ length: count }, (_, index) => index);
}

/** from, from + step, … while below the limit. */
export function stepsBelow(from: number, limit: number, step: number): number[] {
  const steps: number[] = [];
  for (let value = from; value < limit; value += step) steps.push(value);
  return steps;
}

/** True inside any of the footprints, each grown by the margin. */
export function isWithinAny(boxes: readonly Obstacle[], x: number, z: number, margin = 0): boolean {
  return boxes.some((box) => Math.abs(x - box.x) < box.w / 2 + margin && Math.abs(z - box.z) < box.d / 2 + margin);
}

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
