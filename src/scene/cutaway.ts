import type { Camera, Object3D } from "three";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";

/** A see-through tube in the buildings between the camera and the hero. */
export class LocalCutaway {
  attach(district: Object3D): void {
    notBuilt("LocalCutaway.attach");
  }

  update(
    camera: Camera,
    hero: Point,
    objective: Point | undefined,
    enabled: boolean,
    dt: number,
    reduced = false,
  ): void {
    notBuilt("LocalCutaway.update");
  }

  clear(): void {
    notBuilt("LocalCutaway.clear");
  }
}
