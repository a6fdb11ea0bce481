import type { SafeAreaBox } from "../services/graphics";
import type { ViewCamera } from "./street-view";

const usableScreen = { side: 0.98, top: 0.77, bottom: -0.82 } as const;
const healthBarRoom = 0.3; // m, above and below a label

export const noBoxes: readonly SafeAreaBox[] = [];

export function boxesOverlap(a: SafeAreaBox, b: SafeAreaBox, margin = 0): boolean {
  return Math.abs(a.x - b.x) < a.w + b.w + margin && Math.abs(a.y - b.y) < a.h + b.h + margin;
}

function rowTimesPoint(matrix: ArrayLike<number>, row: number, x: number, y: number, z: number): number {
  return matrix[row] * x + matrix[row + 4] * y + matrix[row + 8] * z + matrix[row + 12];
}

const measured: SafeAreaBox = { x: 0, y: 0, w: 0, h: 0 };

/** What a label of this size in metres covers of the screen; none behind the camera. It holds until the next call. */
export function labelBox(
  camera: ViewCamera,
  x: number,
  y: number,
  z: number,
  width: number,
  height: number,
): SafeAreaBox | undefined {
  const view = camera.matrixWorldInverse.elements;
  const lens = camera.projectionMatrix.elements;
  const viewX = rowTimesPoint(view, 0, x, y, z);
  const viewY = rowTimesPoint(view, 1, x, y, z);
  const viewZ = rowTimesPoint(view, 2, x, y, z);
  const depth = rowTimesPoint(lens, 3, viewX, viewY, viewZ); // always 1 without perspective
  if (depth <= 0) return;
  measured.x = rowTimesPoint(lens, 0, viewX, viewY, viewZ) / depth;
  measured.y = rowTimesPoint(lens, 1, viewX, viewY, viewZ) / depth;
  measured.w = (width * lens[0]) / (2 * depth);
  measured.h = (height * lens[5]) / (2 * depth);
  return measured;
}

/** Whether a label of this size in metres, at this point of the world, is wholly on screen and clear of the boxes. */
export function labelFits(
  camera: ViewCamera,
  x: number,
  y: number,
  z: number,
  width: number,
  height = 0.4,
  occupied = noBoxes,
): boolean {
  const box = labelBox(camera, x, y, z, width, height);
  if (!box) return false;
  const { side, top, bottom } = usableScreen;
  if (!(Math.abs(box.x) + box.w < side && box.y + box.h < top && box.y - box.h > bottom)) return false;
  box.h *= (height + 2 * healthBarRoom) / height;
  for (const other of occupied) if (boxesOverlap(box, other)) return false;
  return true;
}
