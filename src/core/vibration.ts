import type { WrackfenGame } from "./game";
import { notBuilt } from "./not-built";
import type { Point } from "./run-state";

export function impactVibration(
  this: WrackfenGame,
  kind: "blast" | "hyperlash" | "divine",
  at?: Point,
  radius = 0,
): void {
  notBuilt("impactVibration");
}
