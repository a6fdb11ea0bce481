import { isActionName } from "../core/actions";
import { bodyPhase } from "./page-state";
import { chooseKit, chooseVehicle } from "./screens/upgrade";
import type { GameUi } from "./ui";

const trailingClickTime = 700; // ms in which the browser may still send a click for a lifted finger
const cancelled = "cancelled";

/** One pointer that is down on a control. */
interface Press {
  control: HTMLElement;
  intent: string | undefined; // what the context button meant at that moment
  actsOnRelease: boolean;
}

function controlOf({ target }: Event): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>("#ui [data-action]") : null;
}

function isOver(control: HTMLElement, { clientX, clientY }: PointerEvent): boolean {
  const { left, right, top, bottom } = control.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}

/** Turns presses and changes anywhere in the interface into actions. */
export class ActionDelegation {
  private readonly presses = new Map<number, Press>();
  private released: Press | undefined; // waits for its click
  private swallowClickUntil = 0;

  constructor(private readonly ui: GameUi) {
    // On the window, since a press may end outside the interface.
    addEventListener("pointerdown", (event) => this.press(event), true);
    addEventListener("pointerup", (event) => this.release(event), true);
    addEventListener("pointercancel", (event) => this.cancel(event), true);
    addEventListener("blur", () => this.cancelAll());
    ui.root.addEventListener("click", (event) => this.click(event));
    ui.root.addEventListener("change", (event) => this.change(event));
    ui.modal.addEventListener("keydown", ignoreHeldKey, true);
  }

  private press(event: PointerEvent): void {
    this.swallowClickUntil = 0;
    this.released = undefined;
    this.presses.delete(event.pointerId);
    const control = controlOf(event);
    if (!control) return;
    // A second finger gets no click while a thumb holds the stick.
    const actsOnRelease =
      event.pointerType === "touch" && bodyPhase() === "playing" && !this.ui.modal.contains(control);
    this.presses.set(event.pointerId, { control, intent: control.dataset.intent, actsOnRelease });
  }

  private take({ pointerId }: PointerEvent): Press | undefined {
    const press = this.presses.get(pointerId);
    this.presses.delete(pointerId);
    return press;
  }

  private release(event: PointerEvent): void {
    const press = this.take(event);
    if (!press) return;
    if (!press.actsOnRelease) {
      this.released = press;
      return;
    }
    this.swallowClickUntil = event.timeStamp + trailingClickTime;
    if (isOver(press.control, event)) this.activate(press.control, press.intent);
  }

  private cancel(event: PointerEvent): void {
    const press = this.take(event);
    if (press) this.released = { ...press, intent: cancelled };
  }

  private cancelAll(): void {
    for (const press of this.presses.values()) press.intent = cancelled;
    if (this.released) this.released.intent = cancelled;
  }

  private click(event: MouseEvent): void {
    const byKeyboard = event.detail === 0;
    const press = this.released;
    this.released = undefined;
    if (!byKeyboard && event.timeStamp < this.swallowClickUntil) {
      this.swallowClickUntil = 0;
      event.preventDefault();
      return;
    }
    const control = controlOf(event);
    if (!control) return;
    if (byKeyboard) this.activate(control, control.dataset.intent);
    else if (press?.control === control) this.activate(control, press.intent);
    // A press that nobody saw begin must not open a building.
    else this.activate(control, control.dataset.context === "breach-enter" ? cancelled : control.dataset.intent);
  }

  private activate(control: HTMLElement, intent: string | undefined): void {
    const { ui } = this;
    const { action, value } = control.dataset;
    if (control.matches(":disabled")) return;
    if (ui.modal.contains(control) && performance.now() < ui.armedAt) return;
    if (action === "phone-map" || action === "phone-objective") {
      if (!ui.phoneFocus || bodyPhase() !== "playing") return;
      ui.onAction("pause");
      if (bodyPhase() === "paused") ui.showPhoneSheet(action);
      return;
    }
    if (!isActionName(action)) throw new Error(`No action is called "${action}".`);
    if (action === "select-district") ui.selectedDistrict = Number(value);
    ui.onAction(action, action === "context" ? intent : value);
  }

  private change({ target: field }: Event): void {
    if (!(field instanceof HTMLInputElement || field instanceof HTMLSelectElement)) return;
    const { setting, weaponKit, vehicleUpgrade } = field.dataset;
    if (weaponKit !== undefined) chooseKit(this.ui, field.value);
    else if (vehicleUpgrade !== undefined) chooseVehicle(this.ui, field.value);
    else if (setting)
      this.ui.onAction("setting", `${setting}:${field.type === "checkbox" ? field.matches(":checked") : field.value}`);
  }
}

/** A key that is still down from the fight must not press what has just appeared. */
function ignoreHeldKey(event: KeyboardEvent): void {
  if (event.repeat && (event.key === "Enter" || event.key === " ")) event.preventDefault();
}
