import { expect, test } from "vitest";
import { storyEntries } from "../../core/progress/story-library";
import { storyDetails } from "./story-details";

test("no two entries beside each other show the same", () => {
  const shown = storyEntries({ best: 0, kills: 0, unlocked: 0 }).map(
    ({ id, tab, image }) => `${tab} ${image} ${JSON.stringify(storyDetails[id])}`,
  );
  expect(new Set(shown).size).toBe(shown.length);
});
