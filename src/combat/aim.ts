import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import { heroSees } from "../core/physics";
import { planarDistance } from "../core/run-state";
import { isHostile, vehicleTable, weaponTable } from "../core/tables";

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
    return planarDistance(player, enemy) < range && heroSees(this, enemy);
  });
}
