import { isOver, meaningOf, missesItsControl, type Press, rememberDeed, tapReach, timeOf } from "./double-tap";

export const releaseEvents = ["pointerup", "pointercancel", "lostpointercapture"] as const;

/**
 * What two fingers on a trackpad do: they would leave the page in Safari, and zoom into it everywhere, as would a wheel beside a
 * held Ctrl. The last two are a pinch in Safari; elsewhere that comes as a wheel.
 */
export const trackpadGestures = ["wheel", "gesturestart", "gesturechange"];

export function keepGesture(event: Event): void {
  const isZoomed = document.body.dataset.zoomed === "true"; // then two fingers must be able to undo a pinch
  if (event.cancelable && !isZoomed) event.preventDefault();
}

/**
 * Keeps the browser's own gestures off what thumbs play on. On an iPhone a thumb that lifts and presses again would get a
 * magnifying glass, and one that comes from the screen's edge would leave the page. An Android phone would buzz whenever a thumb
 * rests. No style prevents any of it.
 */
export function keepTouches(surfaces: NodeListOf<HTMLElement>): void {
  for (const surface of surfaces) surface.addEventListener("touchstart", keepGesture, { passive: false });
}

const longestTap = 500; // ms; the browser's own
const cancelledPress = "cancelled";

/** One pointer that is down on a control. */
interface HeldPress extends Press {
  actsOnRelease: boolean; // without waiting for a click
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

function pressOn(control: HTMLElement, event: MouseEvent, intent: string | undefined): Press {
  return { control, intent, x: event.clientX, y: event.clientY, time: event.timeStamp };
}

/** On a busy machine the next press may have begun before the browser clicks for this one. Some tools only click. */
function pressOfClick(control: HTMLElement, event: MouseEvent): Press {
  const { intent, context } = control.dataset;
  return pressOn(control, event, context === "breach-enter" ? cancelledPress : intent); // no building opens by chance
}

/** Ends of touches that have pressed a control already. */
const answered = new WeakSet<Event>();

function preventClick(touch: Event): void {
  answered.add(touch);
  if (touch.cancelable) touch.preventDefault(); // else a thumb has moved meanwhile, and the browser won't click anyway
}

/** Tells of every press on a control, once, also of a second finger's: it gets no click while a thumb holds the stick. */
export class ControlPresses {
  private readonly presses = new Map<number, HeldPress>();
  private released: Press | undefined; // waits for its click

  constructor(private readonly rules: PressRules) {
    const { root, signal } = rules;
    // On the window, since a press may end outside the root.
    const everywhere = { capture: true, signal };
    addEventListener("pointerdown", (event) => this.press(event), everywhere);
    addEventListener("pointerup", (event) => this.release(event), everywhere);
    addEventListener("pointercancel", (event) => this.cancel(event), everywhere);
    addEventListener("blur", () => this.cancelAll(), { signal });
    root.addEventListener("click", (event) => this.click(event), { signal });
  }

  private controlOf({ target }: Event): HTMLElement | null {
    return target instanceof Element ? target.closest<HTMLElement>(this.rules.controls) : null;
  }

  private press(event: PointerEvent): void {
    this.released = undefined;
    this.presses.delete(event.pointerId);
    const control = this.controlOf(event);
    if (!control) return;
    const actsOnRelease = event.pointerType === "touch" && this.rules.isInPlay(control);
    // On the target itself, since the press may take that out of the page.
    if (actsOnRelease) event.target?.addEventListener("touchend", preventClick, { once: true });
    if (missesItsControl(event)) return;
    this.presses.set(event.pointerId, { ...pressOn(control, event, meaningOf(control, event)), actsOnRelease });
  }

  private take({ pointerId }: PointerEvent): HeldPress | undefined {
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

  private click(event: MouseEvent): void {
    const press = this.released;
    this.released = undefined;
    const control = this.controlOf(event);
    if (!control) return;
    if (event.detail === 0) this.rules.activate(control, control.dataset.intent, timeOf(event));
    else this.act(press?.control === control ? press : pressOfClick(control, event));
  }

  private act(press: Press): void {
    const { control, intent, time } = press;
    // Not while it does nothing: whoever hammers a locked button wants what it says once it is free.
    if (intent === control.dataset.intent && !control.matches(":disabled")) rememberDeed(press);
    this.rules.activate(control, intent, time);
  }
}

function isTap(start: Touch, end: Touch, time: number): boolean {
  return Math.hypot(end.clientX - start.clientX, end.clientY - start.clientY) < tapReach && time < longestTap;
}

/**
 * The browser clicks for a lone finger only: without this, a thumb that rests on the glass would lock every menu. It goes by
 * touches, since a thumb that has slid over a menu takes the pointer events from every other finger.
 */
export function clickForSecondFingers(): void {
  const starts = new Map<number, { touch: Touch; time: number }>();
  const forget = ({ changedTouches }: TouchEvent) => {
    for (const { identifier } of changedTouches) starts.delete(identifier);
  };
  const begin = ({ touches, changedTouches, timeStamp: time }: TouchEvent) => {
    if (touches.length > 1) for (const touch of changedTouches) starts.set(touch.identifier, { touch, time });
  };
  addEventListener("touchstart", begin, { passive: true });
  addEventListener("touchcancel", forget);
  addEventListener("touchend", (event) => {
    for (const touch of event.changedTouches) {
      const start = starts.get(touch.identifier);
      if (!start || answered.has(event) || !isTap(start.touch, touch, event.timeStamp - start.time)) continue;
      if (touch.target instanceof Element) clickOn(touch.target, touch);
    }
    forget(event);
  });
}

function clickOn(target: Element, { clientX, clientY }: Touch): void {
  // With the detail of a finger's click; the `click` method's would pass for a key's.
  const click = new MouseEvent("click", { bubbles: true, cancelable: true, detail: 1, clientX, clientY });
  target.closest(":is(button, input):enabled, summary, a, label")?.dispatchEvent(click);
}

/**
 * Where the key lies. Windows doesn't say so of a touch keyboard's keys and some key mappers': then the letter or digit on it
 * stands for that. `keyCode` tells it under Shift and in another alphabet, too, but not every event has one.
 */
export function placeOf({ code, key = "", keyCode }: KeyboardEvent): string {
  if (code && code !== "Unidentified") return code;
  const sign = [String.fromCharCode(keyCode), key.toUpperCase()].find((name) => /^[A-Z\d]$/.test(name));
  if (sign) return `${sign > "9" ? "Key" : "Digit"}${sign}`;
  return key === " " ? "Space" : key;
}

/** While its command key is down, a Mac says of no other key that it was let go. */
export function releaseKey(held: Set<string>, event: KeyboardEvent): void {
  if (event.key === "Meta") held.clear();
  else held.delete(placeOf(event));
}
