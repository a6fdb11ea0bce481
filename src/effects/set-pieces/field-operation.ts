import type { RunState } from "../../core/run-state";
import { PlannedPiece } from "./planned-piece";

/** The district's own job. */
export class FieldOperationSite extends PlannedPiece<[run: RunState | undefined, dt: number, reduced: boolean]> {}
