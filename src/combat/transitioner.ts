import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { Enemy } from "./enemy";

export function shouldAutoTransition(run: RunState, threats: readonly Enemy[]): boolean {
  return notBuilt("shouldAutoTransition", false);
}

/** The fifth gear's pulse. */
export function hyperlash(this: WrackfenGame): void {
  notBuilt("hyperlash");
}
