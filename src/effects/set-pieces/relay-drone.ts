import type { Point } from "../../core/run-state";
import type { RelayMission } from "../../missions/relay";
import { PlannedPiece } from "./planned-piece";

/** A drone that links up while the hero holds its ring. */
export class RescueRelayDrone extends PlannedPiece<
  [relay: RelayMission | undefined, dt: number, reduced: boolean, hero: Point]
> {}
