import {
  type BufferGeometry,
  GreaterDepth,
  InstancedMesh,
  type MeshBasicMaterial,
  type MeshBasicMaterialParameters,
  RingGeometry,
  Shape,
} from "three";
import { flatPolygon, laidFlat } from "./kit/ground-shapes";
import type { InstancePool } from "./kit/instance-pool";

type MarkPool = InstancePool<MeshBasicMaterial>;

// Rims are shares of the shape's width, length or radius.
const outlineConfig = { opacity: 0.9, laneSide: 0.1, laneEnd: 0.016, coneRim: 0.028 } as const;

// biome-ignore format: x and z of each corner
const chevron = [[-0.44, -0.42], [0, 0.22], [0.44, -0.42], [0.44, -0.05], [0, 0.6], [-0.44, -0.05]] as const;

export function chargeArrowGeometry(): BufferGeometry {
  return flatPolygon(chevron);
}

/** A piece of a ground ring of radius 1, centred on +z. */
export function flatArc(inner: number, segments: number, halfAngle: number): BufferGeometry {
  return new RingGeometry(inner, 1, segments, 1, -Math.PI / 2 - halfAngle, 2 * halfAngle).rotateX(-Math.PI / 2);
}

/** The sides and the far end of the unit square. */
export function laneOutline(): BufferGeometry {
  const side = 0.5 - outlineConfig.laneSide;
  const end = 0.5 - outlineConfig.laneEnd;
  // biome-ignore format: round the outside, back along the inside
  return flatPolygon([
    [-0.5, -0.5], [-0.5, 0.5], [0.5, 0.5], [0.5, -0.5],
    [side, -0.5], [side, end], [-side, end], [-side, -0.5],
  ]);
}

/** A sector of radius 1 round +z, with every edge moved in by `inset`. */
function sector(halfAngle: number, inset: number): Shape {
  const radius = 1 - inset;
  const spread = halfAngle - Math.asin(inset / radius);
  const rim = new Shape().absarc(0, 0, radius, Math.PI / 2 - spread, Math.PI / 2 + spread);
  return rim.lineTo(0, inset / Math.sin(halfAngle));
}

export function coneOutline(halfAngle: number): BufferGeometry {
  const cone = sector(halfAngle, 0);
  cone.holes.push(sector(halfAngle, outlineConfig.coneRim));
  return laidFlat(cone);
}

/** Draws a pool's marks once more from the pool's own buffers, so that no throng hides the ground to keep off. */
export class MarkEcho {
  readonly mesh: InstancedMesh;

  private constructor(
    private readonly pool: MarkPool,
    geometry: BufferGeometry,
    look: MeshBasicMaterialParameters,
  ) {
    const { material, instanceMatrix, instanceColor, renderOrder, userData } = pool.mesh;
    const surface = material.clone();
    surface.setValues(look);
    this.mesh = new InstancedMesh(geometry, surface, 0);
    Object.assign(this.mesh, { instanceMatrix, instanceColor, renderOrder, userData, frustumCulled: false });
  }

  /** The same shape, fainter, where something stands before it. */
  static whereHidden(pool: MarkPool, opacity: number): MarkEcho {
    return new MarkEcho(pool, pool.mesh.geometry, { opacity, depthFunc: GreaterDepth });
  }

  /** A sharp edge for a filled shape, over everything. */
  static outline(pool: MarkPool, geometry: BufferGeometry): MarkEcho {
    return new MarkEcho(pool, geometry, { opacity: outlineConfig.opacity, depthTest: false });
  }

  follow(): void {
    this.mesh.count = this.pool.count;
  }
}
