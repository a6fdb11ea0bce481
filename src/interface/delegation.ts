import { isActionName } from "../core/commands/actions";
import { bodyPhase } from "./page-state";
import { chooseAnalytics } from "./panels/analytics-choice";
import { ControlPresses } from "./presses";
import { chooseKit, chooseVehicle } from "./screens/upgrade";
import type { GameUi } from "./ui";

/** Turns presses and changes anywhere in the interface into actions. */
export class ActionDelegation {
  constructor(private readonly ui: GameUi) {
    new ControlPresses({
      root: ui.root,
      controls: "#ui :is([data-action], summary)",
      isInPlay: (control) => bodyPhase() === "playing" && !ui.modal.contains(control),
      activate: (control, intent, time) => this.activate(control, intent, time),
    });
    ui.root.addEventListener("change", (event) => this.change(event));
  }

  private activate(control: HTMLElement, intent: string | undefined, time: number): void {
    const { ui } = this;
    const { action, value } = control.dataset;
    if (control.matches(":disabled, summary")) return; // the browser opens a summary by itself
    if (ui.modal.contains(control) && time < ui.armedAt) return;
    if (action === "vehicle") {
      if (!intent || intent !== control.dataset.intent) return;
      control.dataset.intent = ""; // until the HUD says what the button means now
    }
    if (action === "phone-map" || action === "phone-objective") {
      if (!ui.phoneFocus || bodyPhase() !== "playing") return;
      ui.onAction("pause");
      if (bodyPhase() === "paused") ui.showPhoneSheet(action);
      return;
    }
    if (action === "phone-app") {
      open(new URL("download/", document.baseURI), "_blank", "noopener,noreferrer");
      return;
    }
    if (!isActionName(action)) throw new Error(`No action is called "${action}".`);
    if (action === "select-district") ui.selectedDistrict = Number(value);
    ui.onAction(action, action === "context" ? intent : value);
  }

  private change({ target: field }: Event): void {
    if (!(field instanceof HTMLInputElement || field instanceof HTMLSelectElement)) return;
    const { setting, weaponKit, vehicleUpgrade } = field.dataset;
    if (field.dataset.gameAnalytics !== undefined) {
      if (this.ui.analytics && field instanceof HTMLInputElement) chooseAnalytics(this.ui.analytics, field);
    } else if (weaponKit !== undefined) chooseKit(this.ui, field.value);
    else if (vehicleUpgrade !== undefined) chooseVehicle(this.ui, field.value);
    else if (setting)
      this.ui.onAction("setting", `${setting}:${field.type === "checkbox" ? field.matches(":checked") : field.value}`);
  }
}
