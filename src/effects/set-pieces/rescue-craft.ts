import { Group } from "three";
import { notBuilt } from "../../core/not-built";
import type { CoastalMission } from "../../missions/coastal";
import { PlannedPiece } from "./planned-piece";

/** The boat that comes in from the lake. A cinematic one is a film's, with people aboard. */
export class LakeshoreRescueCraft extends PlannedPiece<
  [district: number, coastal: CoastalMission | undefined, dt: number, reduced: boolean]
> {
  readonly craft = new Group();

  constructor(readonly cinematic = false) {
    super();
  }

  clear(): void {
    notBuilt("LakeshoreRescueCraft.clear");
  }
}
