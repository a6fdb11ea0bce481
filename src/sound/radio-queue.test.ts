import { afterEach, expect, test, vi } from "vitest";
import { RadioBench } from "../../tests/radio-bench";
import { type RadioLineId, radioLineIds, radioVariants } from "../radio/catalogue";
import { pageRadioHost } from "./radio-platform";
import { isDroppableLine, lineGapMs, radioPriority } from "./radio-priority";

afterEach(() => {
  vi.restoreAllMocks();
});

const always = () => true;

/** Every recording lasts 5 s, unless `secondsOf` says otherwise. The log reads "second caption". */
function setUp(secondsOf: (address: string) => number | Promise<number> = () => 5) {
  const log: string[] = [];
  const bench: RadioBench = new RadioBench((id, part) => {
    log.push(`${Number(bench.currentTime.toFixed(3))} ${id ?? "-"}${part ? " reply" : ""}`);
  }, secondsOf);
  const offer = (...ids: RadioLineId[]) => ids.map((id) => bench.queue.play(id, always));
  const shown = () => log.filter((entry) => !entry.endsWith(" -"));
  return { bench, queue: bench.queue, log, offer, shown };
}

/** As `setUp`, with files that take so many seconds to arrive. */
function setUpSlow(seconds: number) {
  const slow = setUp(() => new Promise<number>((arrive) => slow.bench.after(seconds * 1000, () => arrive(5))));
  return slow;
}

test.each<[RadioLineId, number, number, boolean]>([
  ["divine-rescue", 100, 0, false],
  ["armor-low", 90, 800, false],
  ["shelf-kick", 80, 0, false],
  ["survivor-wait", 70, 800, false],
  ["brother-marrek-return", 70, 800, false],
  ["brother-marrek-engine", 50, 4000, false],
  ["wobbin-meeting", 55, 4000, false],
  ["wobbin-rovan-thanks", 50, 4000, false],
  ["r8-entry", 40, 4000, false],
  ["rescue-ready", 20, 8000, false],
  ["wobbin-rovan-spark", 20, 8000, true],
  ["wobbin-maker", 10, 1500, false],
])("%s has priority %i and a gap of %i ms", (id, priority, gap, droppable) => {
  expect([radioPriority(id), lineGapMs(id), isDroppableLine(id)]).toEqual([priority, gap, droppable]);
});

test("no line of the story can go stale", () => {
  const story = radioLineIds.filter((id) =>
    /^(brother|maker|relay|survivor|family|convoy|archive|coast|cure)-/.test(id),
  );
  expect(story.filter(isDroppableLine)).toEqual([]);
});

test("equals play once each, in order and 4 s apart; an urgent line overtakes them but cuts nobody", async () => {
  const { bench, offer, log } = setUp();
  expect(offer("relay-started", "survivor-safe", "relay-started", "survivor-safe")).not.toContain(false);
  await bench.pass(10);
  offer("maker-shore", "low-health");
  await bench.pass(60);
  expect(log.join()).toBe("0 relay-started,5 -,9 survivor-safe,14 -,14.8 low-health,19.8 -,23.8 maker-shore,28.8 -");
});

test("crowd chatter comes 50 s apart, holds lower lines behind it, and goes stale", async () => {
  const { bench, queue, offer, shown } = setUp();
  offer("horde");
  await bench.pass(30);
  offer("simcoe", "wobbin-chirp");
  await bench.pass(32);
  offer("hobby-quip");
  await bench.pass(38);
  offer("crowd-coffee");
  await bench.pass(1);
  queue.stop();
  offer("traffic-quip");
  await bench.pass(1);
  expect(shown()).toEqual(["0 horde", "50 simcoe", "56.5 wobbin-chirp", "100 crowd-coffee", "101 traffic-quip"]);
});

test("the divine voice cuts a line, which goes on where it stopped, in Rovan's reply", async () => {
  const { bench, queue, offer, log } = setUp();
  offer("support");
  await bench.pass(3);
  expect(queue.rovanSpeaking).toBe(false);
  await bench.pass(1);
  expect(queue.rovanSpeaking).toBe(true);
  queue.play("divine-rescue", always, 0.25);
  await bench.pass(5.5);
  expect(queue.rovanSpeaking).toBe(true);
  await bench.pass(5);
  expect(log.join()).toBe("0 support,3.275 support reply,4 -,4.25 divine-rescue,9.25 -,9.37 support reply,10.37 -");
  expect(bench.started.at(-1)?.offset).toBe(4);
});

test("a pause keeps the position and the reply's second", async () => {
  const { bench, queue, offer, log } = setUp();
  offer("support");
  await bench.pass(2);
  queue.pause();
  await bench.pass(10);
  queue.resume();
  await bench.pass(10);
  expect(log).toEqual(["0 support", "2 -", "12 support", "13.275 support reply", "15 -"]);
});

test("a line paused while it loads starts once, at its beginning", async () => {
  const { bench, queue, offer } = setUpSlow(2);
  await bench.pass(3);
  offer("relay-started");
  await bench.pass(1);
  queue.pause();
  await bench.pass(4);
  queue.resume();
  await bench.pass(10);
  expect(bench.started).toEqual([{ at: 8, offset: 0 }]);
});

test.each([
  ["offered", 0, []],
  ["waiting", 5, []],
  ["loading", 11, []],
  ["sounding", 12.5, ["11.8 family-safe"]],
  ["over", 30, ["11.8 family-safe", "14.775 family-safe reply"]],
])("a line that stops fitting when %s shows no further caption", async (_, until, captions) => {
  const { bench, queue, offer, shown } = setUpSlow(1.4);
  offer("relay-started");
  expect(queue.play("family-safe", () => bench.currentTime < until)).toBe(until > 0);
  await bench.pass(30);
  expect(shown().slice(1)).toEqual(captions);
});

test("a missing file leaves no gap and is asked for again", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { bench, offer, shown } = setUp(vi.fn(async () => 5).mockRejectedValueOnce(new Error("offline")));
  offer("relay-started", "survivor-safe");
  await bench.pass(20);
  offer("relay-started");
  await bench.pass(1);
  expect(shown()).toEqual(["0.12 survivor-safe", "20 relay-started"]);
  expect(warn).toHaveBeenCalledOnce();
});

test("a slow file is given up and serves the next offer; only the divine voice is waited for", async () => {
  const { bench, offer, shown } = setUpSlow(3);
  for (const id of ["relay-started", "relay-started", "divine-rescue"] as const) {
    offer(id);
    await bench.pass(10);
  }
  expect(shown()).toEqual(["10 relay-started", "23 divine-rescue"]);
});

test("a cancelled line makes way, and a suspended context takes and starts nothing", async () => {
  const { bench, queue, offer, shown } = setUp();
  offer("relay-started", "survivor-safe", "maker-shore");
  await bench.pass(1);
  queue.cancel("survivor-safe");
  queue.cancel("relay-started");
  bench.state = "suspended";
  expect(offer("low-health")).toEqual([false]);
  await bench.pass(9);
  bench.state = "running";
  queue.resume();
  await bench.pass(20);
  expect(shown()).toEqual(["0 relay-started", "10 maker-shore"]);
});

test("each take of a line comes with its own caption", async () => {
  for (const [index, take] of radioVariants.caralho?.entries() ?? []) {
    vi.spyOn(Math, "random").mockReturnValue(index / 2);
    const [caption, secondsOf] = [vi.fn(), vi.fn(() => 1)];
    const bench = new RadioBench(caption, secondsOf);
    bench.queue.play("caralho", always);
    await bench.pass(0);
    expect(secondsOf).toHaveBeenCalledWith(`./${take.file}`);
    expect(caption).toHaveBeenCalledWith("caralho", undefined, take.line);
  }
  expect.assertions(4);
});

test("the six last used lines and the preloaded ones stay decoded", async () => {
  const { queue } = setUp();
  const kick = await queue.preloadKick();
  const [first, second, ...others] = radioLineIds.filter((id) => id.startsWith("brother-")).slice(0, 7);
  const [used, unused] = [await queue.load(first), await queue.load(second)];
  for (const id of [first, ...others]) await queue.load(id);
  expect(await queue.load(first)).toBe(used);
  expect(await queue.load(second)).not.toBe(unused);
  expect(await queue.preloadKick()).toBe(kick);
});

test("the page fetches a file once, unless that failed", async () => {
  const fetched = vi.spyOn(globalThis, "fetch");
  fetched.mockResolvedValueOnce(new Response("", { status: 404 })).mockResolvedValueOnce(new Response("abc"));
  await expect(pageRadioHost.fetchBytes("./line")).rejects.toThrow("Radio unavailable");
  expect(await pageRadioHost.fetchBytes("./line")).toBe(await pageRadioHost.fetchBytes("./line"));
  expect(fetched).toHaveBeenCalledTimes(2);
});
