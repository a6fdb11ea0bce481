import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { awaitTextures, loadTexture, plainTextures, recallTextures, urbanAtlas } from "./textures";

const requested: FakeImage[] = [];

class FakeImage {
  onload = () => {};
  onerror = (_error: unknown) => {};
  removeAttribute(): void {}
  constructor() {
    requested.push(this);
  }
}

class FakeImageData {
  constructor(readonly data: Uint8ClampedArray) {}
}

beforeEach(() => {
  requested.length = 0;
  vi.useFakeTimers();
  vi.stubGlobal("Image", FakeImage);
  vi.stubGlobal("ImageData", FakeImageData);
  vi.stubGlobal("fetch", async () => new Response("", { status: 404 }));
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("the wait covers loads that start during it", async () => {
  const done = vi.fn();
  loadTexture("first.jpg", "color");
  awaitTextures().then(done);
  const second = loadTexture("second.jpg", "color");
  requested[0].onload();
  await vi.advanceTimersByTimeAsync(1);
  expect(done).not.toHaveBeenCalled();
  requested[1].onload();
  await vi.advanceTimersByTimeAsync(1);
  expect(done).toHaveBeenCalled();
  expect(second.image).toBe(requested[1]);
});

test("a broken file and a stalled one each leave a warning and the neutral pixel of their role", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const broken = loadTexture("broken.jpg", "normal");
  const stalled = loadTexture("stalled.jpg", "color");
  requested[0].onerror(new Error("404"));
  await Promise.all([awaitTextures(), vi.advanceTimersByTimeAsync(30_000)]);
  expect(broken.image).toEqual({ data: Uint8ClampedArray.of(128, 128, 255, 255) });
  expect(stalled.image).toEqual({ data: Uint8ClampedArray.of(255, 255, 255, 255) });
  expect(warn.mock.calls.map(([text]) => text)).toEqual([
    "Field texture unavailable: broken.jpg",
    "Field texture unavailable: stalled.jpg",
  ]);
});

test("a surface that stayed plain gets its picture when that can be had later", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const atlas = urbanAtlas();
  requested[0].onerror(new Error("offline"));
  await awaitTextures();
  expect(plainTextures()).toEqual([[expect.stringContaining("atlas"), atlas]]);
  const uploads = atlas.version;
  const recall = recallTextures();
  requested[1].onload();
  await recall;
  expect(atlas.image).toBe(requested[1]);
  expect(atlas.version).toBeGreaterThan(uploads);
  expect(plainTextures()).toEqual([]);
});
