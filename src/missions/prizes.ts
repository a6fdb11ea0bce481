import { notBuilt } from "../core/not-built";

export type QuestPrizeKey = "shop" | "family" | "convoy";

export interface QuestPrize {
  amount: number; // units added to the stock
  bonusScore: number; // paid for those that didn't fit
}

export type QuestPrizes = Partial<Record<QuestPrizeKey, QuestPrize>>;

export function isValidQuestPrizes(value: unknown): value is QuestPrizes {
  return notBuilt("isValidQuestPrizes", value === undefined);
}
