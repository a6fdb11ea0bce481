import {
  type BufferGeometry,
  type ColorRepresentation,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  RingGeometry,
  Shape,
  ShapeGeometry,
  Vector2,
} from "three";
import type { Pair } from "../measures";
import { drawOrder, InstancePool } from "../pools/instance-pool";

/** A ring of radius 1 that lies on the ground; with an inner radius of 0, a disc. */
export function flatRing(inner: number, segments: number): BufferGeometry {
  return new RingGeometry(inner, 1, segments).rotateX(-Math.PI / 2);
}

/** A rectangle that lies on the ground, its length along z. */
export function flatQuad(width = 1, length = 1): BufferGeometry {
  return new PlaneGeometry(width, length).rotateX(-Math.PI / 2);
}

/** An outline on the ground, from the x and z of its corners. */
export function flatPolygon(corners: readonly Pair[]): BufferGeometry {
  return new ShapeGeometry(new Shape(corners.map(([x, z]) => new Vector2(x, z)))).rotateX(Math.PI / 2);
}

/** Unlit, see-through, and drawn once from either side. */
export function markMaterial(opacity: number, color = 0xffffff): MeshBasicMaterial {
  return new MeshBasicMaterial({
    color,
    opacity,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    forceSinglePass: true,
  });
}

/** A mark that the player must read: it keeps its colour by night and in fog. */
export function signMaterial(opacity: number, color?: number): MeshBasicMaterial {
  return Object.assign(markMaterial(opacity, color), { toneMapped: false, fog: false });
}

/** A pool of one sign, tinted for each instance. */
export function markPool(
  name: string,
  geometry: BufferGeometry,
  capacity: number,
  opacity: number,
): InstancePool<MeshBasicMaterial> {
  return new InstancePool({
    name,
    geometry,
    material: signMaterial(opacity),
    capacity,
    tinted: true,
  });
}

const ringHeight = 0.035; // m; over the contact shadows

type GroundRing = Mesh<RingGeometry, MeshBasicMaterial>;

/** An unlit ring that lies on the street; with four segments, a square. */
export function groundRing(
  inner: number,
  outer: number,
  segments: number,
  color: ColorRepresentation,
  opacity: number,
): GroundRing {
  const ring = new Mesh(
    new RingGeometry(inner, outer, segments).rotateX(-Math.PI / 2),
    new MeshBasicMaterial({ color, opacity, transparent: true, depthWrite: false }),
  );
  ring.position.y = ringHeight;
  ring.renderOrder = drawOrder.signs;
  return ring;
}
