import { expect, test } from "vitest";
import { createRun } from "../run-state";
import { earnedBadges } from "./badges";
import { createDailyOrder, dailyRandom, isIsoDate, isValidDailyOrder, isValidDailyWins } from "./daily";

test("an order's chance is its own, and is saved with it", () => {
  const run = { ...createRun(), daily: { ...createDailyOrder(0, "2025-01-01"), state: 0 } };
  expect(dailyRandom(run)).toBeCloseTo(0.236067973, 9);
  expect(run.daily.state).toBe(1013904223);
  expect(isValidDailyOrder(run.daily, 0)).toBe(true);
});

test("an edited order is refused and earns nothing", () => {
  const orders = ["01", "02", "03", "04", "05", "06", "07"].map((day) => createDailyOrder(0, `2025-01-${day}`));
  const footwork = orders.find((order) => order.goal === "footwork");
  const edited = orders
    .filter((order) => order.goal !== "footwork")
    .map((order) => ({ ...order, goal: "footwork" as const }));
  expect(earnedBadges({ ...createRun(), daily: footwork }, true)).toEqual(["riverside", "daily"]);
  expect(earnedBadges({ ...createRun(), daily: footwork }, false)).toEqual([]);
  expect(earnedBadges({ ...createRun(), daily: edited[0] }, true)).toEqual(["riverside"]);
  expect(isValidDailyOrder(footwork, 1)).toBe(false);
});

test("only real days of this century count", () => {
  expect(["2024-02-29", "1999-12-31", "2025-13-01", "2025-02-30", "2025-1-05"].filter(isIsoDate)).toEqual([
    "2024-02-29",
  ]);
  expect(["2025-01-01:4", "2025-01-01:5", "2025-01-01:0:1"].map((key) => isValidDailyWins([key]))).toEqual([
    true,
    false,
    false,
  ]);
});
