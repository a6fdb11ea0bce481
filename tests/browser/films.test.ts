import { expect, test } from "vitest";
import { brokenCode, openPage, pressIsOver } from "./open-page";

declare global {
  interface Window {
    filmLog: string[];
  }
}

/** Runs in the page: notes every shot and caption, in the order in which they first show. */
function watchFilms(): void {
  window.filmLog = [];
  const note = (text: string | null | undefined) => {
    if (text && !window.filmLog.includes(text)) window.filmLog.push(text);
  };
  new MutationObserver(() => {
    const player = document.querySelector<HTMLElement>(".opening-player");
    note(player?.dataset.shot);
    const caption = player?.querySelector<HTMLElement>(".opening-caption");
    if (caption && !caption.hidden) note(caption.querySelector("p")?.textContent);
  }).observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
}

test("the studio's film comes first, the hero's intro follows a skip, and both last without their videos and sound", async () => {
  const { page } = await openPage({ undrawn: true, early: true, settings: { storyIntro: true } });
  await page.addInitScript(watchFilms);
  await page.route(/\.(mp4|mp3)$/, (route) => route.abort());
  // The film lasts six seconds, which a busy machine may need for four keys.
  await page.clock.install({ time: 0 });
  await page.clock.pauseAt(60_000); // any time that the clock has not reached yet
  await page.reload({ waitUntil: "commit" });
  await page.waitForSelector("#studio-intro");
  expect(await page.evaluate(() => document.querySelector("#ui")?.hasAttribute("inert"))).toBe(true);
  await page.keyboard.press("Tab");
  expect(await page.evaluate(() => document.activeElement?.id)).toBe("intro-sound");
  await page.keyboard.press("Tab");
  await page.keyboard.press("Tab");
  expect(await page.evaluate(() => document.activeElement?.id)).toBe("intro-sound");
  await page.keyboard.press("Escape");
  await page.clock.resume();
  await page.waitForSelector("#rovan-intro");
  await page.waitForFunction(() => !document.querySelector(".opening-player"));
  expect(await page.evaluate(() => window.filmLog)).toEqual([
    "studio",
    "original",
    "call",
    "Riverside... Is anybody there?",
    "Hold on. I'm coming.",
    "ride",
    "road-still",
  ]);
  expect(
    await page.evaluate(() => [document.body.dataset.intro, document.querySelector("#ui")?.hasAttribute("inert")]),
  ).toEqual([undefined, false]);
});

test("a double click on a film's skip button presses nothing beneath, and opens no second film on a replay button", async () => {
  const { page } = await openPage({ undrawn: true });
  const film = page.locator(".opening-player");
  await page.evaluate(() => window.game.action("field-tab", "display"));
  const replay = page.locator('[data-action="replay-intro"]');
  while (!(await replay.isVisible())) await page.locator('[data-page="next"]').click();
  await replay.dblclick();
  await film.waitFor();
  await pressIsOver(page);
  await film.locator('[data-opening="skip"]').dblclick();
  expect(await film.count()).toBe(0);
  expect(await page.locator('.field-menu[data-tab="display"]').count()).toBe(1);
});

test.each([true, false])(
  "before there is a game, the hero's intro is fetched if it will follow (%s)",
  async (storyIntro) => {
    const { page } = await openPage({ early: true, settings: { storyIntro } });
    await page.route("**/open-game-*.js", (route) => route.fulfill(brokenCode));
    const asked: string[] = [];
    page.on("request", (request) => asked.push(request.url()));
    await page.reload();
    await page.waitForSelector(".fatal-error"); // the game's code is asked for last
    const files = ["rovan-emberwake.png", "rovan-workshop-map-v3.png", "messages-v5.png", "rovan-voice-v2.mp3"];
    const fetched = () => files.filter((file) => asked.some((address) => address.endsWith(file)));
    await expect.poll(fetched, { timeout: 60_000 }).toEqual(storyIntro ? files : []);
  },
);
