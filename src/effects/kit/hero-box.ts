import { type Camera, Vector3 } from "three";
import { boxesOverlap, labelBox } from "../../core/label-fit";
import type { Point } from "../../core/run-state";
import type { SafeAreaBox } from "../../core/services/graphics";

const heroSize = { y: 0.8, width: 1.8, height: 2.6 } as const; // m, from his helmet to the near side of his ring
const gap = 0.01; // screen units

const right = new Vector3();

/** The piece of the screen that belongs to the hero and his ring, and that no label may cover. */
export class HeroBox {
  private readonly box: SafeAreaBox = { x: 0, y: 0, w: 0, h: 0 };

  /** The ring is wider round a ride. */
  measure(camera: Camera, { x, z }: Point, ringScale: number): void {
    const { y, width, height } = heroSize;
    Object.assign(this.box, labelBox(camera, x, y, z, width * ringScale, height + (width * (ringScale - 1)) / 2));
  }

  /** How many metres to the right a label of this size has to go to leave him free, by the shorter way. */
  sidestep({ x, y, z }: Vector3, width: number, height: number, camera: Camera): number {
    const { box } = this;
    const label = labelBox(camera, x, y, z, width, height);
    if (!label || !boxesOverlap(label, box)) return 0;
    const clearAt = box.x + (label.x < box.x ? -1 : 1) * (box.w + label.w + gap);
    return ((clearAt - label.x) * width) / (2 * label.w);
  }

  moveClear(point: Vector3, width: number, height: number, camera: Camera): void {
    point.addScaledVector(
      right.setFromMatrixColumn(camera.matrixWorld, 0),
      this.sidestep(point, width, height, camera),
    );
  }
}
