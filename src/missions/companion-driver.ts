import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";

export function updateCompanion(this: WrackfenGame, dt: number): void {
  notBuilt("updateCompanion");
}
