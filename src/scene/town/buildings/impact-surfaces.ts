import { Box3, type Object3D } from "three";
import { isMesh } from "../../../drawing/shapes/meshes";

/** The footprint of a static box that stands at the height of a shot. */
export interface ImpactSurface {
  minX: number;
  maxX: number;
  minZ: number;
  maxZ: number;
}

/** `reach`: how far a face may stand proud of the physics wall; `slack`: how far behind it. Metres. */
const impactConfig = { shotHeight: 1.4, reach: 1.2, slack: 0.05, axisAligned: 0.99 } as const;

export function collectImpactSurfaces(group: Object3D): ImpactSurface[] {
  const surfaces: ImpactSurface[] = [];
  const bounds = new Box3();
  group.updateMatrixWorld(true);
  group.traverse((mesh) => {
    if (!isMesh(mesh)) return;
    const { geometry } = mesh;
    if (geometry.type !== "BoxGeometry" && !geometry.userData.buildingEnvelope) return;
    const { min, max } = bounds.setFromArray(geometry.attributes.position.array).applyMatrix4(mesh.matrixWorld);
    if (min.y > impactConfig.shotHeight || max.y < impactConfig.shotHeight) return;
    surfaces.push({ minX: min.x, maxX: max.x, minZ: min.z, maxZ: max.z });
  });
  return surfaces;
}

/** How far out along the normal the outermost face within reach lies; minus infinity without one. */
function outermostFace(surfaces: readonly ImpactSurface[], x: number, z: number, nx: number, nz: number): number {
  const { axisAligned, reach } = impactConfig;
  let outermost = -Infinity;
  for (const { minX, maxX, minZ, maxZ } of surfaces) {
    let offset = -Infinity;
    if (Math.abs(nx) > axisAligned && z >= minZ && z <= maxZ) offset = ((nx > 0 ? maxX : minX) - x) * nx;
    if (Math.abs(nz) > axisAligned && x >= minX && x <= maxX) offset = ((nz > 0 ? maxZ : minZ) - z) * nz;
    if (offset < reach && offset > outermost) outermost = offset;
  }
  return outermost;
}

/** How far in front of the physics wall a bullet mark belongs. */
export function impactSurfaceDepth(
  surfaces: readonly ImpactSurface[],
  x: number,
  z: number,
  nx: number,
  nz: number,
): number {
  return Math.max(0, outermostFace(surfaces, x, z, nx, nz));
}

/** True where the physics wall spans an opening, such as the auto shop's bay: a mark there would hang in the air. */
export function isWallOpen(surfaces: readonly ImpactSurface[], x: number, z: number, nx: number, nz: number): boolean {
  const offset = outermostFace(surfaces, x, z, nx, nz);
  return Number.isFinite(offset) && offset < -impactConfig.slack;
}
