export const releaseEvents = ["pointerup", "pointercancel", "lostpointercapture"] as const;

const trailingClickTime = 700; // ms in which the browser may still send a click for a lifted finger
const cancelledPress = "cancelled";

/** One pointer that is down on a control. */
interface Press {
  control: HTMLElement;
  intent: string | undefined; // what the control meant at that moment
  actsOnRelease: boolean;
}

interface PressRules {
  root: HTMLElement;
  /** Matches the controls, and nothing outside the root. */
  controls: string;
  /** Whether a finger on this control may be the second one on the screen. */
  isInPlay(control: HTMLElement): boolean;
  activate(control: HTMLElement, intent: string | undefined): void;
  /** Ends the listening. */
  signal?: AbortSignal;
}

function isOver(control: HTMLElement, { clientX, clientY }: PointerEvent): boolean {
  const { left, right, top, bottom } = control.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}

/** Tells of every press on a control, once, also of a second finger's: it gets no click while a thumb holds the stick. */
export class ControlPresses {
  private readonly presses = new Map<number, Press>();
  private released: Press | undefined; // waits for its click
  private swallowClickUntil = 0;

  constructor(private readonly rules: PressRules) {
    const { root, signal } = rules;
    // On the window, since a press may end outside the root.
    const everywhere = { capture: true, signal };
    addEventListener("pointerdown", (event) => this.press(event), everywhere);
    addEventListener("pointerup", (event) => this.release(event), everywhere);
    addEventListener("pointercancel", (event) => this.cancel(event), everywhere);
    addEventListener("blur", () => this.cancelAll(), { signal });
    root.addEventListener("click", (event) => this.swallowTrailing(event), everywhere);
    root.addEventListener("click", (event) => this.click(event), { signal });
  }

  private controlOf({ target }: Event): HTMLElement | null {
    return target instanceof Element ? target.closest<HTMLElement>(this.rules.controls) : null;
  }

  private press(event: PointerEvent): void {
    this.swallowClickUntil = 0;
    this.released = undefined;
    this.presses.delete(event.pointerId);
    const control = this.controlOf(event);
    if (!control) return;
    const actsOnRelease = event.pointerType === "touch" && this.rules.isInPlay(control);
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
    if (isOver(press.control, event)) this.rules.activate(press.control, press.intent);
  }

  private cancel(event: PointerEvent): void {
    const press = this.take(event);
    if (press) this.released = { ...press, intent: cancelledPress };
  }

  private cancelAll(): void {
    for (const press of this.presses.values()) press.intent = cancelledPress;
    if (this.released) this.released.intent = cancelledPress;
  }

  /** Before anything under the finger sees it: the press may have put a menu there. */
  private swallowTrailing(event: MouseEvent): void {
    if (event.detail === 0 || event.timeStamp >= this.swallowClickUntil) return;
    this.swallowClickUntil = 0;
    event.preventDefault();
    event.stopPropagation();
  }

  private click(event: MouseEvent): void {
    const byKeyboard = event.detail === 0;
    const press = this.released;
    this.released = undefined;
    const control = this.controlOf(event);
    if (!control) return;
    if (byKeyboard) this.rules.activate(control, control.dataset.intent);
    else if (press?.control === control) this.rules.activate(control, press.intent);
    // A press that nobody saw begin must not open a building.
    else
      this.rules.activate(
        control,
        control.dataset.context === "breach-enter" ? cancelledPress : control.dataset.intent,
      );
  }
}

/** For a dialog that appears in a fight: a key that is still down must not press its buttons. */
export function ignoreHeldKey(event: KeyboardEvent): void {
  if (event.repeat && (event.key === "Enter" || event.key === " ")) event.preventDefault();
}
