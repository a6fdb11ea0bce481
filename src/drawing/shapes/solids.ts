// Coloured geometry for pools and single meshes: many shapes, one draw call.
import {
  BoxGeometry,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  Float32BufferAttribute,
  Mesh,
  type Object3D,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import type { Pair, Triple } from "../measures";
import { span } from "./placing";

/** One row of a table of boxes; `at` is its centre. */
export type ColoredBox = readonly [color: number, size: Triple, at: Triple];

const upright = new Vector3(0, 1, 0);
const reach = new Vector3();

/** Gives every vertex one colour. */
export function painted(geometry: BufferGeometry, color: number): BufferGeometry {
  const { r, g, b } = new Color(color);
  const colors = new Float32BufferAttribute(3 * geometry.getAttribute("position").count, 3);
  for (let vertex = 0; vertex < colors.count; vertex++) colors.setXYZ(vertex, r, g, b);
  return geometry.setAttribute("color", colors);
}

/** One geometry with the boxes' colours in its vertices. */
export function mergeBoxes(boxes: readonly ColoredBox[]): BufferGeometry {
  return mergeGeometries(boxes.map(([color, size, at]) => painted(new BoxGeometry(...size).translate(...at), color)));
}

/** An open tube between two points, with a radius at each. */
export function taperedTube(from: Triple, to: Triple, [start, end]: Pair, segments = 10): BufferGeometry {
  const tube = span(new Mesh(new CylinderGeometry(end, start, 1, segments, 1, true)), from, to);
  tube.updateMatrix();
  return tube.geometry.applyMatrix4(tube.matrix);
}

/** Puts something upright midway between two points, along the line that joins them; answers their distance. */
export function layBetween(thing: Object3D, from: Vector3, to: Vector3): number {
  const distance = reach.subVectors(to, from).length();
  thing.position.copy(from).addScaledVector(reach, 0.5);
  if (distance > 0) thing.quaternion.setFromUnitVectors(upright, reach.divideScalar(distance));
  return distance;
}
