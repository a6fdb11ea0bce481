import { doublePress } from "../core/commands/second-press";
import { nextFrame } from "../platform/window";

export const tapReach = 15; // px; the browser's own

export interface Press {
  control: HTMLElement;
  intent: string | undefined; // what the control meant at that moment
  x: number; // px
  y: number;
  time: number; // ms on the page's clock
}

/** On the page's clock. Many an iPad says of its keyboard's presses, and of the clicks that they make, that they came at 0. */
export function timeOf({ timeStamp }: Event): number {
  return timeStamp || performance.now();
}

/** The last press that did something. The street and a building share it: a press can lead from one to the other. */
let lastDeed: (Press & { over: number }) | undefined;

/** On a slow machine a press may show only long after it was made, and its second half is made before that. */
export function tellWhenOver(deed: { over: number }): void {
  void nextFrame().then(() => {
    deed.over = performance.now() + doublePress;
  });
}

export function rememberDeed(press: Press): void {
  lastDeed = { ...press, over: Infinity };
  tellWhenOver(lastDeed);
}

export function isOver(control: HTMLElement, { clientX, clientY }: MouseEvent): boolean {
  const { left, right, top, bottom } = control.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}

/** Many a menu is written anew by a press, and its buttons with it. But a line that opens would shut again. */
export function isSameControl(one: Element, other: Element): boolean {
  return one.isEqualNode(other) && !other.matches("summary");
}

/** Whoever presses again where a button was just now means that button, not what has taken its place or covers it. */
export function missesItsControl(event: MouseEvent): boolean {
  if (!lastDeed || event.timeStamp >= lastDeed.over) return false;
  const control = event.target instanceof Element && event.target.closest("button, summary");
  if (control && isSameControl(control, lastDeed.control)) return false;
  const isBeside = lastDeed.control.getClientRects().length > 0 && !isOver(lastDeed.control, event);
  return !isBeside && Math.hypot(event.clientX - lastDeed.x, event.clientY - lastDeed.y) < tapReach;
}

/** The next press on the control would still mean what it said before. */
export function isHeldByDeed(control: HTMLElement): boolean {
  return (
    lastDeed?.control === control && lastDeed.intent !== control.dataset.intent && performance.now() < lastDeed.over
  );
}

/** A double tap means one thing: its second half must not leave the ride that the first one took. */
export function meaningOf(control: HTMLElement, { timeStamp }: MouseEvent): string | undefined {
  if (lastDeed?.control !== control || timeStamp >= lastDeed.over) return control.dataset.intent;
  // A third tap belongs to them, too. But whoever goes on tapping wants what the button says by now.
  lastDeed.over = Math.max(lastDeed.over, Math.min(timeStamp, lastDeed.time + doublePress) + doublePress);
  return lastDeed.intent;
}
