import type { WrackfenGame } from "./game";
import { notBuilt } from "./not-built";
import type { RunRuntime, RunState } from "./run-state";

/** A copy of the game's own fields that must travel with a run. */
export function runtimeOf(game: WrackfenGame): RunRuntime {
  const { secondaryWeapon, secondaryAmmo, heliTime, planeTime, airTarget, blasts } = game;
  return {
    secondaryWeapon,
    secondaryAmmo,
    heliTime,
    planeTime,
    airTarget: { ...airTarget },
    blasts: blasts.map((blast) => ({ ...blast })),
  };
}

export function saveCheckpoint(this: WrackfenGame): boolean {
  return notBuilt("saveCheckpoint", false);
}

export function continueRun(this: WrackfenGame): void {
  notBuilt("continueRun");
}

export function restoreRun(this: WrackfenGame, run: RunState, reposition = true): void {
  notBuilt("restoreRun");
}
