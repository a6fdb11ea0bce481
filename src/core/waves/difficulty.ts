import type { RunState } from "../run-state";
import { isKeyOf } from "../saves/fields";

export const difficulties = ["story", "survival", "overrun"] as const;
export type Difficulty = (typeof difficulties)[number];

export interface DifficultyPreset {
  name: string;
  detail: string;
  opening: number; // scales the opening horde
  cap: number; // scales the live enemies allowed
  interval: number; // scales the time between packs
  damage: number; // scales every hit on the hero
  resupply: number; // s between field supplies
}

export const difficultyPresets: Record<Difficulty, DifficultyPreset> = {
  story: {
    name: "Story",
    detail: "Lighter pressure, gentler hits, more frequent supplies.",
    opening: 0.75,
    cap: 0.78,
    interval: 1.2,
    damage: 0.8,
    resupply: 20,
  },
  survival: {
    name: "Survival",
    detail: "The current balance. Every rescue and upgrade counts.",
    opening: 1,
    cap: 1,
    interval: 1,
    damage: 1,
    resupply: 24,
  },
  overrun: {
    name: "Overrun",
    detail: "Faster reinforcements, harder hits, scarcer supplies.",
    opening: 1.12,
    cap: 1.1,
    interval: 0.88,
    damage: 1.12,
    resupply: 28,
  },
};

export function isDifficulty(value: unknown): value is Difficulty {
  return isKeyOf(value, difficultyPresets);
}

export function difficultyOf(run: RunState): DifficultyPreset {
  return difficultyPresets[run.difficulty ?? "survival"];
}
