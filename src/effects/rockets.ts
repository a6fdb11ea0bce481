import { Group } from "three";
import { notBuilt } from "../core/not-built";
import type { Blast } from "../core/run-state";

/** Rockets in flight. */
export class RocketProjectiles {
  readonly root = new Group();

  update(blasts: readonly Blast[], reduced: boolean): void {
    notBuilt("RocketProjectiles.update");
  }

  clear(): void {
    notBuilt("RocketProjectiles.clear");
  }
}
