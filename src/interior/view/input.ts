import { changeSetting } from "../../core/saves/settings";
import type { InteriorAction } from "../../core/services/breach-view";
import { armAfterPause } from "../../interface/dialog";
import { trapFocus } from "../../interface/focus";
import { ControlPresses, keepTouches, placeOf, releaseEvents, releaseKey } from "../../interface/presses";
import { onThumb, Stick } from "../../interface/stick";
import { findIn } from "../../interface/writers";
import { isChromiumOnWindows } from "../../platform/devices";
import { type BreachView, isInteriorAction } from "../breach-view";

const actionKeys: Partial<Record<string, InteriorAction>> = {
  Escape: "pause",
  KeyP: "pause",
  Tab: "pause",
  KeyE: "use",
  KeyR: "reload",
  KeyQ: "weapon",
  KeyV: "melee",
  KeyG: "grenade",
  KeyB: "bomb",
  KeyF: "scope",
  KeyZ: "zoom",
  KeyC: "crouch",
};
const closingKeys = ["Escape", "KeyP"];

/** The letter that a control shows beside a keyboard; none when no letter does the same. */
export function letterOf(action: string): string {
  const code = Object.keys(actionKeys).find((key) => key.startsWith("Key") && actionKeys[key] === action);
  return code?.slice(-1) ?? "";
}

/** They would scroll, or, with the Ctrl that crouches elsewhere, save the page or set a bookmark. */
const heldKeys = [
  ...["KeyW", "KeyA", "KeyS", "KeyD"],
  ...["Space", "ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight", "PageUp", "PageDown"],
];

const leftButton = 0;
const rightButton = 2;

/** No hand gains so much, as a share of the window, from one report of the mouse to the next. */
const leap = { gain: 1 / 3, time: 10 } as const; // ms

const knobReach = 25 / 35; // of the stick's radius

interface InputRoom {
  root: HTMLElement;
  dialog: HTMLElement;
  /** A control of the pause dialog has changed a setting. */
  onSetting(): void;
  signal: AbortSignal;
}

/** Keyboard, mouse and touch inside a building. */
export class InteriorInput {
  armedAt = 0; // clock time from which the buttons act
  readonly armAfterPause = armAfterPause;
  readonly modal: HTMLElement;
  private readonly lastReport = { x: 0, y: 0, time: 0 }; // the mouse's: px, px, ms
  private readonly leapt = { x: 0, y: 0 }; // px of the mouse's present movement that no hand has made
  private readonly lookLayer: HTMLElement;
  private readonly fireButton: HTMLElement;
  private looksByMouse = false; // it has been caught, and no finger has pressed since

  constructor(
    private readonly view: BreachView,
    private readonly room: InputRoom,
  ) {
    const { root, signal } = room;
    this.modal = room.dialog;
    this.lookLayer = findIn(root, ".breach-look");
    this.fireButton = findIn(root, ".breach-fire");
    new ControlPresses({
      root,
      controls: ".breach-hud [data-breach-action]",
      isInPlay: () => !view.paused,
      activate: (control, _, time) => this.activate(control, time),
      signal,
    });
    root.addEventListener("input", (event) => this.changeControl(event), { signal });
    root.addEventListener("pointerdown", (event) => this.noticeFinger(event), { capture: true, signal });
    root.addEventListener("contextmenu", (event) => event.preventDefault(), { signal });
    this.bindLook(signal);
    this.bindFireButton(signal);
    this.bindStick();
    keepTouches(root.querySelectorAll(".breach-look, .breach-stick, .breach-fire"));
    // Before the street's own keys.
    addEventListener("keydown", (event) => this.pressKey(event), { capture: true, signal });
    addEventListener("keyup", (event) => this.liftKey(event), { signal });
    // A menu's list of choices takes the focus on some phones: it must stay open then.
    addEventListener("blur", () => view.paused || view.pause(), { signal });
  }

  releasePointer(): void {
    if (document.pointerLockElement === this.lookLayer) document.exitPointerLock();
  }

  private get isReady(): boolean {
    return !this.view.paused && this.view.warm;
  }

  private activate(control: HTMLElement, time: number): void {
    const { breachAction } = control.dataset;
    if (breachAction === "fire" || control.matches(":disabled") || time < this.armedAt) return;
    if (!isInteriorAction(breachAction)) throw new Error(`No action is called "${breachAction}".`);
    this.view.action(breachAction);
    this.catchMouse();
  }

  /** A finger turns nobody while the mouse is caught: the browser then reports all of them at one place. */
  private noticeFinger({ pointerType }: PointerEvent): void {
    if (pointerType !== "mouse") this.looksByMouse = false;
  }

  /**
   * After a pause the mouse would turn nobody until the next click. Every press tries it: browsers may refuse for a moment. And
   * they free a caught mouse as Escape is let go, so nothing is caught before that.
   */
  private catchMouse(): void {
    const { view, lookLayer, looksByMouse } = this;
    const isInside = !view.paused && lookLayer.isConnected; // not out in the street
    if (looksByMouse && isInside && !view.pointerLocked && !view.keys.has("Escape")) void this.lockPointer();
  }

  private changeControl({ target: field }: Event): void {
    if (!(field instanceof HTMLInputElement || field instanceof HTMLSelectElement)) return;
    const { breachSetting, breachZoom } = field.dataset;
    if (breachZoom !== undefined) this.view.scopeZoom = Number(field.value);
    if (!breachSetting) return;
    const value = field.type === "range" ? Number(field.value) : field.value;
    const isChecked = field.type === "checkbox" ? field.matches(":checked") : undefined;
    if (changeSetting(this.view.host.settings, breachSetting, isChecked ?? value)) this.room.onSetting();
  }

  private bindLook(signal: AbortSignal): void {
    const { view, lookLayer, leapt } = this;
    lookLayer.addEventListener("pointerdown", (event) => this.pressView(event), { signal });
    if (isChromiumOnWindows()) document.addEventListener("pointermove", (event) => this.findLeaps(event), { signal });
    document.addEventListener(
      "mousemove",
      ({ movementX, movementY }) => {
        if (!view.paused && view.pointerLocked) view.look(movementX - leapt.x, movementY - leapt.y);
        leapt.x = leapt.y = 0; // the next one may come without a `pointermove`
      },
      { signal },
    );
    addEventListener("pointermove", (event) => this.drag(event), { signal });
    for (const type of ["pointerup", "pointercancel"] as const) {
      addEventListener(type, (event) => this.liftPointer(event), { signal });
    }
    document.addEventListener("pointerlockchange", () => this.followLock(), { signal });
  }

  private pressView(event: PointerEvent): void {
    const { view, lookLayer } = this;
    if (!this.isReady) return;
    event.preventDefault();
    const isMouse = event.pointerType === "mouse";
    if (isMouse && event.button === rightButton) view.action("scope");
    if (isMouse && event.button !== leftButton) return;
    view.lookPointer = event.pointerId;
    view.previous.x = event.clientX;
    view.previous.y = event.clientY;
    if (!view.pointerLocked) lookLayer.setPointerCapture(event.pointerId);
    if (!isMouse) return;
    view.firing = view.triggerPulled = true;
    if (!view.pointerLocked) void this.lockPointer();
  }

  /**
   * Chromium takes the locked pointer back to the middle once it comes near the window's edge. On Windows the mouse may report
   * one more place there afterwards, and the way to it, over a third of the window, would spin the view. One event sums up
   * several reports; the mouse's own event follows this one.
   */
  private findLeaps(event: PointerEvent): void {
    const { leapt, lastReport } = this;
    leapt.x = leapt.y = 0;
    const reports = event.getCoalescedEvents?.() ?? []; // a page that came without HTTPS isn't told them
    for (const { movementX: x, movementY: y, timeStamp: time } of reports) {
      const across = (Math.abs(x) - Math.abs(lastReport.x)) / innerWidth;
      const down = (Math.abs(y) - Math.abs(lastReport.y)) / innerHeight;
      if (Math.max(across, down) > leap.gain && time - lastReport.time < leap.time) {
        leapt.x += x;
        leapt.y += y;
      }
      Object.assign(lastReport, { x, y, time });
    }
  }

  private async lockPointer(): Promise<void> {
    try {
      await this.lookLayer.requestPointerLock();
    } catch {
      this.room.root.dataset.look = "drag"; // the browser refuses it for a moment after Escape
    }
  }

  private followLock(): void {
    const { view, room } = this;
    const wasLocked = view.pointerLocked;
    view.pointerLocked = document.pointerLockElement === this.lookLayer;
    room.root.dataset.look = view.pointerLocked ? "locked" : "drag";
    this.looksByMouse ||= view.pointerLocked;
    if (view.pointerLocked && view.paused) this.releasePointer(); // it was granted too late
    if (!wasLocked || view.pointerLocked || view.paused || view.host.isSecondPress()) return;
    view.pause();
    view.host.rememberPress(); // the browser keeps the Escape that frees the pointer for itself, but not its second half
  }

  private drag(event: PointerEvent): void {
    const { view } = this;
    // A second mouse button sends no press or release of its own.
    if (event.pointerType === "mouse" && event.button >= 0) this.changeButtons(event);
    if (view.paused || view.pointerLocked) return;
    const { pointerId, clientX, clientY } = event;
    const last =
      pointerId === view.lookPointer ? view.previous : pointerId === view.firePointer ? view.firePrevious : undefined;
    if (!last) return;
    view.look(clientX - last.x, clientY - last.y, event.pointerType !== "mouse");
    last.x = clientX;
    last.y = clientY;
  }

  private changeButtons(event: PointerEvent): void {
    const isDown = event.buttons & (event.button === rightButton ? 2 : 1);
    if (isDown && event.target === this.lookLayer) this.pressView(event);
    else if (!isDown && event.button === leftButton) this.view.firing = false;
  }

  private liftPointer({ pointerId, pointerType, button }: PointerEvent): void {
    const { view } = this;
    if (pointerId === view.lookPointer) {
      view.lookPointer = undefined;
      view.firing = view.firePointer !== undefined;
    }
    if (pointerType === "mouse" && button === leftButton) view.firing = false;
  }

  private bindFireButton(signal: AbortSignal): void {
    const { view, fireButton } = this;
    fireButton.addEventListener(
      "pointerdown",
      (event) => {
        if (!this.isReady || view.firePointer !== undefined) return;
        event.preventDefault();
        view.firePointer = event.pointerId;
        view.firePrevious.x = event.clientX;
        view.firePrevious.y = event.clientY;
        view.firing = view.triggerPulled = true;
        fireButton.setPointerCapture(event.pointerId);
      },
      { signal },
    );
    const release = ({ pointerId }: PointerEvent) => {
      if (pointerId !== view.firePointer) return;
      view.firePointer = undefined;
      view.firing = false;
    };
    for (const type of releaseEvents) fireButton.addEventListener(type, release, { signal });
  }

  private bindStick(): void {
    const { view, room } = this;
    const element = findIn(room.root, ".breach-stick");
    const stick = new Stick(element, (push) => Object.assign(view.move, push), knobReach);
    onThumb(element, (event) => view.paused || stick.start(event));
  }

  private pressKey(event: KeyboardEvent): void {
    const { view, room } = this;
    const { repeat } = event;
    const code = placeOf(event);
    if (view.paused && code === "Tab") {
      event.stopImmediatePropagation();
      trapFocus(room.dialog, event);
      return;
    }
    if (view.paused && !closingKeys.includes(code)) return;
    event.stopImmediatePropagation();
    const action = actionKeys[code];
    if (action || heldKeys.includes(code)) event.preventDefault();
    if (action && !repeat) view.action(action);
    if (code === "Space" && !repeat) view.triggerPulled = true;
    view.keys.add(code);
    this.catchMouse();
  }

  private liftKey(event: KeyboardEvent): void {
    releaseKey(this.view.keys, event);
    if (placeOf(event) !== "Escape") return;
    event.preventDefault(); // Chromium would free the mouse all the same
    this.catchMouse();
  }
}
