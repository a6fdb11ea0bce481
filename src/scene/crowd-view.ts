import { Group } from "three";
import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";
import type { WardenRecoveryMission } from "../missions/recovery";
import type { BattlefieldGraphics } from "./graphics";

/** Contact shadows, and primitive figures until the characters have loaded. The root is in the scene. */
export class CrowdView {
  readonly root = new Group();

  dropFallbackFigures(): void {
    notBuilt("CrowdView.dropFallbackFigures");
  }
}

export function renderZombies(
  this: BattlefieldGraphics,
  enemies: readonly Enemy[],
  recovery?: WardenRecoveryMission,
  recognition?: Point & { id: number; time: number },
  dt = 0,
): void {
  notBuilt("renderZombies");
}

export function hitEnemy(
  this: BattlefieldGraphics,
  enemy: Enemy,
  blunted = false,
  energy = false,
  exposed = false,
): void {
  notBuilt("hitEnemy");
}

export function death(this: BattlefieldGraphics, enemy: Enemy, energy = false): void {
  notBuilt("death");
}
