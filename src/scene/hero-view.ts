import { Group, Mesh, type Object3D } from "three";
import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";
import type { PlayerState } from "../core/run-state";
import type { BattlefieldGraphics } from "./graphics";
import { cameraOffset } from "./street-camera";

/** The hero as he is drawn, with his weapon and his ride. The root holds all of it and is in the scene. */
export class HeroView {
  readonly root = new Group();
  readonly player = new Group();
  readonly playerBody = new Group();
  readonly selection = new Mesh();
  readonly shield = new Mesh();
  readonly aimMarker = new Mesh();

  wearRig(rig: Object3D): void {
    notBuilt("HeroView.wearRig");
  }

  settleWeapon(): void {
    notBuilt("HeroView.settleWeapon");
  }
}

export function renderPlayer(
  this: BattlefieldGraphics,
  player: PlayerState,
  dt: number,
  movingHint: boolean,
  active = true,
  enemies: readonly Enemy[] = [],
  beatDt = dt,
): void {
  notBuilt("renderPlayer");
  this.camera.position.set(player.x, 0, player.z).add(cameraOffset);
  this.camera.lookAt(player.x, 0, player.z);
  this.camera.updateMatrixWorld();
}

export function muzzle(this: BattlefieldGraphics, color = 0xffd58b, angle?: number, eject = true): void {
  notBuilt("muzzle");
}
