import { planarDistance } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { isHostile } from "../../core/tables";
import { type Enemy, isComboTarget } from "../enemies/enemy";

/** A plasma hit's mark on a heavy enemy, which a rocket turns into an arc burst. */
export interface PlasmaCombo {
  target: number; // enemy id
  until: number; // run time; 0 once spent
  readyAt: number; // run time before which no new mark opens
}

export const plasmaComboConfig = { window: 4, cooldown: 12, radius: 3.5, damage: 120, targets: 3 } as const;

/** True when a mark opened; there is only ever one. */
export function startPlasmaCombo(run: RunState, enemy: Enemy): boolean {
  if (run.phase !== "playing" || run.player.vehicle || run.divinePending || !isComboTarget(enemy)) return false;
  const readyAt = run.plasmaCombo?.readyAt ?? 0;
  if (run.time < readyAt || run.time < (run.plasmaCombo?.until ?? 0)) return false;
  run.plasmaCombo = { target: enemy.id, until: run.time + plasmaComboConfig.window, readyAt };
  return true;
}

/** Spends the mark on the target and answers who takes the arc burst, the target first. */
export function plasmaComboTargets(run: RunState, target: Enemy, sight: Sight): Enemy[] {
  const mark = run.plasmaCombo;
  if (mark?.target !== target.id || mark.until <= run.time || run.phase !== "playing" || run.divinePending) return [];
  mark.until = 0;
  mark.readyAt = run.time + plasmaComboConfig.cooldown;
  const order = (enemy: Enemy) => (enemy === target ? -1 : planarDistance(target, enemy));
  return run.zombies
    .filter((enemy) => isHostile(enemy) && order(enemy) <= plasmaComboConfig.radius && sight(target, enemy))
    .sort((a, b) => order(a) - order(b))
    .slice(0, plasmaComboConfig.targets);
}
