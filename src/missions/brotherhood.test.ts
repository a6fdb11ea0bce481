import { expect, test } from "vitest";
import { createRun } from "../core/run-state";
import { createBrotherhood, isValidBrotherhood, markBrotherHome, queueBrotherLine } from "./brotherhood";

test("the brothers who are home come along, and Marrek's reserve with him", () => {
  expect(createBrotherhood()).toMatchObject({ home: [], keeper: "locked", nextAt: 12 });
  const run = createRun();
  run.brotherhood = createBrotherhood(["ranger", "family", "engineer"]);
  expect(run.brotherhood).toMatchObject({ home: ["engineer", "family"], keeper: "locked" });
  markBrotherHome(run, "mechanic");
  expect(run.brotherhood.keeper).toBe("ready");
  run.brotherhood.keeper = "used";
  markBrotherHome(run, "mechanic");
  expect(run.brotherhood).toMatchObject({ home: ["engineer", "family", "mechanic"], keeper: "used" });
});

test("a line is queued once in a run, and not without the brothers", () => {
  const run = createRun();
  expect(queueBrotherLine(run, "brother-family-home")).toBe(false);
  run.brotherhood = createBrotherhood();
  const queue = () => queueBrotherLine(run, "brother-family-home");
  expect([queue(), queue()]).toEqual([true, false]);
  run.brotherhood.pending = [];
  expect([queue(), run.brotherhood.pending]).toEqual([false, []]);
  expect(isValidBrotherhood(JSON.parse(JSON.stringify(run.brotherhood)))).toBe(true);
});

test.each<[boolean, object]>([
  [true, { home: ["medic"], station: { x: 39, z: 0 } }],
  [false, { station: { x: 0, z: 0 } }],
  [false, { home: ["medic"], station: { x: 40, z: 0 } }],
  [false, { keeper: "used" }],
  [false, { home: ["medic", "medic"] }],
  [false, { home: ["ranger"] }],
  [false, { pending: ["brother-family-home"] }],
  [false, { seen: ["wobbin-chirp"] }],
  [false, { nextAt: 61 }],
])("%s is the answer to %j", (sound, fields) => {
  expect(isValidBrotherhood({ ...createBrotherhood(), ...fields })).toBe(sound);
});
