import type { WrackfenGame } from "../core/game";
import { burnGround } from "./ground-fire";

const deathsShownPerStep = 4;

/** Burns the enemies who stand in a fire patch, silently and with few death effects however many fall. */
export function stepGroundFire(game: WrackfenGame, dt: number): void {
  if (game.state.phase !== "playing") return;
  let deathsShown = 0;
  burnGround(
    game.state,
    dt,
    (from, to) => game.fuelSight(from, to),
    (enemy, amount, patch) => {
      const lethal = enemy.hp <= amount;
      game.damageEnemy(enemy, amount, false, false, true, false, false, patch);
      game.graphics.burnEnemy(enemy);
      if (lethal && enemy.hp <= 0 && deathsShown++ < deathsShownPerStep) game.graphics.death(enemy, false);
    },
  );
}
