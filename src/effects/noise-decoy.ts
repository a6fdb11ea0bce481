/*
 * Gives the thrown can a scene group of its own and an update that calls notBuilt.
 */
import { Group } from "three";
import type { Distraction } from "../combat/decoy";
import { notBuilt } from "../core/not-built";

/** The thrown can and its noise. */
export class ThrownNoiseDecoy {
  readonly root = new Group();

  update(distraction: Distraction | undefined, reduced: boolean): void {
    notBuilt("ThrownNoiseDecoy.update");
  }
}
