import { expect, test } from "vitest";
import { advanceStrike, type MeleeFighter } from "./melee-strike";

const step = 1 / 64;

/** The steps in which blows landed. */
function fight(enemy: MeleeFighter, steps: number, allowed: (at: number) => boolean): number[] {
  return Array.from({ length: steps }, (_, at) => at).filter((at) => advanceStrike(enemy, step, allowed(at)));
}

test("blows land 0.3 s after a strike begins, and strikes begin 1.1 s apart", () => {
  const [first, second, third] = fight({ hp: 1, attack: 0 }, 200, () => true).map((at) => at * step);
  expect(first).toBeCloseTo(0.3, 1);
  expect(second - first).toBeCloseTo(1.1, 1);
  expect(third - second).toBeCloseTo(1.1, 1);
});

test("a hero who steps back is missed, and a staggered or dead fighter drops its strike", () => {
  expect(fight({ hp: 1, attack: 0 }, 60, (at) => at < 10)).toEqual([]);
  for (const change of [{ stagger: 1 }, { hp: 0 }]) {
    const enemy: MeleeFighter = { hp: 1, attack: 0 };
    fight(enemy, 10, () => true);
    Object.assign(enemy, change);
    expect(fight(enemy, 30, () => true)).toEqual([]);
    expect(enemy.strike).toBeUndefined();
  }
});
