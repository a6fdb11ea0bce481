import {
  type BufferGeometry,
  CylinderGeometry,
  GreaterDepth,
  InstancedMesh,
  type MeshBasicMaterial,
  RingGeometry,
} from "three";
import { sparesHero } from "../scene/silhouette";
import { flatPolygon, shaded } from "./kit/ground-shapes";
import type { InstancePool } from "./kit/instance-pool";

type MarkPool = InstancePool<MeshBasicMaterial>;

// biome-ignore format: x and z of each corner
const chevron = [[-0.44, -0.42], [0, 0.22], [0.44, -0.42], [0.44, -0.05], [0, 0.6], [-0.44, -0.05]] as const;

export function chargeArrowGeometry(): BufferGeometry {
  return flatPolygon(chevron);
}

/** A piece of a ground ring of radius 1, centred on +z. */
export function flatArc(inner: number, segments: number, halfAngle: number): BufferGeometry {
  return new RingGeometry(inner, 1, segments, 1, -Math.PI / 2 - halfAngle, 2 * halfAngle).rotateX(-Math.PI / 2);
}

/** A curved pane of height 1 that stands on an arc of radius 1 round +z, and thins out upwards. */
export function shieldGeometry(halfAngle: number): BufferGeometry {
  const pane = new CylinderGeometry(1, 1, 1, 12, 6, true, -halfAngle, 2 * halfAngle).translate(0, 0.5, 0);
  return shaded(pane, (_, y) => (1 - y) ** 2);
}

/** Draws a pool's marks once more, fainter, where a body stands before them, so that no throng hides them. */
export class MarkEcho {
  readonly mesh: InstancedMesh;

  constructor(
    private readonly pool: MarkPool,
    opacity: number,
  ) {
    const { geometry, material, instanceMatrix, instanceColor, renderOrder, userData } = pool.mesh;
    const surface = material.clone();
    surface.setValues({ opacity, depthFunc: GreaterDepth, ...sparesHero });
    this.mesh = new InstancedMesh(geometry, surface, 0);
    Object.assign(this.mesh, { instanceMatrix, instanceColor, renderOrder, userData, frustumCulled: false });
  }

  follow(): void {
    this.mesh.count = this.pool.count;
  }
}
