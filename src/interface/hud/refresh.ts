import { notBuilt } from "../../core/not-built";
import type { RunState } from "../../core/run-state";
import type { ScreenPoint } from "../../core/services/graphics";
import type { GameUi } from "../ui";

export function update(this: GameUi, run: RunState, vehicleLabel: string | null, dt: number): void {
  notBuilt("ui.update");
}

export function updateSupport(
  this: GameUi,
  run: RunState,
  heliTime: number,
  planeTime: number,
  relay?: ScreenPoint,
): void {
  notBuilt("ui.updateSupport");
}
