import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { EnemyKind } from "../core/tables";

/** What hit the hero; the Warden never does, and would be logged as "unknown". */
export type DamageSource =
  EnemyKind | "aftershock" | "charge" | "kick" | "acid" | "slam" | "barrel" | "wreck" | "unknown";

/** Logs what the hero has just lost, for the defeat card. */
export function recordDamage(run: RunState, source: DamageSource, hpBefore: number, shieldBefore: number): void {
  notBuilt("recordDamage");
}

export function forgetDamageLog(run: RunState): void {
  notBuilt("forgetDamageLog");
}

export function defeatFeedbackMarkup(run: RunState): string {
  return notBuilt("defeatFeedbackMarkup", "");
}

export function hurt(this: WrackfenGame, amount: number, source: DamageSource = "unknown"): void {
  notBuilt("hurt");
}
