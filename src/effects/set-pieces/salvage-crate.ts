import type { RunState } from "../../core/run-state";
import { PlannedPiece } from "./planned-piece";

/** The salvage cache. */
export class SalvageCrate extends PlannedPiece<[run: RunState | undefined]> {}
