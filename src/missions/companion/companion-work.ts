import type { CompanionRecord } from "../../combat/companion/companion";
import { walkToPanel } from "../../combat/hazards/service-alley";
import type { Point } from "../../core/geometry";

const companionWorkConfig = {
  atStand: 0.55, // m
  drain: 2, // s of battery for a second of work
  bonus: 0.5, // s of work that a second of help adds
} as const;

/** In the street, with nothing else to do, and with power left. */
export function isFreeForWork({ phase, action, curing, remaining, attacks }: CompanionRecord): boolean {
  return phase === "active" && !action && !curing && remaining > 0 && attacks > 0;
}

/** A step of Wobbin's way to a panel, or of his work at it. */
export function sendToPanel(companion: CompanionRecord, stand: Point, panel: Point, step: number): void {
  const { atStand, drain } = companionWorkConfig;
  walkToPanel(companion, stand, panel, step, atStand);
  companion.remaining = Math.max(0, companion.remaining - drain * step);
  if (companion.remaining === 0) companion.repairing = undefined;
}

/** The seconds that his help adds to this step of a job, which he may help for `limit` seconds in all. */
export function spendAssist(
  job: { wobbinWork?: number },
  { remaining }: CompanionRecord,
  step: number,
  limit: number,
): number {
  const { wobbinWork = 0 } = job;
  const used = Math.min(step, limit - wobbinWork, remaining / companionWorkConfig.drain);
  job.wobbinWork = Math.min(limit, wobbinWork + used);
  return used * companionWorkConfig.bonus;
}
