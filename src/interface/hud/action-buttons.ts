import { transitionerConfig } from "../../combat/weapons/transitioner";
import { contextAction } from "../../core/commands/context-action";
import { canArmTransitioner, type PlayerState, type RunState } from "../../core/run-state";
import { isGarageVehicle } from "../../core/tables";
import { isHeldByDeed } from "../double-tap";
import { iconMarkup } from "../icons";
import { html } from "../markup";
import type { GameUi } from "../ui";
import {
  findIn,
  setDataIfChanged,
  setDisabledIfChanged,
  setLabelIfChanged,
  setMarkup,
  setStyleIfChanged,
  setTextIfChanged,
} from "../writers";
import { secondsText } from "./meters";

const stocks = [
  { stock: "grenade", countId: "grenade-count", phoneId: "phone-grenades" },
  { stock: "bombs", countId: "bomb-count", phoneId: "phone-bombs" },
  { stock: "helicopters", countId: "heli-count", phoneId: "phone-heli" },
  { stock: "planes", countId: "plane-count", phoneId: "phone-plane" },
] as const;

/** A button that is an icon and a caption; the icon is drawn again only when it changes. */
function showCaptioned(button: HTMLElement, icon: string, caption: string): void {
  if (button.dataset.symbol !== icon) {
    button.dataset.symbol = icon;
    setMarkup(button, html`${iconMarkup(icon)}<span></span>`);
  }
  setTextIfChanged(findIn(button, "span"), caption);
}

/** Like a dialog's buttons: one that lights up under a press and does nothing seems broken. */
function showWait(button: HTMLElement, holds: boolean): void {
  setDataIfChanged(button, "waits", String(holds || isHeldByDeed(button)));
}

function showContextButton(button: HTMLElement, run: RunState, vehicleLabel: string | null): void {
  const { action, label, name, icon, disabled } = contextAction(run, vehicleLabel);
  const { weapon, vehicle, transition, transitionCooldown, cells } = run.player;
  showCaptioned(button, icon, label);
  setDataIfChanged(button, "intent", name);
  setDataIfChanged(button, "context", action);
  setDataIfChanged(button, "charging", String(action !== "breach-enter" && weapon === "transitioner" && !vehicle));
  setStyleIfChanged(button, "--charge", String(transition / transitionerConfig.fullCharge));
  setDataIfChanged(button, "recovers", String(transitionCooldown > 0 && cells > 0));
  setDisabledIfChanged(button, disabled);
  setLabelIfChanged(button, name);
}

function showVehicleButton(ui: GameUi, riding: boolean, vehicleLabel: string | null): void {
  if (!ui.show("vehicle-action", riding || vehicleLabel !== null)) return;
  const button = ui.el("vehicle-action");
  const caption = riding ? "EXIT VEHICLE" : `ENTER ${vehicleLabel}`;
  setDataIfChanged(button, "mounted", String(riding));
  setDataIfChanged(button, "intent", caption);
  showCaptioned(button, riding ? "LogOut" : "CarFront", caption);
  setLabelIfChanged(button, caption);
}

/** The two air buttons are locked by `showAirButtons` alone: two writers would undo each other in every refresh. */
function showAbilities(ui: GameUi, player: PlayerState): void {
  const cooling = player.transitionCooldown > 0;
  ui.text("cells-count", cooling ? secondsText(player.transitionCooldown) : player.cells);
  setDataIfChanged(ui.el("transitioner-button"), "cooling", String(cooling));
  ui.text("dodge-count", player.dodge > 0 ? Math.ceil(player.dodge) : "");
  for (const { stock, countId, phoneId } of stocks) {
    ui.text(countId, player[stock]);
    ui.text(phoneId, player[stock]);
  }
  setLabelIfChanged(ui.el("dodge-button"), isGarageVehicle(player.vehicle?.kind) ? "Boost" : "Dodge");
  setDisabledIfChanged(ui.el("dodge-button"), player.dodge > 0);
  setDisabledIfChanged(ui.el("transitioner-button"), !canArmTransitioner(player));
  setDisabledIfChanged(ui.el("grenade-button"), player.grenade <= 0);
  setDisabledIfChanged(ui.el("bomb-button"), player.bombs <= 0);
}

export function showActionButtons(ui: GameUi, run: RunState, vehicleLabel: string | null, holds: boolean): void {
  showContextButton(ui.el("simple-action"), run, vehicleLabel);
  showVehicleButton(ui, run.player.vehicle !== null, vehicleLabel);
  for (const id of ["simple-action", "vehicle-action"]) showWait(ui.el(id), holds);
  showAbilities(ui, run.player);
  ui.show("phone-stock", ui.phoneFocus && ui.settings.controlMode === "simple" && run.phase === "playing");
}

export function showAirButtons(ui: GameUi, player: PlayerState, gunship: boolean, strike: boolean): void {
  setDisabledIfChanged(ui.el("helicopter-button"), gunship || strike || player.helicopters <= 0);
  setDisabledIfChanged(ui.el("plane-button"), gunship || strike || player.planes <= 0);
  setDataIfChanged(ui.el("helicopter-button"), "active", String(gunship));
  setDataIfChanged(ui.el("plane-button"), "active", String(strike));
}
