import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { Enemy } from "./enemy";

/** A plasma hit's mark on a heavy enemy, which a rocket turns into an arc burst. */
export interface PlasmaCombo {
  target: number; // enemy id
  until: number; // run time; 0 once spent
  readyAt: number; // run time before which no new mark opens
}

export interface ShotHit {
  enemy: Enemy;
  along: number; // m from the shot's origin
}

export const plasmaComboConfig = { window: 4, cooldown: 12, radius: 3.5, damage: 120, targets: 3 } as const;

/** Spends the mark on the target and answers who takes the arc burst. */
export function plasmaComboTargets(run: RunState, target: Enemy, sight: (from: Point, to: Point) => boolean): Enemy[] {
  return notBuilt("plasmaComboTargets", []);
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
