import { missionRecap } from "../../core/progress/recap";
import type { RunState } from "../../core/run-state";
import type { GameUi } from "../ui";
import { fetchPanel } from "./on-demand";

/** Offers the won run as a picture. Without its code the result screen simply stays. */
export function showVictoryCard(this: GameUi, run: RunState): void {
  this.releasePanels();
  this.returnPhase = run.phase;
  this.storyOpen = true;
  const recap = missionRecap(run, true);
  void fetchPanel(
    this,
    () => import("./victory-card-panel"),
    ({ VictoryCardPanel }) => {
      this.modal.classList.add("visible");
      this.community = new VictoryCardPanel(this.modal, recap, () => this.onAction("close-panel"));
    },
    () => {
      this.storyOpen = false;
    },
  );
}
