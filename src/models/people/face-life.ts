import type { Object3D } from "three";
import { notBuilt } from "../../core/not-built";

/** Lets a head blink, and move its jaw while it speaks. */
export function updateFaceLife(head: Object3D, dt: number, reducedMotion = false, speaking = false): void {
  notBuilt("updateFaceLife");
}
