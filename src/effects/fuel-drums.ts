import { Group } from "three";
import type { FuelDrum } from "../combat/fuel-drums";
import { notBuilt } from "../core/not-built";

/** The fuel drums and their warning rings. */
export class TacticalFuelDrums {
  readonly root = new Group();

  update(drums: readonly FuelDrum[], reduced: boolean, threats?: ReadonlySet<number>): void {
    notBuilt("TacticalFuelDrums.update");
  }

  diagnostics(): object {
    return notBuilt("TacticalFuelDrums.diagnostics", {});
  }
}
