import { Group } from "three";
import { notBuilt } from "../core/not-built";
import type { Blast } from "../core/run-state";

/** Target rings and falling bombs of an air strike. */
export class AirstrikeMarkers {
  readonly root = new Group();

  update(blasts: readonly Blast[], reduced: boolean): void {
    notBuilt("AirstrikeMarkers.update");
  }
}
