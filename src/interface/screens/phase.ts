import type { PlayerProfile } from "../../core/progress/profile";
import { mergeRecordIds, type RecordId } from "../../core/progress/street-records";
import type { RunPhase, RunState } from "../../core/run-state";
import type { Markup } from "../markup";
import { isPractice } from "../page-state";
import type { GameUi } from "../ui";
import { findIn, setDataIfChanged, setDisabledIfChanged } from "../writers";
import { pauseScreen, practicePauseScreen } from "./pause";
import { resultScreen } from "./result";
import { startScreen } from "./start";
import { upgradeScreen } from "./upgrade";

interface Screen {
  markup(run: RunState, profile: PlayerProfile, hasSave: boolean, ui: GameUi): Markup;
  /** The button that takes the focus. A screen without one breaks into the fight, so no key may press anything yet. */
  focus?: string;
}

const screens: Record<Exclude<RunPhase, "playing">, Screen> = {
  ready: { markup: startScreen, focus: ".primary-button" },
  paused: {
    markup: (run, profile, _hasSave, ui) =>
      isPractice() ? practicePauseScreen : pauseScreen(run, profile, ui.memoryJournal(), ui.leadsTo),
    focus: ".primary-button",
  },
  upgrade: { markup: (run, _profile, _hasSave, ui) => upgradeScreen(run, ui.leadsTo) },
  dead: { markup: resultScreen },
  victory: { markup: resultScreen },
};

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
  this.analytics?.observePhase(phase, run.district + 1, isPractice());
  if (!force && phase === this.phase) return;

  this.releasePanels();
  const isBack = this.phase === ""; // from a panel, not from the fight
  const isCancelled = this.modal.querySelector(".confirm-sheet") !== null;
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
  const { markup, focus } = screens[phase];
  this.showDialog(markup(run, profile, hasSave, this));
  if (isBack || isCancelled) this.pager.openWhereLeft();
  if (!focus && !isBack) this.armAfterPause();
  this.focusModal(focus ?? "section");
}
