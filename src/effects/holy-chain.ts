import { Group } from "three";
import { notBuilt } from "../core/not-built";
import type { PlayerState } from "../core/run-state";

/** The rider's chain. */
export class HolyChain {
  readonly root = new Group();

  update(player: PlayerState, reduced: boolean): void {
    notBuilt("HolyChain.update");
  }

  clear(): void {
    notBuilt("HolyChain.clear");
  }

  diagnostics(): object {
    return notBuilt("HolyChain.diagnostics", {});
  }
}
