import { expect, test, vi } from "vitest";
import { askCommunity } from "./requests";

test("a request ends in time and with the panel that asked, even if that is gone already", async () => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", async (_address: string, { signal }: { signal: AbortSignal }) => {
    signal.throwIfAborted();
    return new Promise((_answer, fail) => signal.addEventListener("abort", fail));
  });
  const ask = (life: AbortController) =>
    expect(askCommunity({ route: "meta" }, life.signal)).rejects.toThrow("timed out");
  const life = new AbortController();
  const unanswered = ask(life);
  await vi.advanceTimersByTimeAsync(15_000);
  await unanswered;
  const left = ask(life);
  life.abort();
  await left;
  await ask(life);
});
