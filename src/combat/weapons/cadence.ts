import type { WrackfenGame } from "../../core/game";
import { fixedStep, timerRounding } from "../../core/run-state";

/**
 * Seconds from a shot to the next. Every wait ends with a whole step, so a shot comes a little late; `left` is what its own
 * wait had left then, at most 0. With an upgrade the next wait is shorter by that, or one that saves less than a whole step
 * would change nothing. A trigger that was pulled a step later or more has let the time go. An interval of whole steps is
 * kept: their sum may miss it by a hair, which would cost the plasma repeater every seventh shot.
 */
export function shotInterval(interval: number, fireRate: number, left: number): number {
  const isLate = fireRate > 1 && left < 0 && left > -fixedStep;
  return Math.max(0, interval / fireRate - timerRounding + (isLate ? left : 0));
}

export function awaitNextShot(game: WrackfenGame, interval: number): void {
  game.shotTimer = shotInterval(interval, game.state.upgrades.fireRate, game.shotTimer);
}
