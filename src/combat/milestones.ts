import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";

export const milestoneKills: readonly number[] = [4000, 5000, 7500, 10000];

const powerMilestones: readonly number[] = [4000, 7500];

export function milestoneReward(count: number): string {
  return powerMilestones.includes(count) ? "+12% ATTACK POWER" : "+10% FIRE RATE + FULL SHIELD";
}

export function milestoneBanner(count: number): string {
  return `${count.toLocaleString("en-US")} ELIMINATED / ${milestoneReward(count)}`;
}

/** Grants the milestones newly reached and answers their counts. */
export function applyKillMilestones(run: RunState): number[] {
  return notBuilt("applyKillMilestones", []);
}

export function isValidMilestones(list: unknown, kills: number): boolean {
  return notBuilt("isValidMilestones", list === undefined);
}
