import type { Point } from "../../../core/run-state";

const walkConfig = { least: 0.0001, patience: 0.05 } as const; // m, s

/** Tells from its places whether something moves. The rules step slower than a fast screen draws, so it is patient. */
export class Walk {
  moving = false;
  private x = Number.NaN;
  private z = Number.NaN;
  private still = Infinity; // s

  /** In a frame in which no time passes the last verdict stands. */
  update({ x, z }: Point, step: number): boolean {
    if (step <= 0) return this.moving;
    this.still = Math.hypot(x - this.x, z - this.z) > walkConfig.least ? 0 : this.still + step;
    this.moving = this.still < walkConfig.patience;
    this.x = x;
    this.z = z;
    return this.moving;
  }

  forget(): void {
    this.x = this.z = Number.NaN;
    this.still = Infinity;
    this.moving = false;
  }
}
