import { afterEach, beforeEach, expect, test, vi } from "vitest";

beforeEach(() => {
  vi.resetModules(); // each page has its own line
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const broken = () => new TypeError("Failed to fetch");
const silent = () => new DOMException("Loading a model timed out", "TimeoutError");

test.each([
  ["a short outage", broken, 20, "arrived"],
  ["a stall", silent, 20, "arrived"],
  ["a line that stays away", broken, Infinity, "TypeError: Failed to fetch"],
  ["a refusal", () => new Error("Model HTTP 404"), 1, "Error: Model HTTP 404"],
])("%s is sat out, but not for ever or for nothing", async (_, failure, seconds, outcome) => {
  const { throughOutage } = await import("./outage");
  const end = performance.now() + seconds * 1000;
  const load = throughOutage(async () => {
    if (performance.now() < end) throw failure();
    return "arrived";
  }).catch(String);
  await vi.advanceTimersByTimeAsync(35_000);
  expect(await load).toBe(outcome);
});

test("code that has come and is itself at fault is not waited for", async () => {
  const { loadCode } = await import("./outage");
  const fault = new TypeError("undefined is not a function");
  const load = loadCode(() => Promise.reject(fault)).catch(String);
  await vi.advanceTimersByTimeAsync(2000);
  expect(await load).toBe(String(fault));
});

test("a picture comes after an outage, and one that the server lacks is given up at once", async () => {
  const { loadPicture } = await import("./outage");
  let isGone = true;
  class Picture {
    onload = () => {};
    onerror = (_: unknown) => {};
    removeAttribute(): void {}
    set src(url: string) {
      queueMicrotask(() => (isGone || url === "missing.jpg" ? this.onerror(new Event("error")) : this.onload()));
    }
  }
  const fetch = vi.fn(async (url: string) => {
    if (isGone) throw broken();
    return new Response("", { status: url === "missing.jpg" ? 404 : 200 });
  });
  vi.stubGlobal("Image", Picture);
  vi.stubGlobal("fetch", fetch);
  const face = loadPicture("face.png");
  await vi.advanceTimersByTimeAsync(10_000);
  isGone = false;
  await vi.advanceTimersByTimeAsync(2000);
  expect(await face).toBeInstanceOf(Picture);
  await expect(loadPicture("missing.jpg")).rejects.toThrow("Loading missing.jpg failed");
});

const never = Infinity;
test.each([
  ["has its full time again after a stall", false, [never, 20], "arrived"],
  ["is given up after two full tries", false, [never, never, 20], "Error: Loading face.png failed: 200"],
  ["has two full tries after a short one", true, [never, never, 20], "arrived"],
])("a picture %s", async (_, isSilent, seconds, outcome) => {
  const { loadPicture } = await import("./outage");
  const { withLoadLimit } = await import("./asset-queue");
  class Picture {
    onload = () => {};
    removeAttribute(): void {}
    set src(_: string) {
      const after = seconds.shift() ?? never;
      if (after !== never) setTimeout(() => this.onload(), after * 1000);
    }
  }
  vi.stubGlobal("Image", Picture);
  vi.stubGlobal("fetch", async () => new Response());
  if (isSilent) withLoadLimit(new Promise(() => {}), "a model").catch(() => {});
  await vi.advanceTimersByTimeAsync(30_000);
  const end = loadPicture("face.png").then(() => "arrived", String);
  await vi.advanceTimersByTimeAsync(90_000);
  expect(await end).toBe(outcome);
});
