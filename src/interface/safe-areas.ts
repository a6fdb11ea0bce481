import type { SafeAreaBox } from "../core/services/graphics";

// biome-ignore format: a list of names
const hudSelectors = [
  ".vitals", ".map-panel", ".wave-readout", ".top-actions", ".loadout", "#rescue-guide", "#boss-hud", ".left-controls",
  ".right-controls", "#simple-action", ".ability-bar", "#combat-caption", "#divine-cue", "#warden-arrival",
  "#kill-reward", "#phone-stock",
  "#grenade-button", "#bomb-button", // for two thumbs they stand outside their bar
];
const boxMargin = 6; // px, on every side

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
