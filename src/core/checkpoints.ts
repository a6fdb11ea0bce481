import type { WrackfenGame } from "./game";
import { notBuilt } from "./not-built";
import type { RunState } from "./run-state";

export function saveCheckpoint(this: WrackfenGame): boolean {
  return notBuilt("saveCheckpoint", false);
}

export function continueRun(this: WrackfenGame): void {
  notBuilt("continueRun");
}

export function restoreRun(this: WrackfenGame, run: RunState, reposition = true): void {
  notBuilt("restoreRun");
}
