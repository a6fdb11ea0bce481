import type { TreatmentMission } from "../../missions/treatment";
import { PlannedPiece } from "./planned-piece";

/** The bench on which the prototype is prepared. */
export class TreatmentLab extends PlannedPiece<
  [treatment: TreatmentMission | undefined, dt: number, reduced: boolean]
> {}
