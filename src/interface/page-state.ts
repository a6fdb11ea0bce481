import { isCompactLayout, touchQuery } from "../platform/window";
import { iconMarkup } from "./icons";
import { tuneReplay } from "./panels/story-library";
import type { GameUi } from "./ui";
import { findIn, setDataIfChanged, setMarkup, setStyleIfChanged } from "./writers";

// The style sheets decide most of what shows, by the attributes of the body.

export function bodyPhase(): string | undefined {
  return document.body.dataset.phase;
}

export function isPractice(): boolean {
  return document.body.dataset.practice === "true";
}

export function isDivineLocked(): boolean {
  return document.body.dataset.divineLock === "true";
}

/** Whether a finisher's close-up hides the HUD; a pause may break into it, and its menu's messages are seen. */
export function isFinisherCloseup(): boolean {
  return bodyPhase() === "playing" && document.body.dataset.alleyCloseup === "true";
}

export function watchPhoneFocus(ui: GameUi): void {
  const evaluate = () => {
    ui.phoneFocus = isCompactLayout();
    setDataIfChanged(document.body, "phoneFocus", String(ui.phoneFocus));
    ui.threatSafeAreas.invalidate();
  };
  evaluate();
  addEventListener("resize", evaluate);
  matchMedia(touchQuery).addEventListener("change", evaluate);
}

export function controlLayout(this: GameUi): void {
  const { controlMode, leftHanded, reducedMotion, controlScale, controlOpacity } = this.settings;
  setDataIfChanged(document.body, "controlMode", controlMode);
  setDataIfChanged(document.body, "leftHanded", String(leftHanded));
  setDataIfChanged(document.body, "reducedMotion", String(reducedMotion));
  setStyleIfChanged(document.documentElement, "--control-scale", String(controlScale));
  setStyleIfChanged(document.documentElement, "--control-opacity", String(controlOpacity));
  this.threatSafeAreas.invalidate(); // mirrored boxes move without changing size
}

export function soundIcon(this: GameUi): void {
  const button = findIn(this.root, '.top-actions [data-action="sound"]');
  setMarkup(button, iconMarkup(this.settings.sound ? "Volume2" : "VolumeX"));
  tuneReplay(this);
}
