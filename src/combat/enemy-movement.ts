import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";

export function moveEnemies(this: WrackfenGame, dt: number): void {
  notBuilt("moveEnemies");
}
