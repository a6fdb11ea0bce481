import type { Point } from "../geometry";

/** What the player holds down; single presses arrive as actions. */
export interface InputService {
  /** On the screen (z is down), at most 1 long. */
  readonly direction: Point;
  readonly firing: boolean;
  /** Window pixels; active once the mouse has moved. */
  readonly mouse: { x: number; y: number; active: boolean; down: boolean };
  /** The aim stick, on the screen. */
  readonly aim: Point & { active: boolean };
  /** Lets go of everything held. */
  reset(): void;
  /** The street has moved on: a click that was over before that no longer fires. */
  endClick(): void;
}
