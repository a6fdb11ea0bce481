import {
  type BufferGeometry,
  Float32BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  OctahedronGeometry,
  type RingGeometry,
} from "three";
import { clampNumber, type Point } from "../../../core/geometry";
import type { Pair } from "../../../drawing/measures";
import { groundRing, signMaterial } from "../../../drawing/shapes/ground-shapes";

export const arcSegments = 48;
const gemShade = { lowest: 0.62, highest: 1 } as const; // share of the colour, by how far a facet looks up

export type Ring = Mesh<RingGeometry, MeshBasicMaterial>;

/** A ring on the ground that keeps its colour by night; `height` sets it apart from others at the same point. */
export function stationRing([inner, outer]: Pair, color: number, opacity: number, height: number, segments = 64): Ring {
  const ring = groundRing(inner, outer, segments, color, opacity);
  ring.material.dispose();
  ring.material = signMaterial(opacity, color);
  ring.position.y = height;
  return ring;
}

/** Moves a mark over the ground; it keeps its height. */
export function layAt({ position }: Object3D, { x, z }: Point): void {
  position.x = x;
  position.z = z;
}

/** Draws only the first share of a ring, from +x through -z. */
export function fillArc({ geometry }: Ring, share: number): void {
  const filled = Math.floor(geometry.parameters.thetaSegments * clampNumber(share, 0, 1));
  geometry.setDrawRange(0, 6 * filled);
}

function gemGeometry(radius: number): BufferGeometry {
  const gem = new OctahedronGeometry(radius);
  const normals = gem.getAttribute("normal");
  const shades = Array.from({ length: normals.count }, (_, corner) => {
    const share = (normals.getY(corner) + normals.getX(corner) + 2) / 4;
    return gemShade.lowest + (gemShade.highest - gemShade.lowest) * share;
  });
  const colors = shades.flatMap((shade) => [shade, shade, shade]);
  return gem.setAttribute("color", new Float32BufferAttribute(colors, 3));
}

interface BeaconMotion {
  height: number; // m
  bob: number; // m
  spin?: number; // rad/s
}

/** A gem that floats over a work point. */
export class Beacon {
  readonly mesh: Mesh<BufferGeometry, MeshBasicMaterial>;

  constructor(
    radius: number,
    color: number,
    private readonly motion: BeaconMotion,
  ) {
    const material = new MeshBasicMaterial({ color, vertexColors: true, toneMapped: false, fog: false });
    this.mesh = new Mesh(gemGeometry(radius), material);
  }

  update(x: number, z: number, time: number, reduced: boolean): void {
    const { height, bob, spin = 1 } = this.motion;
    this.mesh.position.set(x, reduced ? height : height + bob * Math.sin(2 * time), z);
    this.mesh.rotation.y = reduced ? 0 : spin * time;
  }
}
