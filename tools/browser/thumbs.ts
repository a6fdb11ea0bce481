import { setTimeout as sleep } from "node:timers/promises";
import type { CDPSession, Page } from "playwright-core";
import type { ThumbOrder } from "../../tests/page-bot";

const thumbConfig = { stickThrow: 44, longestTurn: 150 } as const; // px
/** Where the right thumb turns the view, in shares of the window. */
const lookAt = { x: 0.6, y: 0.45 } as const;

interface Finger {
  id: number;
  x: number; // px
  y: number;
}

/** Two thumbs on the glass, by real touch events. The left one stays there when a menu opens under it. */
export class Thumbs {
  private left: Finger | undefined;
  private stick: { name: string; x: number; y: number } | undefined; // what the left thumb holds, and its centre

  constructor(
    private readonly page: Page,
    private readonly screen: CDPSession,
  ) {}

  private touch(type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: Finger[]): Promise<unknown> {
    return this.screen.send("Input.dispatchTouchEvent", { type, touchPoints });
  }

  private async centreOf(selector: string): Promise<{ x: number; y: number } | undefined> {
    const control = this.page.locator(selector).filter({ visible: true }).first();
    const box = (await control.count()) > 0 ? await control.boundingBox() : null;
    return box ? { x: box.x + box.width / 2, y: box.y + box.height / 2 } : undefined;
  }

  async lift(): Promise<void> {
    if (this.left) await this.touch("touchEnd", this.left);
    this.left = this.stick = undefined;
  }

  /** The right thumb taps while the left one rests where it was last, or else in a corner. */
  async tap(selector: string): Promise<void> {
    const centre = await this.centreOf(selector);
    if (!centre) return;
    if (!this.left) {
      this.left = { id: 0, x: 4, y: (this.page.viewportSize()?.height ?? 0) - 4 };
      await this.touch("touchStart", this.left);
    }
    const right = { id: 1, ...centre };
    // At once: a slow page would answer the first only after the time that a tap may take.
    await Promise.all([this.touch("touchStart", this.left, right), this.touch("touchEnd", right)]);
  }

  /** One finger taps the same place twice, whatever the first tap brings there. */
  async tapTwice(selector: string, pause: number): Promise<void> {
    await this.lift();
    const centre = await this.centreOf(selector);
    if (!centre) return;
    const tap = () => {
      const finger = { id: 0, ...centre };
      return Promise.all([this.touch("touchStart", finger), this.touch("touchEnd")]);
    };
    await Promise.all([tap(), sleep(pause).then(tap)]);
  }

  /** Shares of the stick's reach, to the right and down. */
  async push(name: string, x: number, y: number): Promise<void> {
    if (this.stick?.name !== name) {
      await this.lift();
      const centre = await this.centreOf(name);
      if (!centre) return;
      this.stick = { name, ...centre };
      this.left = { id: 0, ...centre };
      await this.touch("touchStart", this.left);
    }
    const { stickThrow } = thumbConfig;
    this.left = { id: 0, x: this.stick.x + x * stickThrow, y: this.stick.y + y * stickThrow };
    await this.touch("touchMove", this.left);
  }

  /** A menu has taken the stick away: it must be touched anew, though the thumb is still there. */
  loseStick(): void {
    this.stick = undefined;
  }

  async follow({ stick, push, turn, tap }: ThumbOrder): Promise<void> {
    if (tap) return this.tap(tap);
    await this.push(stick, push.x, push.z);
    if (turn && this.left) await this.turn(this.left, turn);
  }

  private async turn(left: Finger, { x, z, firing }: NonNullable<ThumbOrder["turn"]>): Promise<void> {
    const { width = 0, height = 0 } = this.page.viewportSize() ?? {};
    const begin = (firing && (await this.centreOf(".breach-fire"))) || { x: lookAt.x * width, y: lookAt.y * height };
    const clamp = (way: number) => Math.max(-thumbConfig.longestTurn, Math.min(thumbConfig.longestTurn, way));
    const right = { id: 1, ...begin };
    await this.touch("touchStart", left, right);
    Object.assign(right, { x: begin.x + clamp(x), y: begin.y + clamp(z) });
    await this.touch("touchMove", left, right);
    await this.touch("touchEnd", right);
  }
}
