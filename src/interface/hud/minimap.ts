import type { Obstacle, Roof } from "../../core/district-layout";
import { notBuilt } from "../../core/not-built";
import type { RunState } from "../../core/run-state";
import type { GameUi } from "../ui";

export function setMap(this: GameUi, obstacles: readonly Obstacle[], roofs?: readonly Roof[]): void {
  notBuilt("ui.setMap");
}

export function drawMap(this: GameUi, run: RunState): void {
  notBuilt("ui.drawMap");
}
