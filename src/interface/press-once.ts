import { isSameControl, missesItsControl, rememberDeed, tellWhenOver } from "./double-tap";

/** `ControlPresses` tells of these; every other button listens for itself. */
const toldControls = "[data-action], [data-breach-action]";

let isMissed = false; // the last press, and so its click
/** What Enter or Space pressed last, until another key is pressed. */
let keyed: { control: Element; over: number } | undefined;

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

function isWriting(target: Element, key: string): boolean {
  return target.matches("textarea") || (key === " " && target.matches("input"));
}

/** Many a press moves the focus to a button of its own accord: neither a key that is still down nor its second half means that. */
function keyOnce(event: KeyboardEvent): void {
  const { key, target, timeStamp, repeat } = event;
  if (key === "Escape" && repeat) event.stopImmediatePropagation(); // it would close what lies beneath, too
  if ((key !== "Enter" && key !== " ") || !(target instanceof Element) || isWriting(target, key)) {
    keyed = undefined;
  } else if (repeat) {
    event.preventDefault();
  } else if (keyed && timeStamp < keyed.over && !isSameControl(keyed.control, target)) {
    drop(event);
  } else {
    keyed = { control: target, over: Infinity };
    tellWhenOver(keyed);
  }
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
}
