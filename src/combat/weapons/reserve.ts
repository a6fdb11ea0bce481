import type { WrackfenGame } from "../../core/game";
import type { WeaponKind } from "../../core/tables";
import { ammoHeld, heldWeapon } from "./loadout";

/** Cycling leaves them out: only the reserve brings one back to hand. */
const meleeFinds: readonly WeaponKind[] = ["chainsaw", "sword", "mace", "axe"];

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
 * After a building, where the hero could draw all that he carries. The reserve weapon and the one that he `brought` in his
 * hand have changed places as in the street. A blade left from earlier only replaces what is of no use in the reserve, and
 * leaves the place to a blade in his hand.
 */
export function settleReserve(game: WrackfenGame, brought: WeaponKind): void {
  const { state: run } = game;
  const inHand = heldWeapon(run.player);
  syncReserveAmmo(game);
  if (game.secondaryWeapon === inHand) {
    game.secondaryWeapon = brought;
    game.secondaryAmmo = ammoHeld(run, brought);
  }
  keepFind(game, brought);
  const isUseful = game.secondaryAmmo > 0 && game.secondaryWeapon !== inHand;
  if (isUseful || meleeFinds.includes(inHand)) return;
  for (const weapon of meleeFinds) keepFind(game, weapon);
}
