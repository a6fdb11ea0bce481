import { expect, test } from "vitest";
import { scenes } from "../../tests/scenes";
import { type BreachRecord, createInteriorEnemy, type InteriorState } from "./record";
import { isValidBreach } from "./valid-breach";

const crowd = Array.from({ length: 33 }, (_, index) => createInteriorEnemy(index + 1, "walker", 0, 0));
const plain = scenes["building-blackwater"]().breach;
const lab = scenes["building-lab"]().breach;

function changed(record: BreachRecord | undefined, interior: Partial<InteriorState>): unknown {
  return { ...record, interior: { ...record?.interior, ...interior } };
}

test("a stored building is taken as it was, and only in its own district", () => {
  expect([plain, lab, changed(lab, { objective: 4 })].map((record) => isValidBreach(record, 2))).toEqual([
    true,
    true,
    true,
  ]);
  expect(isValidBreach(plain, 1)).toBe(false);
});

test.each<[string, unknown]>([
  ["a crowd too large", changed(plain, { enemies: crowd })],
  ["two enemies of one number", changed(plain, { enemies: [crowd[0], crowd[0]] })],
  ["a boss", changed(plain, { enemies: [{ ...crowd[0], kind: "boss" }] })],
  ["a missing case", changed(plain, { items: plain?.interior?.items.slice(1) })],
  ["a long hint", changed(plain, { hint: "x".repeat(181) })],
  ["a step that only the brothers take", changed(plain, { objective: 4 })],
  ["a visit without a checkpoint", { ...plain, checkpoint: undefined }],
  ["a reward before its time", { ...plain, phase: "available", rewarded: true }],
  ["an unfinished building that counts as complete", { ...plain, phase: "complete" }],
  [
    "a checkpoint of the dead",
    { ...plain, checkpoint: { ...plain?.checkpoint, player: { ...plain?.checkpoint?.player, hp: 0 } } },
  ],
])("refuses %s", (_, record) => {
  expect(isValidBreach(record, 2)).toBe(false);
});
