import type { Enemy } from "../combat/enemy";
import type { CombatBeat } from "../combat/finishers";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { WeaponKind } from "../core/tables";
import type { BattlefieldGraphics } from "./graphics";

export function finisherProtection(this: BattlefieldGraphics, run: RunState): CombatBeat | undefined {
  return notBuilt("finisherProtection", undefined);
}

export function alleyAmbushPoint(
  this: BattlefieldGraphics,
  run: RunState,
  free: (point: Point) => boolean,
  routeClear: (a: Point, b: Point) => boolean,
): Point | undefined {
  return notBuilt("alleyAmbushPoint", undefined);
}

export function combatBeat(
  this: BattlefieldGraphics,
  run: RunState,
  enemy: Enemy,
  visible: (a: Point, b: Point) => boolean,
  forcedWeapon?: WeaponKind,
): boolean {
  return notBuilt("combatBeat", false);
}

export function finisherImpact(this: BattlefieldGraphics): WeaponKind | undefined {
  return notBuilt("finisherImpact", undefined);
}
