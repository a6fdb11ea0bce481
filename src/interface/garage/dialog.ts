import { notBuilt } from "../../core/not-built";
import type { PlayerProfile } from "../../core/profile";
import type { RunPhase } from "../../core/run-state";
import type { OwnedPanel } from "../panels/on-demand";
import type { GameUi } from "../ui";

export type GarageFocus = "room" | "bench" | "map";

/** The live room in the garage's dialog. */
export interface GarageRoom extends OwnedPanel {
  setFocus(focus: GarageFocus): void;
}

/** Until then its buttons stay out of sight. */
export const hasGarage = notBuilt<boolean>("ui.hasGarage", false);

export function showGarage(this: GameUi, phase: RunPhase, profile: PlayerProfile): void {
  notBuilt("ui.showGarage");
}

export function garageFocus(this: GameUi, focus: GarageFocus): void {
  notBuilt("ui.garageFocus");
}

export function disposeGarage(this: GameUi): void {
  this.garage?.dispose();
  this.garage = undefined;
}
