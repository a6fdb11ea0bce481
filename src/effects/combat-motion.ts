import { notBuilt } from "../core/not-built";
import type { WeaponKind } from "../core/tables";

export interface WeaponPose {
  recoil: number;
  pitch: number;
  yaw: number;
  roll: number;
  swing: number; // 0 to 1
  twist: number;
  reach: number; // m
}

/** The kick and the swing of the held weapon. */
export class CombatMotion {
  readonly pose: WeaponPose = { recoil: 0, pitch: 0, yaw: 0, roll: 0, swing: 0, twist: 0, reach: 0 };

  fire(weapon: WeaponKind): void {
    notBuilt("CombatMotion.fire");
  }

  update(dt: number, weapon: WeaponKind, reduced = false): WeaponPose {
    return notBuilt("CombatMotion.update", this.pose);
  }

  reset(): void {
    notBuilt("CombatMotion.reset");
  }
}
