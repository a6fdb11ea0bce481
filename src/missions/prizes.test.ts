import { expect, test } from "vitest";
import { createRun } from "../core/run-state";
import { earnedPrizeLabel, grantQuestPrize, isValidQuestPrizes, prizeLabel } from "./prizes";

test("a prize is paid once, and what doesn't fit is paid as score", () => {
  const run = createRun();
  Object.assign(run.player, { grenade: 4, bombs: 4, helicopters: 0 });
  expect([prizeLabel("shop"), earnedPrizeLabel(run, "shop")]).toEqual(["2 grenades", ""]);
  const keys = ["shop", "family", "convoy"] as const;
  for (const key of [...keys, ...keys]) grantQuestPrize(run, key);
  expect(run).toMatchObject({ score: 450, player: { grenade: 5, bombs: 4, helicopters: 1 } });
  expect(keys.map((key) => earnedPrizeLabel(run, key))).toEqual([
    "+1 grenades / +150 bonus score (stock full)",
    "+300 bonus score (stock full)",
    "+1 gunship",
  ]);
  expect(isValidQuestPrizes(run.questPrizes)).toBe(true);
});

test.each([
  null,
  { relay: { amount: 1, bonusScore: 0 } },
  { shop: { amount: 1, bonusScore: 0 } },
  { shop: { amount: 3, bonusScore: -150 } },
  { shop: { amount: 2, bonusScore: 0, extra: 1 } },
])("refuses %j", (value) => {
  expect(isValidQuestPrizes(value)).toBe(false);
});
