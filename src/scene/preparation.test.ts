import { BoxGeometry, Group, Mesh } from "three";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { BattlefieldPreparation, type StepRunner } from "./preparation";

const passLength = 100; // ms

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A new district, on a card whose full pass ends with `finish`. */
function freshDistrict(finish = () => {}) {
  const card = {
    contextLost: false,
    filmShowing: false,
    charactersSettled: true,
    charactersError: "",
    awaitAssets: async () => {},
    workAhead: vi.fn(),
    warmBattlefield: (run: StepRunner) =>
      run("shaders", () => new Promise((resolve) => setTimeout(resolve, passLength)).then(finish)),
  };
  const preparation = new BattlefieldPreparation(card);
  preparation.invalidateResources();
  return { card, preparation };
}

const intoThePass = () => vi.advanceTimersByTimeAsync(passLength / 2);

test.each([
  ["invalidate", 1],
  ["invalidateResources", 2],
] as const)("%s during a pass is taken into the same run, at %i full passes", async (change, fullPasses) => {
  const { preparation } = freshDistrict();
  preparation.schedulePreparation();
  await intoThePass();
  const run = preparation.prepare();
  preparation[change]();
  expect(preparation.prepare()).toBe(run);
  expect([preparation.preparing, preparation.preparationStep]).toEqual([true, "shaders"]);
  await vi.runAllTimersAsync();
  expect(preparation.preparing).toBe(false);
  expect(preparation.status()).toMatchObject({ step: "ready", error: "", fullPasses });
});

test.each([false, true])("a pass cut short by a lost context is done again (it throws: %s)", async (throws) => {
  const { card, preparation } = freshDistrict(() => {
    if (throws && card.contextLost) throw new Error("no context");
  });
  await intoThePass();
  card.contextLost = true;
  await vi.runAllTimersAsync();
  expect(preparation.preparing).toBe(true);
  card.contextLost = false;
  preparation.schedulePreparation();
  await vi.runAllTimersAsync();
  expect(preparation.preparing).toBe(false);
  expect(preparation.status()).toMatchObject({ error: "", fullPasses: 2 });
});

test("a failure is reported once, to the one who waits too, and lets the game go on", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { preparation } = freshDistrict(() => {
    throw new Error("out of memory");
  });
  const outcome = preparation.prepare().catch(String);
  await vi.runAllTimersAsync();
  expect(await outcome).toBe("Error: out of memory");
  expect(preparation.preparing).toBe(false);
  expect(preparation.status().error).toBe("Error: out of memory");
  expect(warn).toHaveBeenCalledExactlyOnceWith("Battlefield preparation failed", expect.any(Error));
});

test.each([
  ["behind a film", "filmShowing", true],
  ["while the characters are on their way", "charactersSettled", false],
] as const)("%s it only works ahead, and starts when that is over", async (_, state, ahead) => {
  const { card, preparation } = freshDistrict();
  await vi.runAllTimersAsync();
  card[state] = ahead;
  preparation.invalidateResources();
  await vi.advanceTimersByTimeAsync(1000);
  expect(card.workAhead).toHaveBeenCalled();
  expect(preparation.status().fullPasses).toBe(1);
  card[state] = !ahead;
  await vi.advanceTimersByTimeAsync(210);
  expect(preparation.status().fullPasses).toBe(2);
});

test("a model released during a run leaves the scene at once and is freed when the run ends", async () => {
  const { preparation } = freshDistrict();
  const pickup = new Mesh(new BoxGeometry());
  const dispose = vi.spyOn(pickup.geometry, "dispose");
  const scene = new Group().add(pickup);
  await intoThePass();
  preparation.release(pickup);
  expect(scene.children).toEqual([]);
  expect(dispose).not.toHaveBeenCalled();
  await vi.runAllTimersAsync();
  expect(dispose).toHaveBeenCalledOnce();
});
