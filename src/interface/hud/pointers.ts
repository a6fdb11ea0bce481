import type { ScreenPoint } from "../../core/services/graphics";
import { setStyleIfChanged } from "../writers";

// All in px from the window's edges.
const pointerBox = { side: 60, top: 132, lowTop: 94, bottom: 140 } as const;
const safeView = { side: 30, top: 48, bottom: 65 } as const;
const lowWindow = 500;
const heroRoom = 150; // px: the nearer to the hero, the lower a pointer hangs, or in a low window it would hide him
const leastOffset = 0.001;

interface EdgePointer extends ScreenPoint {
  angle: number;
  inside: boolean; // the point itself is in plain view
  above: number; // the share of it that stands above its place: panels and messages lie beyond both limits
}

/** Where a pointer to this point stands: on the way from the centre, and clear of the HUD's rows. */
export function edgePointer(x: number, y: number, width: number, height: number): EdgePointer {
  const centreX = width / 2;
  const centreY = height / 2;
  const dx = x - centreX;
  const dy = y - centreY;
  const top = height < lowWindow ? pointerBox.lowTop : pointerBox.top;
  const bottom = height - pointerBox.bottom;
  const scale = Math.min(
    1,
    (centreX - pointerBox.side) / Math.max(leastOffset, Math.abs(dx)),
    (dy < 0 ? centreY - top : bottom - centreY) / Math.max(leastOffset, Math.abs(dy)),
  );
  const place = { x: centreX + dx * scale, y: centreY + dy * scale };
  const fall = (place.y - top) / (bottom - top); // from 0 at the upper limit to 1 at the lower one
  const away = Math.min(1, Math.hypot(place.x - centreX, place.y - centreY) / heroRoom) ** 2;
  return {
    ...place,
    above: away * fall,
    angle: Math.atan2(dy, dx),
    inside: x > safeView.side && x < width - safeView.side && y > safeView.top && y < height - safeView.bottom,
  };
}

export function windowCentre(): ScreenPoint {
  return { x: innerWidth / 2, y: innerHeight / 2 };
}

export function isOffWindow({ x, y }: ScreenPoint): boolean {
  return x < 0 || y < 0 || x > innerWidth || y > innerHeight;
}

/** For an arrow that is drawn pointing right. */
export function turnArrow(arrow: HTMLElement, angle: number): void {
  setStyleIfChanged(arrow, "rotate", `${angle.toFixed(2)}rad`);
}

export function aimArrow(arrow: HTMLElement, from: ScreenPoint, to: ScreenPoint): void {
  turnArrow(arrow, Math.atan2(to.y - from.y, to.x - from.x));
}
