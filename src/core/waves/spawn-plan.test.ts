import { expect, test } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import type { EnemyKind } from "../tables";
import { openingHorde, pickSpawnKind, spawnPlan } from "./spawn-plan";

test.each([
  [0, 0, "survival", 162, 5, 0.6475],
  [0, 3, "survival", 228, 7, 0.505],
  [1, 2, "story", 182, 7, 0.612],
  [2, 4, "overrun", 299, 8, 0.2816],
  [4, 0, "overrun", 229, 6, 0.5104],
] as const)("district %i, wave %i on %s allows %i enemies", (district, wave, difficulty, cap, pack, interval) => {
  expect(spawnPlan(district, wave, difficulty)).toEqual({ cap, pack, interval: expect.closeTo(interval, 6) });
});

test("the opening horde grows from 57 to 121 and is led by its specials", () => {
  expect(openingHorde(0, "story")).toHaveLength(57);
  expect(openingHorde(4, "overrun")).toHaveLength(121);
  expect(openingHorde(0).slice(4, 9)).toEqual(["armored", "armored", "walker", "walker", "runner"]);
});

test.each<[EnemyKind[], number, number, number, EnemyKind]>([
  [["brute", "brute"], 1, 0.15, 0, "cycler"],
  [["brute", "cycler"], 1, 0.15, 0, "brute"],
  [[], 0, 0.15, 0, "brute"],
  [["brute", "brute", "cycler"], 0, 0.15, 0, "spitter"],
  [["howler"], 0, 0.02, 0, "charger"],
  [[], 0, 0.05, 3, "howler"],
  [[], 0, 0.5, 0, "runner"],
  [[], 0, 0.7, 0, "walker"],
])("beside %j in wave %i a roll of %f in district %i brings a %s", (present, wave, roll, district, kind) => {
  const enemies = present.map((kind) => enemyAt(kind, 0, 0));
  expect(pickSpawnKind(enemies, wave, roll, district)).toBe(kind);
});
