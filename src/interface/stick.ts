import { clampNumber, type Point } from "../core/geometry";
import { releaseEvents } from "./presses";

const stickConfig = {
  deadZone: 0.13, // of the radius: no thumb lies quite still
  travel: 0.35, // the radius, as a share of the element's width
  edge: 4, // px kept free around a floating stick
  top: 0.5, // share of the window's height above which it never floats
} as const;

/** The corner that the simple controls' one stick stays in, in shares of the window. */
const simpleZone = { top: 0.65, width: 0.32 } as const;

type Box = Pick<DOMRect, "left" | "top" | "width" | "height">;

interface Pixel {
  x: number;
  y: number;
}

/** A push in radii, less the dead zone, and at most 1 long. */
export function stickVector(x: number, y: number): Point {
  const { deadZone } = stickConfig;
  const length = Math.hypot(x, y);
  if (!Number.isFinite(length) || length <= deadZone) return { x: 0, z: 0 };
  const scale = Math.min(1, (length - deadZone) / (1 - deadZone)) / length;
  return { x: x * scale, z: y * scale };
}

export function inSimpleStickZone(x: number, y: number, width: number, height: number, leftHanded: boolean): boolean {
  const inward = leftHanded ? width - x : x;
  return y >= simpleZone.top * height && y <= height && inward >= 0 && inward <= simpleZone.width * width;
}

function centreOf(box: Box): Pixel {
  return { x: box.left + box.width / 2, y: box.top + box.height / 2 };
}

/** Lets the stick leave its dock only inwards and upwards, and never its corner. */
export function placeSimpleStick(
  x: number,
  y: number,
  dock: Box,
  width: number,
  height: number,
  leftHanded: boolean,
): Pixel {
  const home = centreOf(dock);
  const reach = simpleZone.width * width - dock.width / 2;
  const [left, right] = leftHanded ? [Math.min(home.x, width - reach), home.x] : [home.x, Math.max(home.x, reach)];
  return {
    x: clampNumber(x, left, right),
    y: Math.min(home.y, Math.max(simpleZone.top * height + dock.height / 2, y)),
  };
}

function underThumb({ clientX, clientY }: PointerEvent, { width, height }: Box): Pixel {
  const { edge, top } = stickConfig;
  return {
    x: clampNumber(clientX, width / 2 + edge, innerWidth - width / 2 - edge),
    y: clampNumber(clientY, top * innerHeight + height / 2, innerHeight - height / 2 - edge),
  };
}

/** What came down on a stick or on the loading screen, and is still on the glass. */
const thumbs = new Set<number>();

/**
 * Tells of each press, and of a thumb that has lain on the glass since before a menu or a building opened: nobody would think of
 * lifting it first. Any other finger still belongs to what it pressed, even if that is gone.
 */
export function onThumb(element: HTMLElement, take: (event: PointerEvent) => void): void {
  element.addEventListener("pointerdown", take);
  element.addEventListener("pointermove", (event) => {
    if (event.pointerType === "touch" && thumbs.has(event.pointerId)) take(event);
  });
}

/** A thumb that is in its place before the street is there takes hold of the stick as it moves. */
export function letThumbThrough({ target, pointerId }: PointerEvent): void {
  thumbs.add(pointerId);
  if (target instanceof Element) target.releasePointerCapture(pointerId);
}

export function forgetThumb({ pointerId }: PointerEvent): void {
  thumbs.delete(pointerId);
}

/** One touch stick, held by one pointer at a time. It moves itself and its knob, the last child, by the `translate` property. */
export class Stick {
  private pointer: number | undefined;
  private centre: Pixel = { x: 0, y: 0 };
  private radius = 1; // px
  private readonly knob: HTMLElement | null;

  constructor(
    private readonly element: HTMLElement,
    private readonly onPush: (push: Point) => void,
    private readonly knobReach = 1, // in radii
  ) {
    this.knob = element.querySelector(":scope > :last-child");
    element.addEventListener("pointermove", (event) => this.follow(event));
    for (const type of releaseEvents) {
      element.addEventListener(type, (event) => {
        if (event.pointerId === this.pointer) this.release();
      });
    }
  }

  /**
   * Takes hold where the stick is docked; with `fit`, it floats to the thumb, as far as `fit` lets it. For the thumb that it was
   * taken from it is still where it was.
   */
  start(event: PointerEvent, fit?: (wanted: Pixel, dock: Box) => Pixel): void {
    if (this.pointer !== undefined) return;
    const { element } = this;
    const { pointerId } = event;
    const isBack = event.type === "pointermove" && element.hasPointerCapture(pointerId);
    const dock = element.getBoundingClientRect();
    if (dock.width === 0) {
      if (isBack) element.releasePointerCapture(pointerId); // a building has a stick of its own
      return;
    }
    event.preventDefault();
    this.pointer = pointerId;
    thumbs.add(pointerId);
    this.radius = stickConfig.travel * dock.width;
    const home = centreOf(dock);
    if (!isBack) this.centre = fit ? fit(underThumb(event, dock), dock) : home;
    element.style.translate = `${this.centre.x - home.x}px ${this.centre.y - home.y}px`;
    element.setPointerCapture(pointerId);
    element.classList.add("engaged");
    this.follow(event);
  }

  /** The thumb's moves still come here, wherever it is, so that it can take hold again. */
  release(): void {
    if (this.pointer === undefined) return;
    this.pointer = undefined;
    this.element.classList.remove("engaged");
    this.element.style.removeProperty("translate");
    this.knob?.style.removeProperty("translate");
    this.onPush({ x: 0, z: 0 });
  }

  private follow({ pointerId, clientX, clientY }: PointerEvent): void {
    if (pointerId !== this.pointer) return;
    const { centre, radius } = this;
    const push = stickVector((clientX - centre.x) / radius, (clientY - centre.y) / radius);
    const travel = this.knobReach * radius;
    this.knob?.style.setProperty("translate", `${push.x * travel}px ${push.z * travel}px`);
    this.onPush(push);
  }
}
