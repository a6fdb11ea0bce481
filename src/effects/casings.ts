import { Mesh } from "three";
import { notBuilt } from "../core/not-built";
import type { WeaponKind } from "../core/tables";

/** Spent casings. */
export class WeaponCasings {
  readonly mesh = new Mesh();

  emit(weapon: WeaponKind, x: number, z: number, angle: number, lowQuality: boolean, reduced: boolean): boolean {
    return notBuilt("WeaponCasings.emit", false);
  }

  update(dt: number, reduced: boolean): void {
    notBuilt("WeaponCasings.update");
  }

  clear(): void {
    notBuilt("WeaponCasings.clear");
  }

  diagnostics(): object {
    return notBuilt("WeaponCasings.diagnostics", {});
  }
}
