import type { SafeAreaBox, ScreenPoint } from "../../core/services/graphics";
import { setStyleIfChanged } from "../writers";

// All in px from the window's edges.
const pointerBox = { side: 60, top: 132, lowTop: 94, bottom: 140 } as const;
const safeView = { side: 30, top: 48, bottom: 65 } as const;
const lowWindow = 500;
const pointerReach = { x: 20, y: 28 } as const; // px from a pointer's middle to its own edges
const heroRoom = 70; // px: no pointer's middle comes nearer to the hero
const slideSteps = 4;
const leastOffset = 0.001;

interface EdgePointer extends ScreenPoint {
  angle: number;
  inside: boolean; // the point itself is in plain view
}

/** Where a pointer to this point stands: on the way from the hero, and wholly below the messages. */
export function edgePointer(
  x: number,
  y: number,
  width: number,
  height: number,
  hero: ScreenPoint = { x: width / 2, y: height / 2 },
): EdgePointer {
  const dx = x - hero.x;
  const dy = y - hero.y;
  const top = (height < lowWindow ? pointerBox.lowTop : pointerBox.top) + pointerReach.y;
  const furthest = Math.min(
    1,
    (dx < 0 ? hero.x - pointerBox.side : width - pointerBox.side - hero.x) / Math.max(leastOffset, Math.abs(dx)),
    (dy < 0 ? hero.y - top : height - pointerBox.bottom - hero.y) / Math.max(leastOffset, Math.abs(dy)),
  );
  const scale = Math.max(furthest, heroRoom / Math.max(leastOffset, Math.hypot(dx, dy)));
  return {
    x: hero.x + dx * scale,
    y: hero.y + dy * scale,
    angle: Math.atan2(dy, dx),
    inside: x > safeView.side && x < width - safeView.side && y > safeView.top && y < height - safeView.bottom,
  };
}

/**
 * Moves a pointer off the panels at the sides, along the window's diagonals: it slides round corners and never hops. Between two
 * panels that leave it no room each step brings it nearer to the middle, so it comes out beside them.
 */
export function besidePanels(pointer: ScreenPoint, panels: readonly SafeAreaBox[], hero = windowCentre()): ScreenPoint {
  const centre = windowCentre();
  const place = { x: pointer.x / centre.x - 1, y: 1 - pointer.y / centre.y }; // as the panels are measured
  for (let step = 0; step < slideSteps; step++)
    for (const panel of panels) slideOff(place, panel, centre, 1 - hero.y / centre.y);
  return { x: (1 + place.x) * centre.x, y: (1 - place.y) * centre.y };
}

function slideOff(place: ScreenPoint, panel: SafeAreaBox, centre: ScreenPoint, heroY: number): void {
  const isAcross = Math.abs(panel.x) < panel.w; // the window's middle, such as a subtitle
  const side = Math.sign(isAcross ? panel.x - place.x : panel.x);
  const end = Math.sign(panel.y);
  const covered = Math.min(
    panel.w + pointerReach.x / centre.x - (panel.x - place.x) * side,
    panel.h + pointerReach.y / centre.y - (panel.y - place.y) * end,
  );
  if (covered <= 0) return;
  if (!isAcross) place.x -= covered * side;
  const room = isAcross ? Math.max(0, (place.y - heroY) * end - heroRoom / centre.y) : covered;
  place.y -= Math.min(covered, room) * end;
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
