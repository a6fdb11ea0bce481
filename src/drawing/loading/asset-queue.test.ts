import { expect, test, vi } from "vitest";
import { AssetQueue, assetQueue, withLoadLimit } from "./asset-queue";

test("a fourth load waits for a slot, which three stalled ones give up after 30 s", async () => {
  vi.useFakeTimers();
  const stall = () => assetQueue.run(() => withLoadLimit(new Promise(() => {}), "a model")).catch(String);
  const stalled = [stall(), stall(), stall()];
  const fourth = vi.fn();
  void assetQueue.run(fourth);
  await vi.advanceTimersByTimeAsync(29_999);
  expect(fourth).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(fourth).toHaveBeenCalled();
  expect(await stalled[0]).toBe("TimeoutError: Loading a model timed out");
  vi.useRealTimers();
});

test("a load that arrives while the whole page stands still is not late", async () => {
  vi.useFakeTimers();
  let arrive = (_model: string): void => {};
  const load = withLoadLimit(new Promise<string>((resolve) => (arrive = resolve)), "a model");
  vi.advanceTimersToNextTimer(); // on waking up, the page first runs the timer that is overdue
  arrive("the model");
  expect(await load).toBe("the model");
  vi.useRealTimers();
});

test("on a slow line, whatever arrives gives the others their full time again", async () => {
  vi.useFakeTimers();
  const failed = vi.fn();
  withLoadLimit(new Promise(() => {}), "a model").catch(failed);
  await vi.advanceTimersByTimeAsync(29_000);
  await withLoadLimit(Promise.resolve(), "a picture");
  await vi.advanceTimersByTimeAsync(29_000);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(failed).toHaveBeenCalled();
  vi.useRealTimers();
});

test("a picture that can't be had says which one it was", async () => {
  await expect(withLoadLimit(Promise.reject(new Event("error")), "face.png")).rejects.toThrow(
    "Loading face.png failed",
  );
});

test("a task that throws fails alone", async () => {
  const queue = new AssetQueue(1);
  const broken = queue.run(() => JSON.parse("{"));
  const sound = queue.run(() => 7);
  await expect(broken).rejects.toThrow(SyntaxError);
  expect(await sound).toBe(7);
  expect(() => new AssetQueue(1.5)).toThrow("Invalid asset concurrency");
});
