import { expect, test } from "vitest";
import { openPage } from "./open-page";

test("the page starts the game without an error", async () => {
  const tab = await openPage();
  expect((await tab.state()).phase).toBe("ready");
  expect(tab.errors).toEqual([]);
});

test("a named scene opens, and its run goes on and is saved when the page is left", async () => {
  const tab = await openPage({ scene: "play" });
  await tab.untilPhase("playing");
  const before = await tab.state();
  await tab.play(0.25);
  expect((await tab.state()).time).toBeGreaterThan(before.time);
  const unsaved = await tab.page.evaluate(() => {
    const { state, saves } = window.game;
    const seconds = () => state.time - (saves.load()?.time ?? 0);
    const before = seconds();
    dispatchEvent(new Event("pagehide"));
    return { before, after: seconds() };
  });
  expect(unsaved.before).toBeGreaterThan(0);
  expect(unsaved.after).toBe(0);
  expect(tab.errors).toEqual([]);
});
