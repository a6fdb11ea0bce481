import type { RunState } from "../../core/run-state";
import { isNumberIn, isOneOf, isSetOf } from "../../core/saves/fields";

export const milestoneKills: readonly number[] = [4000, 5000, 7500, 10000];

const powerMilestones: readonly number[] = [4000, 7500];
const milestoneBoost = { damage: 1.12, fireRate: 1.1 } as const;
/** A stored run may also hold two early counts that grant nothing. */
const storedMilestones: readonly number[] = [750, 1000, ...milestoneKills];

function gain(factor: number): string {
  return `+${Math.round(100 * (factor - 1))}%`;
}

export function milestoneReward(count: number): string {
  const { damage, fireRate } = milestoneBoost;
  return powerMilestones.includes(count) ? `${gain(damage)} ATTACK POWER` : `${gain(fireRate)} FIRE RATE + FULL SHIELD`;
}

export function milestoneBanner(count: number): string {
  return `${count.toLocaleString("en-US")} ELIMINATED / ${milestoneReward(count)}`;
}

/** Grants the milestones newly reached and answers their counts. */
export function applyKillMilestones(run: RunState): number[] {
  const reached = milestoneKills.filter((count) => run.kills >= count && !run.killMilestones?.includes(count));
  for (const count of reached) {
    run.killMilestones ??= [];
    run.killMilestones.push(count);
    if (powerMilestones.includes(count)) {
      run.upgrades.damage *= milestoneBoost.damage;
    } else {
      run.upgrades.fireRate *= milestoneBoost.fireRate;
      run.player.shield = run.upgrades.shieldMax;
    }
  }
  return reached;
}

export function isValidMilestones(list: unknown, kills: number): boolean {
  return isSetOf(
    list,
    storedMilestones.length,
    (count) => isOneOf(count, storedMilestones) && isNumberIn(count, 0, kills),
  );
}
