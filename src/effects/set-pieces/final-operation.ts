import type { RunState } from "../../core/run-state";
import { PlannedPiece } from "./planned-piece";

/** The Warden's last rescue. */
export class FinalOperationSite extends PlannedPiece<[run: RunState | undefined, dt: number, reduced: boolean]> {}
