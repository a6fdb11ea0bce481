import type { Object3D } from "three";
import type { WeaponKind } from "../../core/tables";
import type { InteriorEnemy } from "../../interior/record";

/** The infected inside a building, drawn with the street's bodies. */
export interface InteriorCast {
  readonly root: Object3D;
  update(enemies: readonly InteriorEnemy[], dt: number): void;
  dispose(): void;
}

/** The street's finisher, lent to a building until `release`. */
export interface BorrowedFinisher {
  readonly root: Object3D;
  /** True when it shows the killed enemy. */
  begin(enemy: InteriorEnemy, weapon: WeaponKind): boolean;
  update(dt: number, reducedMotion: boolean): void;
  clear(): void;
  release(): void;
}
