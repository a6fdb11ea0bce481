import { nextFrame } from "../platform/window";

const doubleTapTime = 500; // ms after a press did something before the player's eyes, in which the next means the same
export const tapReach = 15; // px; the browser's own

export interface Press {
  control: HTMLElement;
  intent: string | undefined; // what the control meant at that moment
  x: number; // px
  y: number;
  time: number; // ms on the page's clock
}

/** The last press that did something. The street and a building share it: a press can lead from one to the other. */
let lastDeed: (Press & { over: number }) | undefined;

/** On a slow machine a press may show only long after it was made, and its second half is made before that. */
export function rememberDeed(press: Press): void {
  const deed = { ...press, over: Infinity };
  lastDeed = deed;
  void nextFrame().then(() => {
    deed.over = performance.now() + doubleTapTime;
  });
}

export function isOver(control: HTMLElement, { clientX, clientY }: MouseEvent): boolean {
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

/** Whoever presses again where a button was just now means that button, not what has taken its place or covers it. */
export function missesItsControl(event: MouseEvent, control: HTMLElement | null): boolean {
  if (!lastDeed || event.timeStamp >= lastDeed.over) return false;
  if (control && isSameControl(control, lastDeed.control)) return false;
  const isBeside = lastDeed.control.getClientRects().length > 0 && !isOver(lastDeed.control, event);
  return !isBeside && Math.hypot(event.clientX - lastDeed.x, event.clientY - lastDeed.y) < tapReach;
}

/** A double tap means one thing: its second half must not leave the ride that the first one took. */
export function meaningOf(control: HTMLElement, { timeStamp }: MouseEvent): string | undefined {
  if (lastDeed?.control !== control || timeStamp >= lastDeed.over) return control.dataset.intent;
  // A third tap belongs to them, too. But whoever goes on tapping wants what the button says by now.
  lastDeed.over = Math.max(lastDeed.over, Math.min(timeStamp, lastDeed.time + doubleTapTime) + doubleTapTime);
  return lastDeed.intent;
}
