import { doublePress } from "../core/commands/second-press";
import type { RunPhase } from "../core/run-state";
import { nextFrame } from "../platform/window";
import { focusInPlace } from "./focus";
import type { Markup } from "./markup";
import type { GameUi } from "./ui";
import { setMarkup } from "./writers";

const focusDelay = 10; // ms
const readingPause = 600; // ms
const longestPause = 2000; // ms, after which even a hand that never rests is heard

/** Fills the dialog layer and shows it. */
export function showDialog(this: GameUi, markup: Markup): void {
  this.armedAt = 0;
  this.modal.classList.add("visible");
  setMarkup(this.modal, markup);
}

export function focusModal(this: GameUi, selector = "button:enabled"): void {
  setTimeout(() => focusInPlace(this.modal.querySelector<HTMLElement>(selector)), focusDelay);
}

/** A question or a note counts, too: what leads back must take it back, not leave the app or resume the fight behind it. */
export function panelOpen(this: GameUi): boolean {
  const isCovered = this.modal.querySelector(".confirm-sheet, .fitted-reader") !== null;
  return this.settingsOpen || this.armoryOpen || this.storyOpen || isCovered;
}

export function closeNote(this: GameUi): boolean {
  if (this.pager.closeReader()) return true;
  const isRecord = this.modal.querySelector(".story-record") !== null;
  if (isRecord) this.onAction("story-tab");
  return isRecord;
}

export function releasePanels(this: GameUi): void {
  this.disposeGarage();
  this.disposeCommunity();
  this.settingsOpen = this.armoryOpen = this.storyOpen = false;
}

/** Answers the phase to return to; the game then shows its screen. */
export function closePanel(this: GameUi): RunPhase {
  this.releasePanels();
  this.phase = "";
  return this.returnPhase;
}

interface GuardedDialog {
  armedAt: number;
  readonly modal: HTMLElement;
}

/** Buttons that don't answer yet look so: one that lights up under a press and does nothing seems broken. */
async function dimUntilArmed(dialog: GuardedDialog): Promise<void> {
  dialog.modal.toggleAttribute("data-waits", true);
  while (performance.now() < dialog.armedAt) await nextFrame();
  dialog.modal.toggleAttribute("data-waits", false);
}

/**
 * For a dialog that appears under a busy hand: its buttons act a moment after it is seen, which may take a while. Whoever goes on
 * hammering still means the fight; but in a menu, whoever presses again wants to be heard.
 */
export function armAfterPause(this: GuardedDialog, { isFight = true } = {}): void {
  this.armedAt = Infinity;
  void dimUntilArmed(this);
  void nextFrame().then(() => {
    if (this.armedAt !== Infinity) return;
    const seen = performance.now();
    this.armedAt = seen + readingPause;
    if (!isFight) return;
    const prolong = ({ timeStamp }: PointerEvent) => {
      if (timeStamp >= this.armedAt) removeEventListener("pointerdown", prolong, true);
      else this.armedAt = Math.max(this.armedAt, Math.min(timeStamp + doublePress, seen + longestPause));
    };
    addEventListener("pointerdown", prolong, true);
  });
}
