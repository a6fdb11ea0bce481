import type { WrackfenGame } from "../game";

/** What one action does. A command that isn't allowed now does nothing. */
export type Command = (game: WrackfenGame, value?: string) => void;

/** The command, accepted only while `allowed` holds. */
export function when(allowed: (game: WrackfenGame) => boolean, command: Command): Command {
  return (game, value) => {
    if (allowed(game)) command(game, value);
  };
}

export function isPaused({ state }: WrackfenGame): boolean {
  return state.phase === "paused";
}

export function isPausedInEarnest(game: WrackfenGame): boolean {
  return isPaused(game) && !game.practice;
}

export function isBetweenRuns({ state: { phase } }: WrackfenGame): boolean {
  return phase === "ready" || phase === "dead" || phase === "victory";
}

/** The divine rescue or the reunion has the stage, and the hero takes no orders. */
export function isHeroHeld({ state, divineControlsLocked }: WrackfenGame): boolean {
  return divineControlsLocked || Boolean(state.wardenFinale?.reunion);
}

/** Not a number for a blank text, which `Number` would read as 0. */
export function parseNumber(text = ""): number {
  return text.trim() === "" ? Number.NaN : Number(text);
}
