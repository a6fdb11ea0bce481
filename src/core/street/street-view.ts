import { clampNumber, type Point } from "../geometry";
import { crossesBox } from "./access-grid";
import type { Obstacle, Roof } from "./district-layout";

const screenEdge = 0.98; // of the way from the picture's centre to its border
const bodyEdge = 1.1; // beyond it no part of a body reaches into the picture, nor will with the next frame
const alleyConfig = { wallHeight: 3, gap: 4.2, overhang: 1.5 } as const; // m

/** Sixteen numbers, column by column. */
interface Matrix {
  readonly elements: ArrayLike<number>;
}

/** All that the rules know of the camera. */
export interface ViewCamera {
  readonly position: { readonly x: number; readonly y: number; readonly z: number };
  readonly matrixWorldInverse: Matrix;
  readonly projectionMatrix: Matrix;
}

interface BodySize {
  height: number;
  radius: number;
}

export interface CameraObstacle extends Obstacle {
  readonly height: number;
}

const projected = { x: 0, y: 0, z: 0 };

function rowTimesProjected({ elements }: Matrix, row: number): number {
  return (
    elements[row] * projected.x + elements[row + 4] * projected.y + elements[row + 8] * projected.z + elements[row + 12]
  );
}

function transformProjected(matrix: Matrix): void {
  const x = rowTimesProjected(matrix, 0);
  const y = rowTimesProjected(matrix, 1);
  const z = rowTimesProjected(matrix, 2);
  const w = rowTimesProjected(matrix, 3);
  projected.x = x / w;
  projected.y = y / w;
  projected.z = z / w;
}

/** Where a point lies in a picture that spans -1 to 1 with y up; the answer holds until the next call. */
export function projectToView(camera: ViewCamera, x: number, z: number, height: number): Readonly<typeof projected> {
  projected.x = x;
  projected.y = height;
  projected.z = z;
  transformProjected(camera.matrixWorldInverse);
  transformProjected(camera.projectionMatrix);
  return projected;
}

export function isOnScreen(camera: ViewCamera, x: number, z: number, height = 1): boolean {
  const seen = projectToView(camera, x, z, height);
  return Math.abs(seen.x) < screenEdge && Math.abs(seen.y) < screenEdge && Math.abs(seen.z) <= 1;
}

function isNearPicture(camera: ViewCamera, { x, z }: Point, height: number): boolean {
  const seen = projectToView(camera, x, z, height);
  return Math.abs(seen.x) < bodyEdge && Math.abs(seen.y) < bodyEdge && Math.abs(seen.z) <= 1;
}

/** Whether the player could see any part of a body that stands there. Only houses are tall enough to hide one. */
export function isBodySeen(camera: ViewCamera, roofs: readonly Roof[], at: Point, size: BodySize): boolean {
  const { height, radius } = size;
  if (!isNearPicture(camera, at, 0) && !isNearPicture(camera, at, height)) return false;
  const { position } = camera;
  return !roofs.some(({ x, z, w, d, y }) => {
    // The sight line from the head passes the house where it is still below the roof.
    const share = clampNumber((y - height) / (position.y - height), 0, 1);
    const over = { x: at.x + (position.x - at.x) * share, z: at.z + (position.z - at.z) * share };
    return crossesBox({ x, z, w, d }, at, over, -radius);
  });
}

/** Whether a box stands as a wall across one axis, given the offsets from its centre and its extents. */
function isWallBeside(across: number, thickness: number, along: number, length: number): boolean {
  const gap = Math.abs(across) - thickness / 2;
  return gap >= 0 && gap < alleyConfig.gap && Math.abs(along) < length / 2 + alleyConfig.overhang;
}

/** Tall walls stand close on two opposite sides of the point. */
export function isInAlley(point: Point, obstacles: readonly CameraObstacle[]): boolean {
  let west = false;
  let east = false;
  let north = false;
  let south = false;
  for (const box of obstacles) {
    if (box.height < alleyConfig.wallHeight) continue;
    const dx = point.x - box.x;
    const dz = point.z - box.z;
    if (isWallBeside(dx, box.w, dz, box.d)) {
      west ||= dx > 0;
      east ||= dx < 0;
    }
    if (isWallBeside(dz, box.d, dx, box.w)) {
      north ||= dz > 0;
      south ||= dz < 0;
    }
  }
  return (west && east) || (north && south);
}
