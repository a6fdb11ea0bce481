import { ConeGeometry, Mesh, MeshBasicMaterial } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { drawOrder } from "../effects/kit/instance-pool";
import { tinted } from "./silhouette";

export const pointerHeights = { onFoot: 2.75, riding: 3.7 } as const; // m

/** Painted in this order, so the dark one is left as an outline. */
const cones = [
  { radius: 0.32, height: 0.66, color: 0x0c1512 },
  { radius: 0.23, height: 0.44, color: 0x7affdf },
] as const;

/** The arrowhead over the hero. Nothing covers it, so the eye finds him in any throng. */
export function heroPointer(): Mesh {
  const shapes = cones.map(({ radius, height, color }) =>
    tinted(new ConeGeometry(radius, height, 12).rotateX(Math.PI), color, 1),
  );
  const pointer = new Mesh(
    mergeGeometries(shapes),
    new MeshBasicMaterial({
      vertexColors: true,
      transparent: true,
      depthTest: false,
      depthWrite: false,
      toneMapped: false,
      fog: false,
    }),
  );
  pointer.renderOrder = drawOrder.heroPointer;
  return pointer;
}
