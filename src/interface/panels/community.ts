import type { MissionRecap } from "../../core/progress/recap";
import type { RunPhase } from "../../core/run-state";
import { primaryButton, textButton } from "../buttons";
import { html } from "../markup";
import type { GameUi } from "../ui";
import { fetchPanel } from "./on-demand";

/** Scores and the line to the owner; their code is fetched now. */
export function showCommunity(this: GameUi, phase: RunPhase, lastMission?: MissionRecap): void {
  this.releasePanels();
  this.returnPhase = phase;
  this.storyOpen = true;
  this.showDialog(html`
    <section class="panel" role="status"><p>Opening community...</p>${textButton("close-panel", "CANCEL")}</section>`);
  this.focusModal();
  void fetchPanel(
    this,
    () => import("../../community/panel"),
    ({ CommunityPanel }) => {
      this.community = new CommunityPanel(this.modal, lastMission, () => this.onAction("close-panel"));
    },
    () => {
      this.showDialog(html`
        <section class="panel" role="status">
          <p>Community is unavailable offline. Your game is unaffected.</p>
          ${primaryButton("close-panel", "RETURN")}
        </section>`);
      this.focusModal();
    },
  );
}
