import { type BufferGeometry, type Camera, Group, type Material, type Scene, type WebGLRenderer } from "three";
import { revealAll } from "../../../drawing/loading/warming";
import { longestStep, safeStep } from "../../../drawing/pools/time-step";
import { materialsOf, meshesOf } from "../../../drawing/shapes/meshes";

/** What all set pieces keep: a root that is hidden at first, their own seconds and the record they showed last. */
export abstract class SetPiece {
  readonly root = new Group();
  protected time = 0; // s
  private record: object | undefined;

  constructor(name: string) {
    this.root.name = name;
    this.root.visible = false;
  }

  /** Advances the piece's clock; answers the step that it took. */
  protected advance(dt: number): number {
    const step = safeStep(dt, longestStep);
    this.time += step;
    return step;
  }

  /** Records are changed in place, so another object is another mission or a restored run: forget what was seen. */
  protected isNewRecord(record: object): boolean {
    const isNew = record !== this.record;
    this.record = record;
    return isNew;
  }

  /** Hides the piece; the next record counts as new. */
  clear(): void {
    this.root.visible = false;
    this.record = undefined;
  }

  prepareGpu(renderer: Pick<WebGLRenderer, "compileAsync">, camera: Camera, scene: Scene): Promise<unknown> {
    const restore = revealAll(this.root);
    try {
      return renderer.compileAsync(this.root, camera, scene);
    } finally {
      restore();
    }
  }

  /** Frees what is the piece's own; a `sharedAsset` stays. */
  dispose(): void {
    const owned = new Set<BufferGeometry | Material>();
    for (const mesh of meshesOf(this.root)) {
      if (!mesh.userData.sharedAsset) for (const part of [mesh.geometry, ...materialsOf(mesh)]) owned.add(part);
    }
    for (const part of owned) part.dispose();
  }
}
