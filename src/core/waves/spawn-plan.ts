import type { Enemy } from "../../combat/enemies/enemy";
import type { RunState } from "../run-state";
import { hasLake } from "../street/district-layout";
import { districts, type EnemyKind } from "../tables";
import { type Difficulty, difficultyPresets } from "./difficulty";

export const enemyLimit = 300; // the last place is kept for the boss and the Warden's finale
export const packLimits = { size: 8, interval: 0.32 } as const; // most enemies, fewest seconds before difficulty

const openingSpecials: readonly EnemyKind[] = ["brute", "charger", "howler", "spitter", "armored", "armored"];
const miniCyclerRolls = { from: 0.14, to: 0.17 } as const;
const runnerRoll = 0.64;

const heavyCap = (wave: number) => 3 + Math.floor(wave / 2);

/** A roll takes the first kind whose threshold lies above it and which is still under its cap. */
const specialRolls: readonly { kind: EnemyKind; cap: (wave: number) => number; inland: number; lake: number }[] = [
  { kind: "howler", cap: (wave) => 1 + Math.floor(wave / 2), inland: 0.035, lake: 0.055 },
  { kind: "charger", cap: (wave) => 3 + wave, inland: 0.1, lake: 0.085 },
  { kind: "brute", cap: heavyCap, inland: 0.17, lake: 0.155 },
  { kind: "spitter", cap: (wave) => 3 + wave, inland: 0.25, lake: 0.285 },
  { kind: "armored", cap: (wave) => 7 + 2 * wave, inland: 0.4, lake: 0.4 },
];

export interface SpawnParameters {
  cap: number; // most enemies at once
  pack: number; // enemies tried at each tick
  interval: number; // seconds between ticks
}

/** The horde grows up to Blackwater and no further. */
export function districtHeat(district: number): number {
  return Math.min(2, district);
}

export function spawnPlan(district: number, wave: number, difficulty: Difficulty = "survival"): SpawnParameters {
  const preset = difficultyPresets[difficulty];
  const heat = districtHeat(district);
  const early = district === districts.riverside ? Math.max(0, 3 - wave) : 0;
  const interval = (0.7 - 0.065 * wave - 0.06 * heat) * (1 - 0.025 * early);
  return {
    cap: Math.min(enemyLimit - 1, Math.round((138 + 30 * wave + 35 * heat + 8 * early) * preset.cap)),
    pack: Math.min(packLimits.size, 4 + wave + heat + Math.sign(early)),
    interval: Math.max(packLimits.interval, interval) * preset.interval,
  };
}

export function openingHorde(district: number, difficulty: Difficulty = "survival"): EnemyKind[] {
  const length = Math.round((76 + 16 * districtHeat(district)) * difficultyPresets[difficulty].opening);
  return Array.from({ length }, (_, place) => openingSpecials[place] ?? (place % 4 === 0 ? "runner" : "walker"));
}

export function enemySlotLimit(run: RunState, kind: EnemyKind, atPoint = false): number {
  const finale = run.wardenFinale?.phase === "breach" ? run.wardenFinale : undefined;
  const finaleCast = kind === "founder" ? !finale?.commander : atPoint && (kind === "armored" || kind === "runner");
  return kind === "boss" || (finale && finaleCast) ? enemyLimit : enemyLimit - 1;
}

function countOf(enemies: readonly Enemy[], kind: EnemyKind): number {
  let count = 0;
  for (const enemy of enemies) if (enemy.kind === kind && enemy.hp > 0) count++;
  return count;
}

export function pickSpawnKind(enemies: readonly Enemy[], wave: number, roll: number, district = 0): EnemyKind {
  const cyclers = countOf(enemies, "cycler");
  const heavies = cyclers + countOf(enemies, "brute");
  const cyclerRolled = wave >= 1 && roll >= miniCyclerRolls.from && roll < miniCyclerRolls.to;
  if (cyclerRolled && cyclers === 0 && heavies < heavyCap(wave)) return "cycler";
  for (const { kind, cap, inland, lake } of specialRolls) {
    if (roll >= (hasLake(district) ? lake : inland)) continue;
    if ((kind === "brute" ? heavies : countOf(enemies, kind)) < cap(wave)) return kind;
  }
  return roll < runnerRoll ? "runner" : "walker";
}
