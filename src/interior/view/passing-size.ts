import { Vector3 } from "three";

const nearest = 1.5; // m
const spot = new Vector3();

/** The size of a small thing in the air: one that passes the eyes looks no larger than from 1.5 m, or it would fill the view. */
export function passingSize(eyes: Vector3, x: number, y: number, z: number): number {
  return Math.min(1, eyes.distanceTo(spot.set(x, y, z)) / nearest);
}
