import { type ColorRepresentation, Mesh, MeshBasicMaterial, RingGeometry } from "three";
import { drawOrder } from "../drawing/pools/instance-pool";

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
