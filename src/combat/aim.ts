import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import { isHostile, vehicleTable, weaponTable } from "../core/tables";

const sightSlack = 0.5; // m by which a wall may cut the line short

export function findAim(this: WrackfenGame): void {
  notBuilt("findAim");
}

/** Something is worth a shot; with auto-aim only the aimed enemy counts. */
export function hasTarget(this: WrackfenGame): boolean {
  if (this.fuelAim) return true;
  const { player, zombies } = this.state;
  const { range } = player.vehicle ? vehicleTable[player.vehicle.kind] : weaponTable[player.weapon];
  const aimedOnly = this.simple || this.settings.autoAim;
  return zombies.some((enemy) => {
    if ((aimedOnly && enemy.id !== this.aimTarget) || !isHostile(enemy)) return false;
    const distance = Math.hypot(enemy.x - player.x, enemy.z - player.z);
    return distance < range && this.wallDistance(player.x, player.z, enemy.x, enemy.z) >= distance - sightSlack;
  });
}
