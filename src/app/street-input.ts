import type { ActionCallback, ActionName } from "../core/commands/actions";
import type { Point } from "../core/geometry";
import type { GameSettings } from "../core/saves/settings";
import type { InputService } from "../core/services/input";
import { keepGesture, keepTouches, placeOf, releaseEvents, releaseKey, trackpadGestures } from "../interface/presses";
import { forgetThumb, inSimpleStickZone, onThumb, placeSimpleStick, Stick } from "../interface/stick";
import { page } from "./page";

const keyMap: Partial<Record<string, Partial<Record<GameSettings["controlMode"], ActionName>>>> = {
  KeyN: { advanced: "lure", simple: "lure" },
  Escape: { advanced: "pause", simple: "pause" },
  KeyP: { advanced: "pause", simple: "pause" },
  Space: { advanced: "dodge", simple: "context" },
  KeyE: { advanced: "vehicle", simple: "context" },
  KeyF: { advanced: "transitioner", simple: "context" },
  KeyH: { advanced: "helicopter", simple: "helicopter" },
  KeyJ: { advanced: "plane", simple: "plane" },
  KeyG: { advanced: "grenade" },
  KeyB: { advanced: "bomb" },
  KeyQ: { advanced: "secondary" },
  Digit1: { advanced: "rifle" },
  Digit2: { advanced: "secondary" },
  Digit3: { advanced: "transitioner" },
};

const moveKeys = {
  up: ["KeyW", "ArrowUp"],
  down: ["KeyS", "ArrowDown"],
  left: ["KeyA", "ArrowLeft"],
  right: ["KeyD", "ArrowRight"],
} as const;

const scrollKeys = ["Space", "ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight"];
/** In a fight none of them may save the page, begin a search or set a bookmark because Ctrl or the command key is down too. */
const fightKeys = [...Object.keys(keyMap), ...Object.values(moveKeys).flat()];

const rightButton = 2;

/** Where a touch on the street summons a stick, in shares of the window. */
const touchZones = { top: 0.48, left: 0.38, right: 0.62 } as const;
const aimThreshold = 0.02; // share of a full push

function isPlaying(): boolean {
  return document.body.dataset.phase === "playing" && !page.filmShowing;
}

/** Form fields keep every key; outside play, Space belongs to whatever control has the focus. */
function belongsToControl({ target }: KeyboardEvent, code: string): boolean {
  if (!(target instanceof Element)) return false;
  if (target.matches("input, select, textarea")) return true;
  return code === "Space" && !isPlaying() && target.closest("button, summary, a[href], audio, [tabindex]") !== null;
}

/**
 * A fight keeps these from the browser. Alt alone and F10 lead into its menu, and Firefox's takes every key without a word: the
 * hero would run on, and nothing could stop him. `/` and `'` begin a search in Firefox, which pauses the fight; on a French
 * keyboard one of them lies beside the 3.
 */
const browserKeys = ["Alt", "F10", "/", "'"];

function keepFromBrowser(event: KeyboardEvent): void {
  if (browserKeys.includes(event.key) && isPlaying()) event.preventDefault();
}

function isOnStreet(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest("#game") !== null;
}

/** Keyboard, mouse and touch in the street. The interface must have put up its sticks and fire button before. */
export class StreetInput implements InputService {
  readonly mouse = {
    x: innerWidth / 2,
    y: innerHeight / 2,
    active: false,
    held: false,
    clicked: false, // since the street last moved: a click can be shorter than a frame
    get down() {
      return this.held || this.clicked;
    },
  };
  readonly aim = { x: 0, z: 0, active: false };
  private readonly move: Point = { x: 0, z: 0 };
  private readonly sum: Point = { x: 0, z: 0 };
  private readonly keys = new Set<string>();
  private readonly fireButton = document.getElementById("fire-button");
  private fireFinger: number | undefined; // the pointer on it
  private fireTapped = false; // since the street last moved
  private readonly moveStick = this.bindStick("move-stick", (push) => Object.assign(this.move, push));
  private readonly aimStick = this.bindStick("aim-stick", (push) => {
    Object.assign(this.aim, push);
    this.aim.active = Math.hypot(push.x, push.z) > aimThreshold;
  });

  constructor(
    private readonly action: ActionCallback,
    private readonly settings: GameSettings,
  ) {
    addEventListener("keydown", (event) => this.press(event));
    addEventListener("keyup", (event) => releaseKey(this.keys, event));
    for (const type of ["keydown", "keyup"] as const) addEventListener(type, keepFromBrowser, true);
    addEventListener("blur", () => this.reset());
    this.bindMouse();
    this.bindFireButton();
    keepTouches(document.querySelectorAll("#game, #ui .stick, #fire-button"));
    for (const type of ["pointerup", "pointercancel"] as const) addEventListener(type, forgetThumb);
    const street = document.getElementById("game");
    if (!street) return;
    onThumb(street, (event) => {
      if (event.pointerType === "touch") this.summonStick(event);
      else if (event.pointerType === "mouse" && event.button === 0) this.mouse.held = this.mouse.clicked = true;
    });
  }

  /** The same object at every reading. */
  get direction(): Point {
    const x = this.move.x + this.held("right") - this.held("left");
    const z = this.move.z + this.held("down") - this.held("up");
    const excess = Math.max(1, Math.hypot(x, z));
    this.sum.x = x / excess;
    this.sum.z = z / excess;
    return this.sum;
  }

  get firing(): boolean {
    return this.mouse.down || this.aim.active || this.fireFinger !== undefined || this.fireTapped;
  }

  reset(): void {
    this.keys.clear();
    this.mouse.held = false;
    this.holdFire(undefined);
    this.endClick();
    this.moveStick?.release();
    this.aimStick?.release();
  }

  endClick(): void {
    this.mouse.clicked = this.fireTapped = false;
  }

  private held(way: keyof typeof moveKeys): number {
    const codes = moveKeys[way];
    return this.keys.has(codes[0]) || this.keys.has(codes[1]) ? 1 : 0;
  }

  private press(event: KeyboardEvent): void {
    const code = placeOf(event);
    if (page.filmShowing || belongsToControl(event, code)) return;
    if ((isPlaying() ? fightKeys : scrollKeys).includes(code)) event.preventDefault();
    const name = keyMap[code]?.[this.settings.controlMode];
    if (name && !event.repeat) this.action(name);
    this.keys.add(code);
  }

  private bindMouse(): void {
    const { mouse } = this;
    addEventListener("pointermove", ({ pointerType, clientX, clientY, button, buttons, target }) => {
      if (pointerType !== "mouse") return;
      mouse.x = clientX;
      mouse.y = clientY;
      mouse.active = true;
      // While one button is down, the press and the release of another come as moves.
      if (button !== 0) return;
      mouse.held = (buttons & 1) === 1 && isOnStreet(target);
      mouse.clicked ||= mouse.held;
    });
    for (const type of ["pointerup", "pointercancel"] as const) {
      addEventListener(type, ({ pointerType }) => {
        if (pointerType === "mouse") mouse.held = false;
      });
    }
    addEventListener("contextmenu", (event) => event.preventDefault());
    // Anywhere, since the mouse may lie above a button.
    for (const gesture of trackpadGestures) {
      addEventListener(gesture, (event) => isPlaying() && keepGesture(event), { passive: false });
    }
    // A side button that is let go would leave the page. In a building, or beside another button, no `mouseup` tells of it.
    for (const type of ["mouseup", "pointerup", "pointermove"] as const) {
      addEventListener(type, (event) => {
        if (event.button > rightButton && isPlaying()) event.preventDefault();
      });
    }
  }

  /** The browser doesn't count a button as pressed whose touches are kept from it, so a class shows it. */
  private holdFire(finger: number | undefined): void {
    this.fireFinger = finger;
    this.fireButton?.classList.toggle("engaged", finger !== undefined);
  }

  private bindFireButton(): void {
    const button = this.fireButton;
    button?.addEventListener("pointerdown", (event) => {
      event.preventDefault();
      if (this.fireFinger !== undefined) return;
      button.setPointerCapture(event.pointerId);
      this.holdFire(event.pointerId);
      this.fireTapped = true;
    });
    for (const type of releaseEvents) {
      button?.addEventListener(type, ({ pointerId }) => {
        if (pointerId === this.fireFinger) this.holdFire(undefined);
      });
    }
  }

  private bindStick(id: string, onPush: (push: Point) => void): Stick | undefined {
    const element = document.getElementById(id);
    if (!element) return;
    const stick = new Stick(element, onPush);
    onThumb(element, (event) => isPlaying() && stick.start(event));
    return stick;
  }

  private summonStick(event: PointerEvent): void {
    const { touchMode, controlMode, leftHanded } = this.settings;
    const { clientX, clientY } = event;
    if (touchMode !== "floating" || !isPlaying() || clientY < touchZones.top * innerHeight) return;
    if (controlMode === "advanced") {
      this.stickOnSide(clientX / innerWidth)?.start(event, (wanted) => wanted);
    } else if (inSimpleStickZone(clientX, clientY, innerWidth, innerHeight, leftHanded)) {
      this.moveStick?.start(event, ({ x, y }, dock) =>
        placeSimpleStick(x, y, dock, innerWidth, innerHeight, leftHanded),
      );
    }
  }

  /** The middle of the window has none. */
  private stickOnSide(across: number): Stick | undefined {
    if (across >= touchZones.left && across <= touchZones.right) return;
    const onLeft = across < touchZones.left;
    return onLeft === this.settings.leftHanded ? this.aimStick : this.moveStick;
  }
}
