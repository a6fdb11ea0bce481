import { type PerspectiveCamera, Vector3 } from "three";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";
import type { GameSettings } from "../core/settings";

/** Follows the hero and frames what matters. */
export class CombatCamera {
  readonly focus = new Vector3();
  readonly visibility = { lift: 0, alley: false };
  readonly townReveal = { strength: 0 };

  reset(): void {
    notBuilt("CombatCamera.reset");
  }

  resize(
    camera: PerspectiveCamera,
    width: number,
    height: number,
    distance: GameSettings["cameraDistance"],
    phone = false,
  ): void {
    notBuilt("CombatCamera.resize");
    camera.aspect = width / Math.max(1, height);
    camera.updateProjectionMatrix();
  }
}

export function movementVector(stickX: number, stickZ: number): Point {
  return notBuilt("movementVector", { x: stickX, z: stickZ });
}
