import { readdirSync } from "node:fs";
import { expect, test } from "vitest";
import { radioClipSeconds, radioClips, radioLineIds, radioLines, radioVariants } from "./catalogue";

test("the cast has its 105 lines", () => {
  const count = (speaker: string) => radioLineIds.filter((id) => radioLines[id].speaker === speaker).length;
  expect(["ROVAN", "RESCUE RADIO", "WOBBIN", "GOD", "OSKID"].map(count)).toEqual([53, 45, 5, 1, 1]);
});

test("every reply has its second, and every second its reply", () => {
  expect(radioLineIds.filter((id) => radioLines[id].reply).sort()).toEqual(Object.keys(radioClipSeconds).sort());
});

test("every line has its recordings, and no recording is left over", () => {
  const wanted = radioLineIds.flatMap((id) => radioVariants[id]?.map(({ file }) => file) ?? radioClips[id]);
  const recorded = readdirSync("public/audio/radio").map((name) => `audio/radio/${name}`);
  expect(recorded.sort()).toEqual(wanted.sort());
});
