import { Group } from "three";
import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";

/** The Warden's orders, drawn on the ground. */
export class WardenFlankingOrders {
  readonly root = new Group();

  update(enemies: readonly Enemy[], reduced = false): void {
    notBuilt("WardenFlankingOrders.update");
  }

  clear(): void {
    notBuilt("WardenFlankingOrders.clear");
  }

  diagnostics(): object {
    return notBuilt("WardenFlankingOrders.diagnostics", {});
  }
}
