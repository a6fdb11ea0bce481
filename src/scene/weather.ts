import { Group } from "three";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { BattlefieldGraphics } from "./graphics";

/** Rain, paper, ripples and street lamps, by the time of day. */
export class TownWeather {
  readonly root = new Group();

  reset(): void {
    notBuilt("TownWeather.reset");
  }

  diagnostics(): object {
    return notBuilt("TownWeather.diagnostics", {});
  }
}

export function renderTown(this: BattlefieldGraphics, run: RunState, dt: number, active: boolean): void {
  notBuilt("renderTown");
}
