import { isWatched } from "../frame";
import type { WrackfenGame } from "../game";
import { type Point, planarDistance } from "../geometry";
import type { HapticKind } from "../services/haptics";

const hapticRange = { smallestBlast: 6, beyondBlast: 5, furthest: 18 } as const; // m

function inHapticRange(hero: Point, at: Point, radius: number): boolean {
  if (!Number.isFinite(radius) || radius < hapticRange.smallestBlast) return false;
  return planarDistance(hero, at) <= Math.min(hapticRange.furthest, radius + hapticRange.beyondBlast);
}

/** Shakes the device for a moment that the player is watching and that is near enough. */
export function impactVibration(this: WrackfenGame, kind: HapticKind, at?: Point, radius = 0): void {
  const { phase, player } = this.state;
  // The pulse that fells the boss has already ended the run.
  const live = phase === "playing" || (phase === "victory" && kind === "hyperlash");
  if (!live || this.practice || !isWatched(this)) return;
  if (!at || inHapticRange(player, at, radius)) this.haptics.pulse(kind);
}
