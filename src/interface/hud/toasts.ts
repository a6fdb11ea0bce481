import type { ToastKind } from "../../core/services/ui";
import { bodyPhase, isFinisherCloseup } from "../page-state";
import type { GameUi } from "../ui";
import { setDataIfChanged } from "../writers";
import { endFlash } from "./red-edge";

// Toast and banner share one line. A banner is read to its end: rewards and news wait behind it, and what is said of the
// moment is dropped. Of two toasts the later one wins, and a reward that loses waits in the queue, where the 5-speed's
// gears don't put it off: one after the other they take ten seconds.

const queueLength = 8;
/** Milliseconds on screen. */
const showTimes = {
  phone: { reward: 3300, notable: 2400, plain: 1500, banner: 1800 },
  desktop: { reward: 4500, notable: 2500, plain: 2500, banner: 2500 },
} as const;

export interface QueuedToast {
  message: string;
  priority: number;
  kind?: ToastKind;
}

function toastTime(ui: GameUi, priority: number, kind?: ToastKind): number {
  const times = ui.phoneFocus && bodyPhase() === "playing" ? showTimes.phone : showTimes.desktop;
  if (kind === "reward") return times.reward;
  return kind === "companion" || priority > 0 ? times.notable : times.plain;
}

function setLine(ui: GameUi, id: "toast" | "wave-banner", text: string): void {
  ui.text(id, text);
  ui.el(id).classList.toggle("visible", text !== "");
}

function forgetLine(ui: GameUi): void {
  clearTimeout(ui.toastTimer);
  clearTimeout(ui.bannerTimer);
  ui.bannerHolds = false;
  ui.activeReward = "";
  ui.toastPriority = ui.toastUntil = 0;
}

/** Empties the line; a reward that was on it goes back to the head of the queue. */
function takeLine(ui: GameUi): void {
  if (ui.activeReward) {
    ui.rewards.unshift({ message: ui.activeReward, priority: ui.toastPriority, kind: "reward" });
    ui.rewards.splice(queueLength);
  }
  forgetLine(ui);
  setLine(ui, "toast", "");
  setLine(ui, "wave-banner", "");
}

/** The text stays, to fade out. */
function releaseLine(ui: GameUi, id: "toast" | "wave-banner"): void {
  ui.el(id).classList.remove("visible");
  forgetLine(ui);
  const next = ui.rewards.shift();
  if (next) ui.toast(next.message, next.priority, next.kind);
}

function startToastClock(ui: GameUi): void {
  ui.toastUntil = performance.now() + ui.toastDuration;
  ui.toastTimer = window.setTimeout(() => releaseLine(ui, "toast"), ui.toastDuration);
}

function queueToast({ rewards, activeReward }: GameUi, toast: QueuedToast): void {
  const known = toast.message === activeReward || rewards.some(({ message }) => message === toast.message);
  if (!known && rewards.length < queueLength) rewards.push(toast);
}

/** What is still true when a banner has been read; companions speak of the moment, too. */
function canWait(priority: number, kind?: ToastKind): boolean {
  return kind === "reward" || (priority > 0 && kind === undefined);
}

/** With simple controls, what companions say makes way for the tracker and the boss bar. */
function isCrowdedOut(ui: GameUi, kind?: string): boolean {
  const isCrowded = !ui.el("rescue-guide").hidden || !ui.el("boss-hud").hidden;
  return kind === "companion" && ui.settings.controlMode === "simple" && isCrowded;
}

export function toast(this: GameUi, text: string, priority = 0, kind?: ToastKind): void {
  if (isCrowdedOut(this, kind)) return;
  if (this.bannerHolds) {
    if (canWait(priority, kind)) queueToast(this, { message: text, priority, kind });
    return;
  }
  if (performance.now() >= this.toastUntil) {
    this.activeReward = ""; // shown in full, though its timer may be late
  } else if (kind === "reward") {
    queueToast(this, { message: text, priority, kind });
    return;
  } else if (priority < this.toastPriority || (this.activeReward && priority === this.toastPriority)) {
    return;
  }
  takeLine(this);
  this.toastDuration = toastTime(this, priority, kind);
  this.activeReward = kind === "reward" ? text : "";
  this.toastPriority = priority;
  setDataIfChanged(this.el("toast"), "kind", kind ?? "");
  setLine(this, "toast", text);
  startToastClock(this);
}

/** Frees the line when tracker or boss bar appear beside a companion's message. */
export function clearCrowdedToast(ui: GameUi): void {
  if (ui.toastUntil > 0 && isCrowdedOut(ui, ui.el("toast").dataset.kind)) releaseLine(ui, "toast");
}

/** A toast's time starts over when neither the loading overlay nor a finisher's close-up hides it any more. */
export function holdToast(ui: GameUi, loading: boolean): void {
  const covered = loading || isFinisherCloseup();
  if (covered && ui.toastUntil > 0) {
    clearTimeout(ui.toastTimer);
    ui.toastUntil = Infinity;
  } else if (ui.toastUntil === Infinity) {
    startToastClock(ui);
  }
}

export function banner(this: GameUi, text: string, milliseconds?: number, kind?: "gear"): void {
  if (kind === "gear" && (this.bannerHolds || this.toastPriority > 0 || this.rewards.length > 0)) return;
  takeLine(this);
  this.bannerHolds = kind !== "gear";
  setLine(this, "wave-banner", text);
  const duration = milliseconds ?? showTimes[this.phoneFocus ? "phone" : "desktop"].banner;
  this.bannerTimer = window.setTimeout(() => releaseLine(this, "wave-banner"), duration);
}

/** All but the radio's caption, which ends with its line: somebody may be speaking when the Warden arrives. */
export function clearTransient(this: GameUi): void {
  takeLine(this);
  this.rewards.length = 0;
  this.divineCue(null);
  this.wardenContact(null, 0, "paused");
  endFlash(this);
}
