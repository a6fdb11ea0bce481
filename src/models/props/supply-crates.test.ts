/*
 * Checks that crates of one kind draw from one cached geometry, that disposing a crate's part tree
 * leaves this geometry alone, and that another kind gets its own.
 */
import { expect, test, vi } from "vitest";
import { upTo } from "../../drawing/measures";
import { disposePartTree } from "../../drawing/shapes/parts";
import { supplyCrateModel } from "./supply-crates";

test("crates of a kind share a shape, which outlives a pickup", () => {
  const [first, second] = upTo(2).map(() => supplyCrateModel("health", "#f57676"));
  const dispose = vi.spyOn(first.geometry, "dispose");
  disposePartTree(first);
  expect(dispose).not.toHaveBeenCalled();
  expect(second.geometry).toBe(first.geometry);
  expect(supplyCrateModel("shield", "#72d9ee").geometry).not.toBe(first.geometry);
});
