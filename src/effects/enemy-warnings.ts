/*
 * Holds a group and two lists, for sprites and for textures, all of them empty at construction.
 * Each method only passes its own name to `notBuilt`, and `update` reads none of its arguments.
 */
import { type Camera, Group, type Sprite, type Texture } from "three";
import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";
import type { SafeAreaBox } from "../core/services/graphics";
import type { WardenRecoveryMission } from "../missions/recovery";

/** Labels, bars and danger marks of the special enemies. */
export class SpecialEnemyWarnings {
  readonly root = new Group();
  /**
   * `readonly` fixes the array itself, not its contents, so a reference to it stays valid.
   */
  readonly labelSprites: Sprite[] = [];
  readonly labelTextures: Texture[] = [];

  update(
    enemies: readonly Enemy[],
    camera: Camera,
    hero: Point,
    compact: boolean,
    recovery: WardenRecoveryMission | undefined,
    dt = 0,
    reduced = false,
    safeAreas: readonly SafeAreaBox[] = [],
  ): void {
    notBuilt("SpecialEnemyWarnings.update");
  }

  clear(): void {
    notBuilt("SpecialEnemyWarnings.clear");
  }

  diagnostics(): object {
    return notBuilt("SpecialEnemyWarnings.diagnostics", {});
  }
}
