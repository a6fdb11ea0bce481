import { nextFrame } from "../platform/window";

export const releaseEvents = ["pointerup", "pointercancel", "lostpointercapture"] as const;

const trailingClickTime = 700; // ms in which the browser may still send a click for a lifted finger
const doubleTapTime = 500; // ms after a press did something before the player's eyes, in which the next means the same
const tapLimits = { time: 500, way: 15 } as const; // ms, px; the browser's own
const cancelledPress = "cancelled";

/** One pointer that is down on a control. */
interface Press {
  control: HTMLElement;
  intent: string | undefined; // what the control meant at that moment
  actsOnRelease: boolean;
  x: number; // px
  y: number;
  time: number; // ms on the page's clock
}

interface PressRules {
  root: HTMLElement;
  /** Matches the controls, and nothing outside the root. */
  controls: string;
  /** Whether a finger on this control may be the second one on the screen. */
  isInPlay(control: HTMLElement): boolean;
  /** `time` is when the press began. */
  activate(control: HTMLElement, intent: string | undefined, time: number): void;
  /** Ends the listening. */
  signal?: AbortSignal;
}

/** The last press that did something. The street and a building share it: a press can lead from one to the other. */
let lastDeed: (Press & { over: number }) | undefined;

/** Releases that a control has answered already. */
const answered = new WeakSet<Event>();

function isOver(control: HTMLElement, { clientX, clientY }: PointerEvent): boolean {
  const { left, right, top, bottom } = control.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}

function actionOf({ dataset }: HTMLElement): string | undefined {
  return dataset.action ?? dataset.breachAction;
}

/** Many a menu is written anew by a press, and its buttons with it. */
function isSameControl(one: HTMLElement, other: HTMLElement): boolean {
  return one === other || (actionOf(one) !== undefined && actionOf(one) === actionOf(other));
}

/** On a slow machine a press may show only long after it was made, and its second half is made before that. */
function rememberDeed(press: Press): void {
  const deed = { ...press, over: Infinity };
  lastDeed = deed;
  void nextFrame().then(() => {
    deed.over = performance.now() + doubleTapTime;
  });
}

/** Whoever presses again where a button was just now means that button, not what has taken its place or covers it. */
function missesItsControl(event: PointerEvent, control: HTMLElement | null): boolean {
  if (!lastDeed || event.timeStamp >= lastDeed.over) return false;
  if (control && isSameControl(control, lastDeed.control)) return false;
  const isBeside = lastDeed.control.getClientRects().length > 0 && !isOver(lastDeed.control, event);
  return !isBeside && Math.hypot(event.clientX - lastDeed.x, event.clientY - lastDeed.y) < tapLimits.way;
}

/** A double tap means one thing: its second half must not leave the ride that the first one took. */
function meaningOf(control: HTMLElement, { timeStamp }: PointerEvent): string | undefined {
  if (lastDeed?.control !== control || timeStamp >= lastDeed.over) return control.dataset.intent;
  lastDeed.over = Math.max(lastDeed.over, timeStamp + doubleTapTime); // a third tap belongs to them, too
  return lastDeed.intent;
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
    root.addEventListener("click", (event) => this.swallow(event), everywhere);
    root.addEventListener("click", (event) => this.click(event), { signal });
  }

  private controlOf({ target }: Event): HTMLElement | null {
    return target instanceof Element ? target.closest<HTMLElement>(this.rules.controls) : null;
  }

  private press(event: PointerEvent): void {
    const { pointerId, pointerType, clientX: x, clientY: y, timeStamp: time } = event;
    this.released = undefined;
    this.presses.delete(pointerId);
    const control = this.controlOf(event);
    const isMissed = missesItsControl(event, control);
    this.swallowClickUntil = isMissed ? Infinity : 0;
    if (!control || isMissed) return;
    const actsOnRelease = pointerType === "touch" && this.rules.isInPlay(control);
    this.presses.set(pointerId, { control, intent: meaningOf(control, event), actsOnRelease, x, y, time });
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
    answered.add(event);
    this.swallowClickUntil = event.timeStamp + trailingClickTime;
    if (isOver(press.control, event)) this.act(press);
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
  private swallow(event: MouseEvent): void {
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
    const { intent, context } = control.dataset;
    if (!byKeyboard && press?.control === control) this.act(press);
    // A press that nobody saw begin must not open a building.
    else if (!byKeyboard && context === "breach-enter") this.rules.activate(control, cancelledPress, event.timeStamp);
    else this.rules.activate(control, intent, event.timeStamp);
  }

  private act(press: Press): void {
    const { control, intent, time } = press;
    // Not while it does nothing: whoever hammers a locked button wants what it says once it is free.
    if (intent === control.dataset.intent && !control.matches(":disabled")) rememberDeed(press);
    this.rules.activate(control, intent, time);
  }
}

function isTap(start: PointerEvent, end: PointerEvent): boolean {
  const way = Math.hypot(end.clientX - start.clientX, end.clientY - start.clientY);
  return way < tapLimits.way && end.timeStamp - start.timeStamp < tapLimits.time;
}

/** The browser clicks for a lone finger only: without this, a thumb that rests on the glass would lock every menu. */
export function clickForSecondFingers(): void {
  const starts = new Map<number, PointerEvent>();
  addEventListener("pointerdown", (event) => {
    if (event.pointerType === "touch" && !event.isPrimary) starts.set(event.pointerId, event);
  });
  addEventListener("pointercancel", ({ pointerId }) => starts.delete(pointerId));
  addEventListener("pointerup", (event) => {
    const start = starts.get(event.pointerId);
    starts.delete(event.pointerId);
    if (!start || answered.has(event) || !isTap(start, event) || !(start.target instanceof Element)) return;
    const { clientX, clientY } = event;
    // With the detail of a finger's click; the `click` method's would pass for a key's.
    const click = new MouseEvent("click", { bubbles: true, cancelable: true, detail: 1, clientX, clientY });
    start.target.closest(":is(button, input):enabled, summary, a, label")?.dispatchEvent(click);
  });
}

/** While its command key is down, a Mac says of no other key that it was let go. */
export function releaseKey(held: Set<string>, { key, code }: KeyboardEvent): void {
  if (key === "Meta") held.clear();
  else held.delete(code);
}

/** For a dialog that appears in a fight: a key that is still down must not press its buttons. */
export function ignoreHeldKey(event: KeyboardEvent): void {
  if (event.repeat && (event.key === "Enter" || event.key === " ")) event.preventDefault();
}
