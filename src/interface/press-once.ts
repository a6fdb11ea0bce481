import { isSameControl, missesItsControl, rememberDeed, tellWhenOver, timeOf } from "./double-tap";

/** `ControlPresses` tells of these; every other button listens for itself. */
const toldControls = "[data-action], [data-breach-action]";
const pressingKeys = ["Enter", " ", "Escape"];

let isMissed = false; // the last press, and so its click
/** The last of these keys and what it pressed, until another key is pressed. */
let keyed: { key: string; control: Element; over: number; isDown: boolean } | undefined;

/** Before anything under the finger sees it: an earlier press may have put a menu there. */
function clickOnce(event: MouseEvent): void {
  const { detail, target, clientX: x, clientY: y, timeStamp: time } = event;
  if (detail === 0) return; // a key's
  if (isMissed || missesItsControl(event)) {
    isMissed = false;
    drop(event);
    return;
  }
  const control = target instanceof Element && target.closest<HTMLElement>("button, summary");
  if (control && !control.matches(toldControls)) rememberDeed({ control, intent: undefined, x, y, time });
}

function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function isWriting({ key, isComposing }: KeyboardEvent, target: Element): boolean {
  return isComposing || (key !== "Escape" && target.matches(key === " " ? "input, textarea" : "textarea"));
}

/**
 * Many a press moves the focus to a button of its own accord, and Escape uncovers what it would close next: neither a key
 * that is still down nor its second half means that.
 */
function keyOnce(event: KeyboardEvent): void {
  const { key, target, repeat } = event;
  if (!pressingKeys.includes(key) || !(target instanceof Element) || isWriting(event, target)) {
    keyed = undefined;
    return;
  }
  const leadsBack = key === "Escape";
  if (repeat) {
    event.preventDefault();
    if (leadsBack) event.stopImmediatePropagation();
    return;
  }
  const last = keyed;
  const isSecond = last?.key === key && timeOf(event) < last.over;
  if (isSecond && (leadsBack || !isSameControl(last.control, target))) {
    drop(event);
    return;
  }
  keyed = { key, control: target, over: Infinity, isDown: true };
  tellWhenOver(keyed);
}

/** However long a key was held, its second half comes right after it is let go; and only then does Space press a button. */
function letGo({ key }: KeyboardEvent): void {
  if (!keyed?.isDown || keyed.key !== key) return;
  keyed.isDown = false;
  keyed.over = Infinity;
  tellWhenOver(keyed);
}

/**
 * Once for each page, before all else listens: whoever presses twice, or too long, means one thing, whichever button it was.
 */
export function pressOnce(): void {
  addEventListener(
    "pointerdown",
    (event) => {
      isMissed = missesItsControl(event);
    },
    true,
  );
  addEventListener("click", clickOnce, true);
  addEventListener("keydown", keyOnce, true);
  addEventListener("keyup", letGo, true);
}
