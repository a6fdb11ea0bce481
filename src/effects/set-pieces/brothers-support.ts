import type { RunState } from "../../core/run-state";
import { PlannedPiece } from "./planned-piece";

/** The brothers' workshop and field station. */
export class BrothersSupportProps extends PlannedPiece<[run: RunState | undefined, reduced: boolean]> {}
