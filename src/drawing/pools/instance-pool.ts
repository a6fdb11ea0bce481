import {
  type BufferGeometry,
  Color,
  type ColorRepresentation,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  type InstancedMesh,
  type Material,
  Object3D,
} from "three";
import { instancePool, uploadInstanceRange } from "../shapes/meshes";

/** See-through effects write no depth, so the later covers the earlier: no smoke hides a mark of danger. */
export const drawOrder = {
  details: -4, // the street's own cracks and grates, which soot covers
  traces: -3, // scorches and tyre marks, which the lake covers
  shadows: -2.5, // people's; the lake covers them, too, or all would seem to stand on it
  lake: -2, // before the hero's shield, which it would hide
  stains: 1,
  embers: 1.5,
  haze: 2,
  clouds: 3,
  debris: 3.5, // it would lie grey on a fireball
  fire: 4,
  signs: 5,
  light: 6,
  barBacks: 7,
  bars: 8,
  labels: 9,
} as const;

const pose = new Object3D();
const tint = new Color();

/** The one scratch pose, unturned, at a place and size. Turn it if need be and hand it to `add` at once. */
export function poseAt(x: number, y: number, z: number, sizeX = 1, sizeY = sizeX, sizeZ = sizeX): Object3D {
  pose.position.set(x, y, z);
  pose.rotation.set(0, 0, 0, "XYZ");
  pose.scale.set(sizeX, sizeY, sizeZ);
  return pose;
}

interface PoolPlan<Surface extends Material> {
  name?: string;
  /** The pool's own, if it has `buffers`: they are attached to it. */
  geometry: BufferGeometry;
  material: Surface;
  capacity: number;
  /** Every instance has a colour. */
  tinted?: boolean;
  /** One of `drawOrder`; a see-through pool that names none is a sign. */
  order?: number;
  /** Further attributes of every instance, with their numbers of floats. */
  buffers?: Readonly<Record<string, 1 | 2 | 3 | 4>>;
}

/** One draw call that is rebuilt each frame: `begin`, then `add` and `write` for each instance, then `end`. */
export class InstancePool<Surface extends Material = Material> {
  readonly mesh: InstancedMesh<BufferGeometry, Surface>;
  readonly capacity: number;
  private readonly uploads: InstancedBufferAttribute[];

  constructor({ name = "", geometry, material, capacity, tinted, order, buffers = {} }: PoolPlan<Surface>) {
    this.capacity = capacity;
    this.mesh = instancePool(geometry, material, capacity, tinted);
    this.mesh.name = name;
    this.mesh.renderOrder = order ?? (material.transparent ? drawOrder.signs : 0);
    this.mesh.userData.skipAmbientOcclusion = material.transparent;
    this.uploads = [this.mesh.instanceMatrix];
    if (this.mesh.instanceColor) this.uploads.push(this.mesh.instanceColor);
    for (const [buffer, size] of Object.entries(buffers)) {
      const attribute = new InstancedBufferAttribute(new Float32Array(capacity * size), size);
      geometry.setAttribute(buffer, attribute.setUsage(DynamicDrawUsage));
      this.uploads.push(attribute);
    }
  }

  get count(): number {
    return this.mesh.count;
  }

  begin(): void {
    this.mesh.count = 0;
  }

  /** False when the pool is full. The colour is for a tinted pool. */
  add(placed: Object3D, color?: ColorRepresentation): boolean {
    const { mesh } = this;
    if (mesh.count >= this.capacity) return false;
    placed.updateMatrix();
    mesh.setMatrixAt(mesh.count, placed.matrix);
    if (mesh.instanceColor) mesh.setColorAt(mesh.count, tint.set(color ?? 0xffffff));
    mesh.count++;
    return true;
  }

  /** Fills one of the `buffers` for the instance that was added last. */
  write(buffer: string, x: number, y = 0, z = 0, w = 0): void {
    const attribute = this.mesh.geometry.getAttribute(buffer);
    const index = this.mesh.count - 1;
    attribute.setX(index, x);
    if (attribute.itemSize > 1) attribute.setY(index, y);
    if (attribute.itemSize > 2) attribute.setZ(index, z);
    if (attribute.itemSize > 3) attribute.setW(index, w);
  }

  /** Uploads the live part of every buffer. */
  end(): void {
    for (const attribute of this.uploads) uploadInstanceRange(attribute, this.mesh.count);
  }

  clear(): void {
    this.begin();
    this.end();
  }

  dispose(): void {
    this.clear();
    this.mesh.geometry.dispose();
    this.mesh.material.dispose();
    this.mesh.customDepthMaterial?.dispose();
    this.mesh.dispose();
  }
}
