import type { ConvoyMission } from "../../missions/convoy";
import { PlannedPiece } from "./planned-piece";

/** A transport full of survivors, its gate and its exit. */
export class EvacuationConvoy extends PlannedPiece<[convoy: ConvoyMission | undefined, dt: number, reduced: boolean]> {}
