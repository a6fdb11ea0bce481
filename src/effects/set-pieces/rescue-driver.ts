import type { Camera, Sprite } from "three";
import type { RunState } from "../../core/run-state";
import { PlannedPiece } from "./planned-piece";

/** The convoy driver's covering pass down a marked lane. */
export class RescueDriverProps extends PlannedPiece<
  [run: RunState | undefined, dt: number, reduced: boolean, camera: Camera, otherLabels: readonly Sprite[]]
> {}
