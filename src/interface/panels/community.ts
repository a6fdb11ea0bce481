import { notBuilt } from "../../core/not-built";
import type { MissionRecap } from "../../core/recap";
import type { RunPhase } from "../../core/run-state";
import type { GameUi } from "../ui";

/** Until then its buttons stay out of sight. */
export const hasCommunity = notBuilt<boolean>("ui.hasCommunity", false);

export function showCommunity(this: GameUi, phase: RunPhase, lastMission?: MissionRecap): void {
  notBuilt("ui.showCommunity");
}
