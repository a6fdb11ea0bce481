import { Group } from "three";
import { notBuilt } from "../core/not-built";

/** Rings that spread on the ground. */
export class TacticalRings {
  readonly root = new Group();
  count = 0;

  emit(x: number, z: number, radius: number, color: number, life: number, subtle = false): boolean {
    return notBuilt("TacticalRings.emit", false);
  }

  update(dt: number): void {
    notBuilt("TacticalRings.update");
  }

  clear(): void {
    notBuilt("TacticalRings.clear");
  }
}
