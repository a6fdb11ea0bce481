/*
 * Turns window size and settings into a camera distance, converts between ground points and window
 * pixels, and tests whether points are in view or hidden by blocks. The view height feeds the
 * distance, and the obstacles built here feed the lookout's sight test. The projecting functions
 * read the camera's matrices as they stand, so these must be up to date before a call. Vectors at
 * module level are reused between calls, and results leave as new objects or plain values.
 */
import { Box3, type Camera, MathUtils, Plane, Ray, Raycaster, Vector2, Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import type { Point } from "../../core/geometry";
import type { GameSettings } from "../../core/saves/settings";
import type { ScreenPoint, SpacePoint } from "../../core/services/graphics";
import type { Obstacle, Roof } from "../../core/street/district-layout";
import type { CameraObstacle } from "../../core/street/street-view";
import { enemyKindTable } from "../../core/tables";

/** The direction from the point looked at to the camera. */
export const cameraOffset = new Vector3(14, 22, 26);
export const cameraLens = { fov: 38, near: 0.1, far: 180, focusHeight: 0.65 } as const;

export const viewConfig = {
  height: 14, // m
  least: 11.8, // m, across a narrow window and up a short one
  shortWindow: 500, // px
  factor: { close: 1, standard: 1.25, wide: 1.65 },
  phoneDivisor: { portrait: 1.35, landscape: 1.22 },
} as const;
const sightConfig = { unroofedHeight: 1.8, parapet: 0.95, companionHeight: 2, bossHeight: 2.4, graze: 0.2 } as const; // m

interface WindowSize {
  readonly width: number;
  readonly height: number;
}

const ground = new Plane(new Vector3(0, 1, 0));
const raycaster = new Raycaster();
const pointer = new Vector2();
/**
 * Scratch shared by the functions below: its value lasts until the next call that writes it, so it
 * must not be handed out.
 */
const spot = new Vector3();
const sightLine = new Ray();
const box = new Box3();

/** The metres that the view spans from top to bottom, at the point looked at. */
export function cameraViewHeight(
  width: number,
  height: number,
  distance: GameSettings["cameraDistance"],
  phone: boolean,
): number {
  // The floors keep a window of zero height from dividing by zero, and cap the span that a very
  // narrow one asks for at 11.8 / 0.25 = 47.2 m.
  const aspect = Math.max(0.25, width / Math.max(1, height));
  // Dividing by the aspect turns a least width into a height: at 390 by 844 px, 11.8 m across
  // needs 25.5 m from top to bottom.
  const span = Math.max(
    height < viewConfig.shortWindow ? viewConfig.least : viewConfig.height,
    viewConfig.least / aspect,
  );
  const divisor = phone ? viewConfig.phoneDivisor[height > width ? "portrait" : "landscape"] : 1;
  return (span * viewConfig.factor[distance]) / divisor;
}

/** How far away the camera stands to span that height. */
export function cameraDistanceFor(viewHeight: number): number {
  // Half the height over the tangent of half the vertical field of view: 17.5 m gives 25.41 m.
  return viewHeight / (2 * Math.tan(MathUtils.degToRad(cameraLens.fov / 2)));
}

export function cameraObstacles(obstacles: readonly Obstacle[], roofs: readonly Roof[]): CameraObstacle[] {
  return obstacles.map((obstacle) => {
    // A roof belongs to the obstacle with exactly the same centre, so both must come from the same
    // numbers. A roof at 9 m gives a height of 9.95 m, and none gives 2.75 m.
    const roof = roofs.find(({ x, z }) => x === obstacle.x && z === obstacle.z);
    return { ...obstacle, height: (roof?.y ?? sightConfig.unroofedHeight) + sightConfig.parapet };
  });
}

/** A point behind the camera lies far off the window on its own side; projected as it is, it would be mirrored. */
export function screenPoint(camera: Camera, { width, height }: WindowSize, x: number, z: number): ScreenPoint {
  spot.set(x, 0, z).applyMatrix4(camera.matrixWorldInverse);
  // The camera looks down its negative z. Holding the depth at the near plane keeps the divisor of
  // the projection positive, so x and y keep their signs.
  spot.z = Math.min(spot.z, -cameraLens.near);
  spot.applyMatrix4(camera.projectionMatrix);
  return { x: ((spot.x + 1) * width) / 2, y: ((1 - spot.y) * height) / 2 };
}

export function groundPoint(camera: Camera, { width, height }: WindowSize, screenX: number, screenY: number): Point {
  raycaster.setFromCamera(pointer.set((2 * screenX) / width - 1, 1 - (2 * screenY) / height), camera);
  // A ray at or above the horizon misses the ground, so the point at the far distance along it
  // stands in, with its height dropped.
  const hit = raycaster.ray.intersectPlane(ground, spot) ?? raycaster.ray.at(cameraLens.far, spot);
  return { x: hit.x, z: hit.z };
}

export function companionVisible(camera: Camera, point: Point): boolean {
  spot.set(point.x, sightConfig.companionHeight, point.z).project(camera);
  // The limits are shares of half the window, measured from its middle. The test on z also rejects
  // points behind the camera, whose x and y come out mirrored.
  return Math.abs(spot.x) < 0.7 && spot.y > -0.46 && spot.y < 0.5 && Math.abs(spot.z) < 1;
}

export function lookoutVisible(camera: Camera, point: SpacePoint): boolean {
  spot.copy(point).project(camera);
  return Math.abs(spot.x) < 0.92 && Math.abs(spot.y) < 0.9 && Math.abs(spot.z) < 1;
}

export function lookoutClear(
  obstacles: readonly CameraObstacle[],
  from: SpacePoint,
  enemy: Pick<Enemy, "kind" | "x" | "z">,
): boolean {
  spot.set(enemy.x, enemy.kind === "boss" ? sightConfig.bossHeight : enemyKindTable[enemy.kind].size, enemy.z);
  sightLine.origin.copy(from);
  sightLine.lookAt(spot);
  // Measured before the loop, because each box test overwrites the target point with its hit.
  // Walls met in the last 0.2 m do not count, so an enemy pressed against a block stays in sight.
  const reach = spot.distanceTo(from) - sightConfig.graze;
  return !obstacles.some(({ x, z, w, d, height }) => {
    box.min.set(x - w / 2, 0, z - d / 2);
    box.max.set(x + w / 2, height, z + d / 2);
    return sightLine.intersectBox(box, spot) !== null && spot.distanceTo(from) < reach;
  });
}
