import type { WrackfenGame } from "../../core/game";
import { chargeGears } from "./transitioner";

/** Simple controls fire by themselves; advanced ones on the trigger, or by themselves when so set. */
export function wantsToFire(game: WrackfenGame): boolean {
  const { practice } = game;
  if (!game.simple) return game.input.firing || (!practice && game.settings.autoFire && game.hasTarget());
  return (!practice || practice.simple) && (game.state.player.weapon === "transitioner" || game.hasTarget());
}

export function stepWeapons(game: WrackfenGame, dt: number, firing: boolean): void {
  const { player } = game.state;
  if (firing && player.weapon === "transitioner" && !player.vehicle) chargeGears(game, dt);
  game.rotateLoadout(dt, firing);
  if (firing && game.shotTimer <= 0) game.fire();
}
