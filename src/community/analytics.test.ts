import { beforeEach, expect, test, vi } from "vitest";
import { type AnalyticsRuntime, GameAnalytics, isAnalyticsAllowed, referrerOrigin } from "./analytics";

const origin = "https://game.example";

beforeEach(() => {
  vi.stubEnv("VITE_SITE_ORIGIN", origin);
  vi.stubEnv("VITE_ANALYTICS_ID", "G-TEST1");
});

function fakePage(choice: string | null = null) {
  const page = {
    choice,
    isWritable: true,
    isLoaded: false,
    work: [] as (() => void)[],
    sent: [] as unknown[][],
    blockTag: (): void => {},
    run: () => {
      for (const work of page.work.splice(0)) work();
    },
    stages: () => page.sent.filter(([, name]) => name === "game_stage").map(([, , fields]) => fields),
  };
  const runtime: AnalyticsRuntime = {
    referrer: "https://news.example/story?id=7",
    allowed: () => true,
    writable: () => page.isWritable,
    read: () => page.choice,
    write: (written) => {
      page.choice = written;
    },
    disable: () => undefined,
    command: (...args) => page.sent.push(args),
    clearQueue: () => undefined,
    clearCookies: () => undefined,
    load: (onError) => {
      page.isLoaded = true;
      page.blockTag = onError;
      return () => {
        page.isLoaded = false;
      };
    },
    defer: (work) => {
      page.work.push(work);
      return () => page.work.splice(0);
    },
  };
  return { page, analytics: new GameAnalytics(runtime) };
}

test("nothing is sent before the player agrees and the menu has shown; then the tag is set up before the visit", () => {
  const { page, analytics } = fakePage();
  analytics.menuReady();
  analytics.observePhase("ready", 1);
  analytics.observePhase("playing", 1);
  page.run();
  expect([page.sent, page.isLoaded]).toEqual([[], false]);

  const early = fakePage("on");
  early.analytics.observePhase("ready", 1);
  early.page.run();
  expect(early.page.sent).toEqual([]);
  early.analytics.menuReady();
  early.analytics.observePhase("playing", 1);
  early.page.run();
  expect(early.page.sent.map(([first, second]) => [first, typeof second === "string" ? second : ""])).toEqual([
    ["consent", "default"],
    ["set", ""],
    ["js", ""],
    ["config", "G-TEST1"],
    ["event", "page_view"],
    ["event", "game_stage"],
  ]);
  expect(early.page.sent[1][1]).toMatchObject({
    page_location: `${origin}/`,
    page_referrer: "https://news.example",
    campaign_source: "news.example",
    campaign_medium: "referral",
  });
});

test("only a run whose start was reported has an outcome, and practice has neither", () => {
  const { page, analytics } = fakePage("on");
  analytics.menuReady();
  const show = (phases: string, stage: number, reset?: boolean) => {
    for (const phase of phases.split(" ")) analytics.observePhase(phase, stage, reset);
  };
  show("ready playing paused playing upgrade playing victory", 2);
  show("playing dead dead", 3);
  show("playing", 3);
  show("playing paused", 1, true);
  show("paused playing dead", 3);
  show("ready playing", 1);
  page.run();
  const started = (stage: number) => ({ send_to: "G-TEST1", stage, outcome: "started" });
  expect(page.stages()).toEqual([
    started(2),
    { ...started(2), outcome: "completed" },
    started(3),
    { ...started(3), outcome: "defeated" },
    started(3),
    started(1),
  ]);
});

test("a page load sends at most forty hits", () => {
  const { page, analytics } = fakePage("on");
  analytics.menuReady();
  for (let hit = 0; hit < 60; hit++) {
    analytics.stage(1, "started");
    if (hit % 7 === 0) page.run();
  }
  page.run();
  expect(page.stages()).toHaveLength(39);
});

test("after an end of collection a new yes counts from the next visit", () => {
  const { page, analytics } = fakePage();
  analytics.menuReady();
  expect([analytics.setConsent(true), analytics.setConsent(false), analytics.setConsent(true)]).toEqual([
    true,
    false,
    true,
  ]);
  expect(analytics.nextVisit).toBe(false);
  page.run();
  expect(page.isLoaded).toBe(true);
  page.choice = null; // another tab has cleared the storage
  analytics.syncConsent();
  expect([analytics.enabled, page.isLoaded]).toEqual([false, false]);

  const sent = page.sent.length;
  expect(analytics.setConsent(true)).toBe(true);
  analytics.stage(1, "started");
  page.run();
  expect([analytics.nextVisit, page.sent.length]).toEqual([true, sent]);
  page.isWritable = false;
  expect([analytics.setConsent(true), analytics.enabled]).toEqual([false, false]);

  const blocked = fakePage("on");
  blocked.analytics.menuReady();
  blocked.page.run();
  blocked.page.blockTag();
  expect(blocked.analytics.enabled).toBe(false);
});

test("only the game on its own site, in a person's browser, may report", () => {
  const allowed = ["/", "/?testing=1", "/?analytics=on"];
  const refused = ["/oskid/", "/?QA_run=1", "/?preview", "/?test-1=2", "/?analytics=off"];
  expect(allowed.filter((path) => !isAnalyticsAllowed(origin + path, false, false))).toEqual([]);
  expect(refused.filter((path) => isAnalyticsAllowed(origin + path, false, false))).toEqual([]);
  expect(isAnalyticsAllowed(`${origin}/`, true, false) || isAnalyticsAllowed(`${origin}/`, false, true)).toBe(false);
  expect(isAnalyticsAllowed("https://copy.example/", false, false)).toBe(false);
  expect([referrerOrigin("android-app://search/x"), referrerOrigin("")]).toEqual(["", ""]);
});
