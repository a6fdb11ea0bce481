import { notBuilt } from "../../core/not-built";
import type { RunState } from "../../core/run-state";
import type { GameUi } from "../ui";

/** Until then its button stays out of sight. */
export const hasVictoryCard = notBuilt<boolean>("ui.hasVictoryCard", false);

export function showVictoryCard(this: GameUi, run: RunState): void {
  notBuilt("ui.showVictoryCard");
}
