import { milestoneKills, milestoneReward } from "../../combat/supplies/milestones";
import { type DivinePhase, divineCueIntensity, divineTiming } from "../../combat/vehicles/divine-rescue";
import type { RunPhase, RunState } from "../../core/run-state";
import type { ScreenPoint } from "../../core/services/graphics";
import { type RadioLineId, radioCaption, radioLines } from "../../radio/catalogue";
import { isDivineLocked } from "../page-state";
import type { GameUi } from "../ui";
import { setDataIfChanged, setStyleIfChanged } from "../writers";
import { aimArrow, besidePanels, edgePointer, isOffWindow, turnArrow } from "./pointers";

const killCard = { seconds: 4.5, longestStep: 0.1 } as const;
const wardenCardTime = 4000; // ms
const leastDivineFocus = 0.001;
const heroWaist = 24; // px above his feet

const divineLines: Record<DivinePhase, string> = {
  slow: "TIME IS SLOWING",
  hold: "GOD IS HERE",
  strike: "LIGHTNING STRIKE",
  return: "TIME RETURNS",
  guardians: "ANGELS / CLEARING YOUR PATH",
};
const divineVoice = `GOD: "${radioLines["divine-rescue"].line}"`;

/** The cards of an earlier run are dropped. */
function bindKillRewards(ui: GameUi, run: RunState): void {
  if (run === ui.killRewardRun) return;
  ui.killRewardRun = run;
  ui.killRewards.length = 0;
  ui.killRewardTime = 0;
}

export function killReward(this: GameUi, run: RunState, kills: number): void {
  bindKillRewards(this, run);
  if (!this.killRewards.includes(kills)) this.killRewards.push(kills);
}

function writeKillCard(ui: GameUi, kills: number): void {
  const next = milestoneKills.find((count) => count > kills);
  ui.text("kill-count", `${kills.toLocaleString("en-US")} ELIMINATED`);
  ui.text("kill-prize", milestoneReward(kills));
  ui.text("kill-next", next ? `NEXT POWER UP / ${next.toLocaleString("en-US")}` : "ALL DISTRICT MILESTONES EARNED");
}

/** On a phone the card stands where toast, banner and the Warden's card do. */
function isPlaceTaken(ui: GameUi): boolean {
  const isNotable = performance.now() < ui.toastUntil && (ui.toastPriority > 0 || ui.activeReward !== "");
  return ui.phoneFocus && (ui.bannerHolds || isNotable || !ui.el("warden-arrival").hidden);
}

/** A card's time runs only while it shows. */
export function updateKillReward(this: GameUi, run: RunState, dt: number): void {
  bindKillRewards(this, run);
  const waits = run.phase !== "playing" || run.divinePending || isDivineLocked() || isPlaceTaken(this);
  if (!this.show("kill-reward", this.killRewards.length > 0 && !waits)) return;
  if (this.killRewardTime === 0) writeKillCard(this, this.killRewards[0]);
  this.killRewardTime += Math.min(dt, killCard.longestStep);
  if (this.killRewardTime < killCard.seconds) return;
  this.killRewards.shift();
  this.killRewardTime = 0;
}

export function wardenArrival(this: GameUi): void {
  this.clearTransient();
  this.wardenUntil = performance.now() + wardenCardTime;
}

export function wardenContact(this: GameUi, warden: ScreenPoint | null, distance: number, phase: RunPhase): void {
  const { hero } = this;
  const isInContact = warden !== null && phase === "playing";
  const pointer = isInContact ? edgePointer(warden.x, warden.y, innerWidth, innerHeight, hero) : undefined;
  this.show("warden-arrival", pointer !== undefined && performance.now() <= this.wardenUntil);
  this.show("warden-contact", pointer?.inside === false);
  if (!pointer || pointer.inside) return;
  const { x, y } = besidePanels(pointer, this.threatSafeAreas.read(innerWidth, innerHeight), hero);
  setStyleIfChanged(this.el("warden-contact"), "left", `${Math.round(x)}px`);
  setStyleIfChanged(this.el("warden-contact"), "top", `${Math.round(y)}px`);
  turnArrow(this.el("warden-arrow"), pointer.angle);
  this.text("warden-distance", `${Math.round(distance)}m`);
}

export function bossBearing(this: GameUi, boss: ScreenPoint | null, hero: ScreenPoint): void {
  this.hero = { x: hero.x, y: hero.y - heroWaist };
  this.show("boss-bearing", boss !== null && isOffWindow(boss));
  if (boss) aimArrow(this.el("boss-bearing"), hero, boss);
}

/** Called in every frame, with no phase outside the divine moment. */
export function divineCue(this: GameUi, phase: DivinePhase | null, progress = 0): void {
  const { body } = document;
  const intensity = phase ? divineCueIntensity(progress, this.settings.reducedMotion) : 0;
  setDataIfChanged(body, "divine", phase ?? "");
  setDataIfChanged(body, "divineLock", String(phase !== null && phase !== "guardians"));
  setDataIfChanged(body, "divineFocus", String(intensity > leastDivineFocus));
  setStyleIfChanged(body, "--divine-focus", intensity.toFixed(3));
  this.show("divine-cue", phase !== null);
  if (!phase) return;

  const { end, strike, voiceDelay } = divineTiming;
  const spoken = this.settings.dialogueCaptions && progress * end >= strike + voiceDelay;
  this.text("divine-line", divineLines[phase]);
  this.text("divine-voice", spoken ? divineVoice : "");
  this.show("divine-voice", spoken);
  setStyleIfChanged(this.el("divine-cue"), "--divine-remaining", String(Math.max(0, 1 - progress)));
}

export function combatCaption(this: GameUi, id: RadioLineId | null, part = 0, text?: string): void {
  const caption = id && this.settings.dialogueCaptions ? radioCaption(id, part, text) : undefined;
  this.show("combat-caption", caption !== undefined);
  if (!caption) return;
  setDataIfChanged(this.el("combat-caption"), "speaker", caption.speaker);
  this.text("caption-speaker", caption.speaker);
  this.text("caption-line", caption.text);
}
