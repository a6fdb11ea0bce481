import type { Object3D } from "three";
import { notBuilt } from "../../core/not-built";

export function advanceSawChain(chain: Object3D, dt: number, cutting: boolean, reduced = false): void {
  notBuilt("advanceSawChain");
}

export function animateWeaponAction(model: Object3D, recoil: number, reload = 0, reduced = false): void {
  notBuilt("animateWeaponAction");
}

/** Draws the saber's blade out. */
export class SaberMotion {
  bind(model: Object3D): void {
    notBuilt("SaberMotion.bind");
  }

  update(dt: number, reduced = false): void {
    notBuilt("SaberMotion.update");
  }

  clear(): void {
    notBuilt("SaberMotion.clear");
  }
}
