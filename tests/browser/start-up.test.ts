import { expect, test } from "vitest";
import { openPage } from "./open-page";

test("the page starts the game without an error", async () => {
  const tab = await openPage();
  expect((await tab.state()).phase).toBe("ready");
  expect(tab.errors).toEqual([]);
});

test("a named scene opens, and its run goes on", async () => {
  const tab = await openPage({ scene: "play" });
  await tab.untilPhase("playing");
  const before = await tab.state();
  await tab.play(0.25);
  expect((await tab.state()).time).toBeGreaterThan(before.time);
  expect(tab.errors).toEqual([]);
});
