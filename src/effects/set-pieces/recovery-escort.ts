import type { CompanionRecord } from "../../combat/companion";
import type { WardenRecoveryMission } from "../../missions/recovery";
import { PlannedPiece } from "./planned-piece";

/** The marks of treating the Warden and bringing him out. */
export class RecoveryEscortProps extends PlannedPiece<
  [recovery: WardenRecoveryMission | undefined, companion: CompanionRecord | undefined, dt: number, reduced: boolean]
> {}
