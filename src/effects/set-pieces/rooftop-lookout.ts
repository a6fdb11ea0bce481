/*
 * Gives the planned piece its argument types: a run that may be undefined, the roofs, a frame
 * time, the reduced flag and a camera; a shot comes as a separate call.
 */
import type { Camera } from "three";
import type { Roof } from "../../core/district-layout";
import { notBuilt } from "../../core/not-built";
import type { RunState } from "../../core/run-state";
import type { SpacePoint } from "../../core/services/graphics";
import { PlannedPiece } from "./planned-piece";

/** Rifle cover from a roof. */
export class RooftopLookout extends PlannedPiece<
  [run: RunState | undefined, roofs: readonly Roof[], dt: number, reduced: boolean, camera: Camera]
> {
  shot(target: SpacePoint, reduced: boolean): void {
    notBuilt("RooftopLookout.shot");
  }
}
