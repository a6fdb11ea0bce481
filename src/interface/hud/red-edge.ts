import type { Blow } from "../../core/services/ui";
import type { GameUi } from "../ui";
import { setStyleIfChanged } from "../writers";

const flash = { seconds: 0.35, opacityPerSecond: 2 } as const;
const leastOffset = 0.001; // of the window

/** Reddens the edge on one side, or all round if both are 0: `x` goes right and `y` down. */
export function deepenEdge(edge: HTMLElement, x: number, y: number): void {
  const length = Math.hypot(x, y);
  const percent = (offset: number) => `${Math.round(50 + (50 * offset) / length)}%`;
  setStyleIfChanged(edge, "--struck-from", length > leastOffset ? `${percent(x)} ${percent(y)} / 200% 200%` : "");
}

function startFlash(ui: GameUi, blow: Blow): void {
  ui.blow = blow;
  ui.flashTime = flash.seconds;
}

/**
 * While the screen is red, another blow doesn't start it anew: more than three flashes a second can bring on a seizure. A
 * single blow takes over a touch's flash that hasn't shown yet, or else flashes next: changing sides would make it two.
 */
export function hurt(this: GameUi, blow: Blow): void {
  if (this.flashTime === 0) startFlash(this, blow);
  else if (blow.single && !this.blow?.single && this.flashTime === flash.seconds) this.blow = blow;
  else if (blow.single) this.nextBlow = blow;
}

/** A flash is shown in full before it begins to fade: between two refreshes it loses a quarter. */
export function fadeFlash(ui: GameUi, dt: number): void {
  if (dt === 0 && ui.flashTime > 0) return; // a press refreshes the HUD, too: a flash that it showed could still change sides
  const edge = ui.el("damage-vignette");
  setStyleIfChanged(edge, "opacity", String(ui.flashTime * flash.opacityPerSecond));
  if (ui.flashTime === 0 || !ui.blow) return;
  const { x, y } = ui.blow.from();
  deepenEdge(edge, x / innerWidth, y / innerHeight);
  ui.flashTime = Math.max(0, ui.flashTime - dt);
  if (ui.flashTime > 0 || !ui.nextBlow) return;
  startFlash(ui, ui.nextBlow);
  ui.nextBlow = undefined;
}

export function endFlash(ui: GameUi): void {
  ui.flashTime = 0;
  ui.nextBlow = undefined;
  fadeFlash(ui, 0);
}
