import type { SafeAreaBox } from "../core/services/graphics";
import type { ViewCamera } from "../core/street-view";

// biome-ignore format: a list of names
const hudSelectors = [
  ".vitals", ".map-panel", ".wave-readout", ".top-actions", ".loadout", "#rescue-guide", "#boss-hud", ".left-controls",
  ".right-controls", "#simple-action", ".ability-bar", "#combat-caption", "#divine-cue", "#warden-arrival",
  "#kill-reward", "#phone-stock",
];
const boxMargin = 6; // px, on every side
const usableScreen = { side: 0.98, top: 0.77, bottom: -0.82 } as const;
const healthBarRoom = 0.3; // m, above and below a label

type Rectangle = Pick<DOMRect, "left" | "top" | "width" | "height">;

export function safeAreaBox(rectangle: Rectangle, windowWidth: number, windowHeight: number): SafeAreaBox | undefined {
  const { left, top, width, height } = rectangle;
  const sizes = [width, height, windowWidth, windowHeight];
  if (![left, top, ...sizes].every(Number.isFinite) || sizes.some((size) => size <= 0)) return;
  return {
    x: ((left + width / 2) / windowWidth) * 2 - 1,
    y: 1 - ((top + height / 2) / windowHeight) * 2,
    w: (width + 2 * boxMargin) / windowWidth,
    h: (height + 2 * boxMargin) / windowHeight,
  };
}

export function boxesOverlap(a: SafeAreaBox, b: SafeAreaBox, margin = 0): boolean {
  return Math.abs(a.x - b.x) < a.w + b.w + margin && Math.abs(a.y - b.y) < a.h + b.h + margin;
}

function rowTimesPoint(matrix: ArrayLike<number>, row: number, x: number, y: number, z: number): number {
  return matrix[row] * x + matrix[row + 4] * y + matrix[row + 8] * z + matrix[row + 12];
}

const labelBox: SafeAreaBox = { x: 0, y: 0, w: 0, h: 0 };
const noBoxes: readonly SafeAreaBox[] = [];

/** Whether a label of this size in metres, at this point of the world, is wholly on screen and clear of the boxes. */
export function labelFits(
  camera: ViewCamera,
  x: number,
  y: number,
  z: number,
  width: number,
  height = 0.4,
  occupied = noBoxes,
): boolean {
  const view = camera.matrixWorldInverse.elements;
  const lens = camera.projectionMatrix.elements;
  const viewX = rowTimesPoint(view, 0, x, y, z);
  const viewY = rowTimesPoint(view, 1, x, y, z);
  const viewZ = rowTimesPoint(view, 2, x, y, z);
  const depth = rowTimesPoint(lens, 3, viewX, viewY, viewZ); // always 1 without perspective
  if (depth <= 0) return false;

  const halfHeightPerMetre = lens[5] / (2 * depth);
  const halfHeight = height * halfHeightPerMetre;
  labelBox.x = rowTimesPoint(lens, 0, viewX, viewY, viewZ) / depth;
  labelBox.y = rowTimesPoint(lens, 1, viewX, viewY, viewZ) / depth;
  labelBox.w = (width * lens[0]) / (2 * depth);
  labelBox.h = (height + 2 * healthBarRoom) * halfHeightPerMetre;
  return (
    Math.abs(labelBox.x) + labelBox.w < usableScreen.side &&
    labelBox.y + halfHeight < usableScreen.top &&
    labelBox.y - halfHeight > usableScreen.bottom &&
    !occupied.some((box) => boxesOverlap(labelBox, box))
  );
}

/** Where the HUD covers the street. Measuring forces a layout, so it happens only after a change. */
export class HudSafeAreas {
  private readonly elements: HTMLElement[];
  private readonly boxes: SafeAreaBox[] = [];
  private readonly resize = globalThis.ResizeObserver && new ResizeObserver(() => this.invalidate());
  private readonly visibility = globalThis.MutationObserver && new MutationObserver(() => this.invalidate());
  private dirty = true;
  private width = 0;
  private height = 0;

  constructor(root: ParentNode) {
    this.elements = [...root.querySelectorAll<HTMLElement>(hudSelectors.join())];
    for (const element of this.elements) {
      this.resize?.observe(element);
      this.visibility?.observe(element, { attributeFilter: ["hidden", "class"] });
    }
  }

  invalidate(): void {
    this.dirty = true;
  }

  /** Always the same list, refilled. */
  read(width: number, height: number): readonly SafeAreaBox[] {
    if (!this.dirty && width === this.width && height === this.height) return this.boxes;
    this.dirty = false;
    this.width = width;
    this.height = height;
    this.boxes.length = 0;
    for (const element of this.elements) {
      const box = !element.hidden && safeAreaBox(element.getBoundingClientRect(), width, height);
      if (box) this.boxes.push(box);
    }
    return this.boxes;
  }

  dispose(): void {
    this.resize?.disconnect();
    this.visibility?.disconnect();
  }
}
