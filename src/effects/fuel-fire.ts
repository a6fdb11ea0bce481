import { Group } from "three";
import type { Enemy } from "../combat/enemy";
import type { FuelDrum } from "../combat/fuel-drums";
import type { FirePatch } from "../combat/ground-fire";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";

/** Burning drums, ground and enemies, and fireballs. */
export class FuelFire {
  readonly root = new Group();

  setState(drums: readonly FuelDrum[], patches: readonly FirePatch[], lowQuality: boolean, reduced: boolean): void {
    notBuilt("FuelFire.setState");
  }

  burn(enemy: Enemy): void {
    notBuilt("FuelFire.burn");
  }

  explode(x: number, z: number, landings: readonly Point[]): void {
    notBuilt("FuelFire.explode");
  }

  update(dt: number): void {
    notBuilt("FuelFire.update");
  }

  clear(): void {
    notBuilt("FuelFire.clear");
  }

  diagnostics(): object {
    return notBuilt("FuelFire.diagnostics", {});
  }
}
