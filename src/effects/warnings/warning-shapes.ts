import { type BufferGeometry, RingGeometry } from "three";
import { flatPolygon } from "../../drawing/shapes/ground-shapes";

// biome-ignore format: x and z of each corner
const chevron = [[-0.44, -0.42], [0, 0.22], [0.44, -0.42], [0.44, -0.05], [0, 0.6], [-0.44, -0.05]] as const;

export function chargeArrowGeometry(): BufferGeometry {
  return flatPolygon(chevron);
}

/** A piece of a ground ring of radius 1, centred on +z. */
export function flatArc(inner: number, segments: number, halfAngle: number): BufferGeometry {
  return new RingGeometry(inner, 1, segments, 1, -Math.PI / 2 - halfAngle, 2 * halfAngle).rotateX(-Math.PI / 2);
}
