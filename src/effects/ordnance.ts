/*
 * Holds a scene group for grenades and bombs, with update, clear and diagnostics each calling
 * notBuilt under its own name.
 */
import { Group } from "three";
import { notBuilt } from "../core/not-built";
import type { Blast } from "../core/run-state";

/** Grenades in flight and bombs on the ground. */
export class GroundOrdnance {
  readonly root = new Group();

  update(blasts: readonly Blast[], reduced: boolean): void {
    notBuilt("GroundOrdnance.update");
  }

  clear(): void {
    notBuilt("GroundOrdnance.clear");
  }

  /**
   * Returns whatever notBuilt answers.
   */
  diagnostics(): object {
    return notBuilt("GroundOrdnance.diagnostics", {});
  }
}
