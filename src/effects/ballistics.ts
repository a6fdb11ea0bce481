import { Group } from "three";
import { notBuilt } from "../core/not-built";
import type { WeaponKind } from "../core/tables";

/** Muzzle flashes, and the marks and chips of shots that meet a wall. */
export class BallisticPresentation {
  readonly root = new Group();

  muzzle(weapon: WeaponKind, x: number, z: number, angle: number, color: number, reduced: boolean): boolean {
    return notBuilt("BallisticPresentation.muzzle", false);
  }

  wall(x: number, z: number, normalX: number, normalZ: number, lowQuality: boolean, reduced: boolean): boolean {
    return notBuilt("BallisticPresentation.wall", false);
  }

  update(dt: number, reduced: boolean): void {
    notBuilt("BallisticPresentation.update");
  }

  clear(): void {
    notBuilt("BallisticPresentation.clear");
  }

  diagnostics(): object {
    return notBuilt("BallisticPresentation.diagnostics", {});
  }
}
