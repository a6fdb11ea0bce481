import { type Material, MathUtils, type Object3D } from "three";
import { angleDifference } from "../../core/geometry";
import { rod } from "../../drawing/shapes/pieces";

const mastConfig = { radius: 0.13, length: 0.56, lift: 0.45, risesFrom: 1.3, upAt: 2.2 } as const; // m; rad from straight ahead

/** Stands a hood gun on a mast that lies hidden in the body. Call it before the turret is merged. */
export function addGunMast(turret: Object3D, material: Material): void {
  turret.add(rod(material, mastConfig.radius, [0, -mastConfig.length, 0], [0, 0, 0]));
  turret.userData.mastFoot = turret.position.y;
}

/** A gun on a mast rises as it turns backwards, or it would swing through the windscreen. */
export function aimTurret(turret: Object3D, yaw: number): void {
  const { lift, risesFrom, upAt } = mastConfig;
  const { mastFoot } = turret.userData;
  turret.rotation.y = yaw;
  if (mastFoot === undefined) return;
  turret.position.y = mastFoot + lift * MathUtils.smoothstep(Math.abs(angleDifference(yaw, 0)), risesFrom, upAt);
}
