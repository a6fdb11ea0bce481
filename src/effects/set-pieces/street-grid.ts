import type { RunState } from "../../core/run-state";
import { PlannedPiece } from "./planned-piece";

/** The engineer's electric grid. */
export class StreetGrid extends PlannedPiece<[run: RunState | undefined, reduced: boolean]> {}
