import { Mesh } from "three";
import { notBuilt } from "../core/not-built";

/** Scorches and stains on the ground. */
export class BattleMarks {
  readonly mesh = new Mesh();
  count = 0;

  emit(x: number, z: number, size: number, purged = false): void {
    notBuilt("BattleMarks.emit");
  }

  update(dt: number): void {
    notBuilt("BattleMarks.update");
  }

  clear(): void {
    notBuilt("BattleMarks.clear");
  }
}
