import { expect, test, vi } from "vitest";
import { type HapticsDriver, HapticsGate } from "./haptics";

function device(driver: HapticsDriver = { pulse: vi.fn() }) {
  const world = { haptics: true, now: 0, hidden: false };
  const gate = new HapticsGate(
    world,
    driver,
    () => world.now,
    () => world.hidden,
  );
  return { gate, world };
}

test.each([
  ["blast", "blast", 1000, false],
  ["hyperlash", "blast", 700, false],
  ["hyperlash", "blast", 1500, true],
  ["blast", "hyperlash", 700, true],
  ["blast", "divine", 500, false],
] as const)("after a %s, a %s %i ms later vibrates: %s", async (first, second, gap, felt) => {
  const { gate, world } = device();
  await gate.pulse(first);
  world.now = gap;
  expect(gate.pulse(second)).toBe(felt);
});

test("a pulse refused by the setting or a hidden page doesn't delay the next", () => {
  const { gate, world } = device();
  world.haptics = false;
  expect(gate.pulse("blast")).toBe(false);
  Object.assign(world, { haptics: true, hidden: true });
  expect(gate.pulse("blast")).toBe(false);
  world.hidden = false;
  expect(gate.pulse("blast")).toBe(true);
});

test("a failed pulse silences the device for good, unless it was stopped first", async () => {
  const pulse = vi.fn(() => Promise.reject(new Error("no motor")));
  const { gate, world } = device({ pulse });
  gate.pulse("blast");
  gate.stop();
  for (world.now of [2000, 4000, 6000]) {
    await Promise.resolve();
    gate.pulse("blast");
  }
  expect(pulse).toHaveBeenCalledTimes(2);
});
