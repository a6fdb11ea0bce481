/*
 * Keeps a scene group and a clock that starts at zero for its owner.
 */
import { Group } from "three";
import { notBuilt } from "../core/not-built";

/** Smoke over the street's wrecks. */
export class WreckAtmosphere {
  readonly root = new Group();
  clock = 0;

  update(dt: number, reduced: boolean, highQuality: boolean): void {
    notBuilt("WreckAtmosphere.update");
  }
}
