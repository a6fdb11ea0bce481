import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Enemy } from "./enemy";

export interface ShotHit {
  enemy: Enemy;
  along: number; // m from the shot's origin
}

export class ShotLineTargets {
  /** The hostiles on a line, nearest first; valid only until the next call. */
  collect(
    enemies: readonly Enemy[],
    x: number,
    z: number,
    angle: number,
    length: number,
    width: number,
  ): readonly ShotHit[] {
    return notBuilt("ShotLineTargets.collect", []);
  }
}

export function fire(this: WrackfenGame): void {
  notBuilt("fire");
}

/** One hitscan ray from the hero; with `noProps` it passes drums and hazards and hits as energy. */
export function shootRay(
  this: WrackfenGame,
  angle: number,
  damage: number,
  range: number,
  width: number,
  pierce: boolean,
  color: number,
  sideOffset = 0,
  noProps = false,
  kitWeapon?: "rifle" | "machinegun",
): void {
  notBuilt("shootRay");
}
