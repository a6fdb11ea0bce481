import type { WrackfenGame } from "../core/game";
import { transitionerStage } from "../core/run-state";
import { transitionerGearNames } from "../core/tables";

const gearConfig = { fullCharge: 8, hyperlashGear: 4 } as const; // s, index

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

function chargeGears(game: WrackfenGame, dt: number): void {
  const { player } = game.state;
  player.transition = Math.min(gearConfig.fullCharge, player.transition + dt);
  const gear = transitionerStage(player.transition);
  if (gear !== game.lastStage) {
    game.lastStage = gear;
    game.audio.shift(gear);
    if (gear < gearConfig.hyperlashGear) game.ui.banner(`SPEED ${gear + 1} / ${transitionerGearNames[gear]}`);
  }
  if (gear === gearConfig.hyperlashGear) game.hyperlash();
}
