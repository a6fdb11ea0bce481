import type { WrackfenGame } from "../game";
import type { ActionName } from "./actions";

export const doublePress = 500; // ms after a press has shown what it did, in which the next one means the same

/** What a press has done that the same key's next press would undo. */
export interface Turn {
  of: "ride" | "pause"; // a ride is taken or left, or a building left; a pause begins or ends, or a panel closes
  over: number; // ms on the page's clock, from which the next press counts again
}

export function rememberTurn(game: WrackfenGame, of: Turn["of"]): void {
  game.lastTurn = { of, over: Infinity };
}

/** A slow machine may show it only long after the press, and the second half was made before that. */
export function turnIsShown({ lastTurn, page }: WrackfenGame): void {
  if (lastTurn?.over === Infinity) lastTurn.over = page.now() + doublePress;
}

/** What takes such turns and undoes them. The phone's back key pauses, closes a panel or, on the start screen, leaves. */
const turning: Partial<Record<ActionName, Turn["of"]>> = {
  context: "ride",
  vehicle: "ride",
  pause: "pause",
  "exit-game": "pause",
};

/**
 * A trembling hand presses a key twice: that must not throw away the ride just taken, lead back into the building or end the
 * pause.
 */
export function isSecondPress({ lastTurn, page }: WrackfenGame, name: ActionName): boolean {
  return lastTurn !== undefined && lastTurn.of === turning[name] && page.now() < lastTurn.over;
}
