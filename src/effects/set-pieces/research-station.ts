import type { ResearchMission } from "../../missions/research";
import { PlannedPiece } from "./planned-piece";

/** A case to recover and a terminal to hold; other missions borrow it. */
export class ResearchStation extends PlannedPiece<
  [view: ResearchMission | undefined, dt: number, reduced: boolean, radius?: number]
> {
  constructor(readonly tint = 0xc3b0ff) {
    super();
  }
}
