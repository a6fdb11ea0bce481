import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { Enemy } from "./enemy";

/** The enemy ids marked for the left and the right sweep. */
export type AngelIds = [number[], number[]];

/** What the run keeps of a rescue, from its trigger to the last sweep. */
export interface DivinePending {
  x: number;
  z: number;
  radius: number;
  targetIds: number[];
  angelIds?: AngelIds;
  stage?: number; // 0 before the strike, then the number of the sweep that is due
  elapsed?: number; // seconds, as of the last save
}

/** The rescue that is playing. */
export interface DivineMoment {
  elapsed: number; // seconds
  struck: boolean;
  voiceQueued?: boolean;
  warnedSweeps?: number; // a bit for each sweep
}

export type DivinePhase = "slow" | "hold" | "strike" | "return" | "guardians";

export interface DivineTimeline {
  phase: DivinePhase;
  scale: number; // of simulated time, 0 to 1
  progress: number;
  done: boolean;
}

export const divineRescueConfig = { dangerHealth: 0.35, outerReach: 8, maxRadius: 34 } as const; // fraction, m, m

/** Seconds since the trigger. */
export const divineTiming = {
  slowEnd: 0.55,
  strike: 0.65,
  recover: 0.71,
  controlReturn: 1.45,
  sweeps: [1.85, 2.35],
  sweepLead: 0.22,
  end: 2.7,
  voiceDelay: 0.24,
} as const;

/** The life of the guardians' fly-over, counted from the strike. */
export const divineStormSeconds = 6.5;

/** Fires once a ride, when the motorcycle gives out under the hero. */
export function triggerDivineRescue(run: RunState): { radius: number; targets: Enemy[]; angelIds: AngelIds } | null {
  return notBuilt("triggerDivineRescue", null);
}

export function divineTimeline(elapsed: number): DivineTimeline {
  return notBuilt("divineTimeline", { phase: "guardians", scale: 1, progress: 1, done: true });
}

/** The brightness of the cue on the HUD, 0 to 1. */
export function divineCueIntensity(progress: number, reduced: boolean): number {
  return notBuilt("divineCueIntensity", 0);
}

export function advanceDivine(this: WrackfenGame, dt: number): void {
  notBuilt("advanceDivine");
}
