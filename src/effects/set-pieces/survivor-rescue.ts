import type { CompanionRecord } from "../../combat/companion";
import type { Point, RunState } from "../../core/run-state";
import type { EscortRecord } from "../../missions/escort";
import { PlannedPiece } from "./planned-piece";

/** The specialist, his exit and what he works on there. */
export class SurvivorRescueProps extends PlannedPiece<
  [
    rescue: EscortRecord | undefined,
    dt: number,
    reduced: boolean,
    hero: Point,
    companion: CompanionRecord | undefined,
    run: RunState,
  ]
> {}
