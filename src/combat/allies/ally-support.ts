import type { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import type { Enemy } from "../enemies/enemy";

/** What the lookout, the driver or the grid did in a step. */
export interface SupportEvent<Kind extends string> {
  kind: Kind;
  targets: Enemy[];
}

const supportConfig = {
  firstWave: 2, // index
  lastGain: 2, // the district index at which damage stops growing
  shownHits: 4, // of one blow; the rest are silent
} as const;

/** The first wave in which they help, as the player counts. */
export const supportWave = supportConfig.firstWave + 1;

/** The seconds that an ally may count in this step; none while the fight stands still. */
export function supportStep(run: RunState, dt: number): number {
  return isFighting(run) ? ruleStep(dt) : 0;
}

/** The rescue network covers a hero on foot, from the third wave on. */
export function isSupportDue(run: RunState): boolean {
  return !run.player.vehicle && run.wave >= supportConfig.firstWave;
}

export function supportDamage({ district }: RunState, ally: { damage: number; perDistrict: number }): number {
  return ally.damage + ally.perDistrict * Math.min(supportConfig.lastGain, district);
}

/** `targets` must be a list of its own, for the dead leave the run's. */
export function strikeCrowd(
  game: WrackfenGame,
  targets: readonly Enemy[],
  damage: number,
  knockback: boolean,
  from: Point,
): void {
  for (const [place, enemy] of targets.entries())
    game.damageEnemy(enemy, damage, { knockback, silent: place >= supportConfig.shownHits, from });
}
