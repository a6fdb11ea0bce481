import type { WrackfenGame } from "../../core/game";
import type { WeaponKind } from "../../core/tables";
import { ammoHeld, heldWeapon } from "./loadout";

/** Cycling leaves them out: only the reserve brings one back to hand. */
export const meleeFinds: readonly WeaponKind[] = ["chainsaw", "sword", "mace", "axe"];

/** The rack counts the rounds; the reserve only holds a copy. */
export function syncReserveAmmo(game: WrackfenGame): void {
  game.secondaryAmmo = game.state.weaponRack?.[game.secondaryWeapon] ?? game.secondaryAmmo;
}

/** A melee find that has left the hands waits in the reserve, unless another one lies there. */
export function keepFind(game: WrackfenGame, weapon: WeaponKind): void {
  const { state: run, secondaryWeapon, secondaryAmmo } = game;
  const inHand = heldWeapon(run.player);
  const rounds = ammoHeld(run, weapon);
  if (!meleeFinds.includes(weapon) || weapon === inHand || rounds === 0) return;
  if (meleeFinds.includes(secondaryWeapon) && secondaryWeapon !== inHand && secondaryAmmo > 0) return;
  game.secondaryWeapon = weapon;
  game.secondaryAmmo = rounds;
}

/**
 * After a building, where the hero could draw all that he carries. If he holds the reserve weapon, it has changed places with
 * the one that he came in with. A blade takes a gun's place, since cycling still finds the gun; a blade in his hand is left
 * the place for when he puts it away.
 */
export function settleReserve(game: WrackfenGame): void {
  const { state: run } = game;
  const { weapon, previousWeapon: brought } = run.player;
  syncReserveAmmo(game);
  if (game.secondaryWeapon === weapon) {
    game.secondaryWeapon = brought;
    game.secondaryAmmo = ammoHeld(run, brought);
  }
  keepFind(game, brought);
  if (meleeFinds.includes(weapon)) return;
  for (const find of meleeFinds) keepFind(game, find);
}
