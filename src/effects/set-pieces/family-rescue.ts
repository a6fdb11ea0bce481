import type { Point } from "../../core/run-state";
import type { FamilyMission } from "../../missions/family";
import { PlannedPiece } from "./planned-piece";

/** Two siblings on their way out. */
export class FamilyRescueProps extends PlannedPiece<
  [family: FamilyMission | undefined, dt: number, reduced: boolean, hero: Point]
> {}
