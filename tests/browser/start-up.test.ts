import { expect, test } from "vitest";
import { storageKeys } from "../../src/core/saves/storage";
import { openPage, setHidden } from "./open-page";

test("the page starts the game without an error", async () => {
  const tab = await openPage();
  expect((await tab.state()).phase).toBe("ready");
  expect(tab.errors).toEqual([]);
});

test("a named scene opens, and its run goes on and is saved when the page is left", async () => {
  const tab = await openPage({ scene: "play", size: { width: 320, height: 180 } });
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

test("a paused page offers the run that another tab has saved since", async () => {
  const tab = await openPage({ undrawn: true, scene: "pause" });
  const { page } = tab;
  const other = await page.context().newPage();
  await other.goto(new URL("manifest.webmanifest", page.url()).href);
  const run = JSON.stringify({ ...(await tab.state()), score: 5000 });
  await other.evaluate((key) => localStorage.removeItem(key), storageKeys.run); // as a new game does first
  await other.evaluate(([key, text]) => localStorage.setItem(key, text), [storageKeys.run, run]);
  await tab.untilPhase("ready");
  expect(await page.evaluate(() => window.game.checkpoint?.score)).toBe(5000);

  await page.evaluate(() => window.game.continueRun());
  await page.evaluate(() => window.game.pause());
  // As for a page that the browser had put aside: it isn't told, but knows that it comes back.
  await page.evaluate(([key, text]) => localStorage.setItem(key, text), [storageKeys.run, run.replace("5000", "6000")]);
  await page.evaluate(() => dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true })));
  expect(await page.evaluate(() => [window.game.state.phase, window.game.checkpoint?.score])).toEqual(["ready", 6000]);
});

test("a victory that the device refused is recorded when the page hides", async () => {
  const { page } = await openPage({ undrawn: true, scene: "play" });
  await page.evaluate(() => {
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = () => {
      throw new Error("The device is full");
    };
    window.game.end(true);
    Storage.prototype.setItem = setItem;
  });
  const isStored = () =>
    page.evaluate((key) => /"unlocked":1\b/.test(localStorage.getItem(key) ?? ""), storageKeys.profile);
  expect(await isStored()).toBe(false);
  await page.evaluate(setHidden, true);
  expect(await isStored()).toBe(true);
});

test("an outage while the code loads, and one while the models do, cost time and nothing else", async () => {
  const tab = await openPage({
    undrawn: true,
    early: true,
    prepare: async (page) => {
      // The page's own two style sheets, a font and a picture
      for (const [file, times] of [
        ["**/*.css", 2],
        ["**/barlow-latin-*", 1],
        ["**/rovan-emberwake.png", 1],
      ] as const) {
        await page.route(file, (route) => route.abort("connectionreset"), { times });
      }
    },
  });
  const breakLine = async () => {
    await tab.page.context().setOffline(true);
    await tab.page.waitForTimeout(3000);
    await tab.page.context().setOffline(false);
  };
  await breakLine();
  await tab.until(() => window.game?.state);
  await breakLine();
  await tab.skipFilms();
  await tab.until(() => !window.game.graphics.preparing);
  expect((await tab.page.evaluate(() => window.game.graphics.preparationStatus())).error).toBe("");
  expect(tab.warnings.filter((text) => /unavailable|Using/.test(text))).toEqual([]);
  await tab.page.locator(".hero-backdrop img").waitFor();
  const faces = () => tab.page.evaluate(() => [...document.fonts].map(({ status }) => status));
  await expect.poll(faces, { timeout: 30_000 }).toEqual(Array(3).fill("loaded"));
  // Safari never asks again for what a preload failed to get. This browser does, so only the links can tell.
  expect(await tab.page.locator("link[rel*=preload]").count()).toBe(0);
});

test("people who could not be had keep nobody waiting without a line, and come once it is back", async () => {
  const tab = await openPage({
    undrawn: true,
    prepare: async (page) => {
      await page.route("**/models/**", (route) => route.fulfill({ status: 404 }));
    },
  });
  const { page } = tab;
  const error = () => page.evaluate(() => window.game.graphics.preparationStatus().error);
  await tab.until(() => !window.game.graphics.preparing);
  expect(await error()).toContain("404");
  await page.unrouteAll();
  // Some servers know the page by its file's name alone.
  await page.evaluate(() => history.replaceState(null, "", "index.html"));
  await page.route(new URL(".", page.url()).href, (route) => route.fulfill({ status: 403 }));
  await page.context().setOffline(true);
  await page.evaluate(() => window.game.action("deploy"));
  await tab.play(0.1);
  expect(await error()).not.toBe("");

  await page.context().setOffline(false);
  await page.evaluate(() => {
    window.game.pause();
    window.game.resume();
  });
  await tab.until(() => {
    const { graphics } = window.game;
    return !graphics.preparing && graphics.preparationStatus().error === "";
  });
  await tab.play(0.1);
});

test("garage, victory card and community open though an update has replaced the files behind the page", async () => {
  const tab = await openPage({ undrawn: true, scene: "victory" });
  const { page } = tab;
  const isFetched = () => {
    const files = performance.getEntriesByType("resource").map(({ name }) => name);
    return ["diorama", "victory-card-panel", "memory-scene", "panel"].every((code) =>
      files.some((file) => file.includes(`/assets/${code}-`)),
    );
  };
  await tab.until(isFetched);
  await page.route("**/assets/**", (route) => route.abort());
  for (const [action, sight] of [
    ["garage", ".garage-stage canvas"],
    ["victory-card", ".victory-card-panel"],
    ["community", ".community-panel"],
  ] as const) {
    await page.evaluate((name) => window.game.action(name), action);
    await page.locator(sight).first().waitFor();
    await page.evaluate(() => window.game.action("close-panel"));
  }
});

test("a tab that the browser opens again after an update loads anew", async () => {
  const { page } = await openPage({ early: true });
  const newerPage = new RegExp(`^${page.url()}\\?\\d+$`);
  await page.goto("about:blank");
  await page.route(newerPage, (route) => route.fulfill({ body: '<script type="module" src="./assets/newer.js">' }));
  await page.goBack({ waitUntil: "commit" });
  await page.waitForFunction(() => {
    const [visit] = performance.getEntriesByType("navigation");
    return visit instanceof PerformanceNavigationTiming && visit.type === "reload";
  });
});
