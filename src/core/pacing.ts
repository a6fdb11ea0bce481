import type { Difficulty } from "./difficulty";
import type { WrackfenGame } from "./game";
import { notBuilt } from "./not-built";
import type { RunState } from "./run-state";
import type { EnemyKind } from "./tables";

export const pacingConfig = { scan: 0.5, range: 14, samples: 16, specialGap: 2.5, grace: 3 } as const;

export interface PacingState {
  phase: "build" | "peak" | "fade" | "recover";
  wave: number;
  elapsed: number;
  scanIn: number;
  tension: number;
  recentDamage: number;
  specialIn: number;
  spawnIn: number;
}

export function createPacing(wave: number): PacingState {
  return { phase: "build", wave, elapsed: 0, scanIn: 0, tension: 0, recentDamage: 0, specialIn: 0, spawnIn: 3 };
}

export function openingHorde(district: number, difficulty: Difficulty = "survival"): EnemyKind[] {
  return notBuilt("openingHorde", []);
}

export function notePlayerDamage(run: RunState, fraction: number): void {
  notBuilt("notePlayerDamage");
}

export function updateReinforcements(this: WrackfenGame, dt: number): void {
  notBuilt("updateReinforcements");
}
