import type { PreparationStep } from "../core/services/graphics";
import { holdToast } from "./hud/toasts";
import { html } from "./markup";
import { letThumbThrough } from "./stick";
import type { GameUi } from "./ui";
import { findIn, setHiddenIfChanged, setMarkup, setTextIfChanged } from "./writers";

const preparationCaptions: Record<PreparationStep, string> = {
  models: "Loading characters and aircraft",
  streets: "Preparing streets",
  equipment: "Preparing equipment",
  shaders: "Preparing lighting",
  effects: "Preparing combat effects",
  ready: "Ready",
};

function createPreparation(): HTMLElement {
  const overlay = document.createElement("div");
  overlay.className = "field-preparation";
  overlay.setAttribute("role", "status");
  overlay.setAttribute("aria-live", "polite");
  setMarkup(
    overlay,
    html`<span class="eyebrow"></span><strong>Loading battlefield</strong><small></small><i aria-hidden="true"></i>`,
  );
  overlay.addEventListener("pointerdown", letThumbThrough);
  return document.body.appendChild(overlay);
}

/** The loading overlay; called in every frame. */
export function fieldPreparation(this: GameUi, show: boolean, step: PreparationStep = "streets", place?: string): void {
  holdToast(this, show);
  if (show) this.preparation ??= createPreparation();
  if (!this.preparation) return;
  setHiddenIfChanged(this.preparation, !show);
  if (!show) return;
  setTextIfChanged(findIn(this.preparation, ".eyebrow"), place || "RESCUE NETWORK");
  setTextIfChanged(findIn(this.preparation, "small"), preparationCaptions[step] ?? "");
}

export function saveNotice(this: GameUi, saved: boolean): void {
  const line = this.modal.querySelector("#save-feedback");
  if (line) setTextIfChanged(line, saved ? "GAME SAVED ON THIS DEVICE" : "NOT SAVED / STORAGE UNAVAILABLE");
  this.toast(saved ? "GAME SAVED" : "NOT SAVED / PLEASE TRY AGAIN");
}

export function saveStatus(this: GameUi, failed: boolean): void {
  this.show("save-status", failed);
}

export function graphicsStatus(this: GameUi, lost: boolean): void {
  this.show("graphics-status", lost);
}
