import type { CompanionRecord } from "../../combat/companion";
import type { WardenCureMission } from "../../missions/cure";
import { PlannedPiece } from "./planned-piece";

/** The power unit and the terminal of the cure. */
export class CureRelayStation extends PlannedPiece<
  [cure: WardenCureMission | undefined, companion: CompanionRecord | undefined, dt: number, reduced: boolean]
> {}
