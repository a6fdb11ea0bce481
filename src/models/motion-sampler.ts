import { notBuilt } from "../core/not-built";

/** The hero's speeds, taken from where he is drawn. */
export class MotionSampler {
  speed = 0;
  forward = 0;
  turnRate = 0;

  update(x: number, z: number, heading: number, dt: number, active = true): void {
    notBuilt("MotionSampler.update");
  }
}
