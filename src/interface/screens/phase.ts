import type { PlayerProfile } from "../../core/profile";
import type { RunState } from "../../core/run-state";
import { mergeRecordIds, type RecordId } from "../../core/street-records";
import { primaryButton } from "../buttons";
import { html } from "../markup";
import type { GameUi } from "../ui";
import { findIn, setDataIfChanged, setDisabledIfChanged } from "../writers";

export function rememberMemories(this: GameUi, ids: readonly RecordId[]): void {
  this.memories = mergeRecordIds(this.memories, ids);
}

function rememberStory(ui: GameUi, run: RunState, profile: PlayerProfile): void {
  ui.memories = mergeRecordIds(run.memories, profile.memories);
  ui.wobbinDecoded = Math.max(run.companion?.decoded ?? 0, profile.wobbinDecoded ?? 0);
  ui.wardenArchive = profile.wardenArchive;
  ui.wardenTreatment = profile.wardenTreatment;
  ui.wardenRecovery = profile.wardenRecovery;
  ui.wardenCure = profile.wardenCure;
  ui.wardenCampaign = run.wardenCampaign ?? profile.wardenCampaign;
}

/** Puts the screen of the run's phase into the dialog layer; nothing while playing. */
export function showPhase(this: GameUi, run: RunState, profile: PlayerProfile, hasSave: boolean, force = false): void {
  const { phase } = run;
  rememberStory(this, run, profile);
  if (!force && phase === this.phase) return;

  this.releasePanels();
  this.phase = phase;
  this.selectedDistrict = run.district;
  if (phase !== "playing") this.clearTransient();
  setDataIfChanged(document.body, "phase", phase);
  setDisabledIfChanged(
    findIn(this.root, '.top-actions [data-action="pause"]'),
    phase !== "playing" && phase !== "paused",
  );
  if (phase === "playing") {
    this.modal.replaceChildren();
    this.modal.classList.remove("visible");
    return;
  }
  const way = phase === "paused" ? primaryButton("resume", "RESUME") : primaryButton("deploy", "DEPLOY");
  this.showDialog(html`<section class="panel pause-menu">${way}</section>`);
  this.focusModal();
}
