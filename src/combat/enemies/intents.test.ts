import { expect, test } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import { pointAlong } from "../../core/geometry";
import type { EnemyKind } from "../../core/tables";
import { advanceIntent, disruptSummon, isSummonInterrupted, kickHits, startIntent } from "./intents";

test.each<[EnemyKind, number, string | undefined]>([
  ["spitter", 13.9, "acid"],
  ["spitter", 14, undefined],
  ["charger", 3, undefined],
  ["charger", 3.1, "charge"],
  ["brute", 6, undefined],
  ["boss", 6, "slam"],
  ["founder", 21, "summon"],
  ["oskid", 4.1, "kick"],
  ["walker", 1, undefined],
])("a %s %d m away starts %s, but neither blind nor cooling down", (kind, z, attack) => {
  const hero = { x: 0, z };
  expect(startIntent(enemyAt(kind, 0, 0), hero, true)?.kind).toBe(attack);
  expect(startIntent(enemyAt(kind, 0, 0), hero, false)).toBeUndefined();
  expect(startIntent(enemyAt(kind, 0, 0, { attack: 0.1 }), hero, true)).toBeUndefined();
});

test.each([
  [3.8, 0, true],
  [3.81, 0, false],
  [3, 0.47, true],
  [3, -0.5, false],
])("a kick at a hero %d m away and %d rad off its heading hits: %s", (distance, off, hits) => {
  const oskid = enemyAt("oskid", 0, 0);
  startIntent(oskid, { x: 0, z: 3 }, true);
  expect(kickHits(oskid, pointAlong(oskid, off, distance), true)).toBe(hits);
});

test.each([
  [780, 90],
  [1747, 175],
  [9000, 240],
])("a howler of %d health is silenced by %d damage, calls nobody and must cool down", (maxHp, damage) => {
  const howler = enemyAt("howler", 0, 0, { maxHp });
  startIntent(howler, { x: 0, z: 10 }, true);
  expect(disruptSummon(howler, damage - 1)).toBe(false);
  expect(disruptSummon(howler, 1)).toBe(true);
  expect(isSummonInterrupted(howler)).toBe(true);
  expect(advanceIntent(howler, 0.8)).toBeUndefined();
  expect(howler).toMatchObject({ intent: undefined, attack: 10 });
});
