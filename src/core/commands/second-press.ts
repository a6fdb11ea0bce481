import type { WrackfenGame } from "../game";

const doublePress = 500; // ms

/** What a press has done that the same key's next press would undo. */
export interface Turn {
  of: "ride" | "pause" | "resume"; // a ride is taken or left, or a building left
  over: number; // ms on the page's clock, from which the next press counts again
}

export function rememberTurn(game: WrackfenGame, of: Turn["of"]): void {
  game.lastTurn = { of, over: Infinity };
}

/** A slow machine may show it only long after the press, and the second half was made before that. */
export function turnIsShown({ lastTurn, page }: WrackfenGame): void {
  if (lastTurn?.over === Infinity) lastTurn.over = page.now() + doublePress;
}

/**
 * A trembling hand presses a key twice: that must not throw away the ride just taken, lead back into the building or end the
 * pause.
 */
export function isSecondPress({ lastTurn, page }: WrackfenGame, of: Turn["of"]): boolean {
  return lastTurn?.of === of && page.now() < lastTurn.over;
}
