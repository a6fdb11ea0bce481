import { Color, type InstancedMesh, Object3D } from "three";

function assertDrawn(mesh: InstancedMesh, index: number): void {
  if (index >= mesh.count) throw new Error(`Instance ${index} of ${mesh.count} is not drawn.`);
}

/** Where a pool draws one of its instances. */
export function drawnPose(mesh: InstancedMesh, index = 0): Object3D {
  assertDrawn(mesh, index);
  const pose = new Object3D();
  mesh.getMatrixAt(index, pose.matrix);
  pose.matrix.decompose(pose.position, pose.quaternion, pose.scale);
  return pose;
}

export function drawnColor(mesh: InstancedMesh, index = 0): number {
  assertDrawn(mesh, index);
  const color = new Color();
  mesh.getColorAt(index, color);
  return color.getHex();
}

/** The live part of one of a pool's buffers. */
export function drawnBuffer(mesh: InstancedMesh, name: string): number[] {
  const { array, itemSize } = mesh.geometry.getAttribute(name);
  return [...array.slice(0, mesh.count * itemSize)];
}
