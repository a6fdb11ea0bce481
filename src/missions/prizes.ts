import { clampNumber } from "../core/geometry";
import type { RunState } from "../core/run-state";
import { isIntegerIn, isRecord } from "../core/saves/fields";

export type QuestPrizeKey = "shop" | "family" | "convoy";

export interface QuestPrize {
  amount: number; // units added to the stock
  bonusScore: number; // paid for those that didn't fit
}

export type QuestPrizes = Partial<Record<QuestPrizeKey, QuestPrize>>;

interface PrizeRow {
  stock: "grenade" | "bombs" | "helicopters";
  amount: number;
  cap: number;
  label: string;
  score: number; // for each unit over the cap
}

export const questPrizeTable: Record<QuestPrizeKey, PrizeRow> = {
  shop: { stock: "grenade", amount: 2, cap: 5, label: "grenades", score: 150 },
  family: { stock: "bombs", amount: 1, cap: 3, label: "bomb", score: 300 },
  convoy: { stock: "helicopters", amount: 1, cap: 2, label: "gunship", score: 500 },
};

function bonusFor(row: PrizeRow, granted: number): number {
  return (row.amount - granted) * row.score;
}

/** Pays once in a run. */
export function grantQuestPrize(run: RunState, key: QuestPrizeKey): void {
  if (run.questPrizes?.[key]) return;
  const row = questPrizeTable[key];
  const amount = clampNumber(row.cap - run.player[row.stock], 0, row.amount);
  const bonusScore = bonusFor(row, amount);
  run.player[row.stock] += amount;
  run.score += bonusScore;
  run.questPrizes = { ...run.questPrizes, [key]: { amount, bonusScore } };
}

export function prizeLabel(key: QuestPrizeKey): string {
  const { amount, label } = questPrizeTable[key];
  return `${amount} ${label}`;
}

/** Empty until the prize is paid. */
export function earnedPrizeLabel(run: RunState, key: QuestPrizeKey): string {
  const prize = run.questPrizes?.[key];
  if (!prize) return "";
  const earned: string[] = [];
  if (prize.amount > 0) earned.push(`+${prize.amount} ${questPrizeTable[key].label}`);
  if (prize.bonusScore > 0) earned.push(`+${prize.bonusScore} bonus score (stock full)`);
  return earned.join(" / ");
}

function isPaidInFull(prize: unknown, row: PrizeRow): boolean {
  if (!isRecord(prize) || Object.keys(prize).length !== 2) return false;
  return isIntegerIn(prize.amount, 0, row.amount) && prize.bonusScore === bonusFor(row, Number(prize.amount));
}

export function isValidQuestPrizes(value: unknown): value is QuestPrizes {
  if (!isRecord(value)) return false;
  const paid = Object.entries(questPrizeTable).filter(([key, row]) => isPaidInFull(value[key], row));
  return paid.length === Object.keys(value).length;
}
