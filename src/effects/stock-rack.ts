import { Group } from "three";
import type { KickRack, KickRackLayout } from "../combat/kick-rack";
import { notBuilt } from "../core/not-built";

/** The rack that a kick brings down. */
export class BreakableStockRack {
  readonly root = new Group();

  update(
    rack: KickRack | undefined,
    layout: KickRackLayout | undefined,
    warned: boolean,
    dt: number,
    reduced = false,
  ): void {
    notBuilt("BreakableStockRack.update");
  }

  diagnostics(): object {
    return notBuilt("BreakableStockRack.diagnostics", {});
  }
}
