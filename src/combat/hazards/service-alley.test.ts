import { expect, test } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import { createRun, type RunState } from "../../core/run-state";
import type { CompanionRecord } from "../companion/companion";
import { breakKickRack, castKickRack, createKickRack } from "./kick-rack";
import { findServiceAlley, isValidShortcut, repairShortcut, shortcutGuidance } from "./service-alley";

const alley = { x: 32, z: 30, width: 5, backs: [29, 29] satisfies [number, number] };
const tools = { free: () => true, visible: () => true, clear: () => true };

function atTheGate(): RunState & { companion: CompanionRecord } {
  const run = createRun();
  Object.assign(run.player, { x: 34, z: 30 });
  // biome-ignore format: one record
  const companion: CompanionRecord = { phase: "active", seed: 1, nextAt: 0, x: 37, z: 30, angle: 0, remaining: 20, phaseTime: 0, think: 0, cooldown: 0, chatter: 0, attacks: 3, orbit: 0, visits: 1, decoded: 1, signal: 0, goal: { x: 37, z: 30 } };
  return { ...run, phase: "playing", shortcut: { progress: 0, open: false, discovered: true }, companion };
}

/** Works until he stops, and answers the stages that he went through. */
function repair(run: RunState): string[] {
  const stages = new Set<string>();
  for (let stage: string | undefined = ""; stage !== undefined; ) {
    stage = repairShortcut(run, alley, 1 / 60, tools);
    if (stage) stages.add(stage);
    expect(isValidShortcut(run.shortcut)).toBe(true);
  }
  return [...stages];
}

test.each([
  [3.3, false],
  [7, true],
  [7.1, false],
])("a gap of %f m is an alley: %s", (gap, found) => {
  const buildings = [22, 39].map((z) => ({ x: 23, z, w: 12, d: 17 - gap }));
  expect(findServiceAlley(buildings) !== undefined).toBe(found);
  expect(findServiceAlley([...buildings, { x: 32, z: 30, w: 1, d: 1 }])).toBeUndefined();
});

test("the repair outlasts a flat battery and opens the gate on the next visit", () => {
  const run = atTheGate();
  expect(shortcutGuidance(run, alley, false)).toMatchObject({ progress: null, target: { x: 33.2, z: 29.7 } });
  run.companion.remaining = 1.5 + 25 / 60;
  expect(repair(run)).toEqual(["approach", "working"]);
  expect(shortcutGuidance(run, alley, true)?.progress).toBeCloseTo(0.75 / 4);
  run.companion.remaining = 10;
  expect(repair(run)).toEqual(["working", "opened"]);
  expect(run.companion.remaining).toBeCloseTo(3.5);
  expect(shortcutGuidance(run, alley, false)).toBeNull();
});

test.each<[string, (run: ReturnType<typeof atTheGate>) => unknown]>([
  ["an infected near the stand", (run) => run.zombies.push(enemyAt("walker", 26.3, 29.7))],
  ["the hero away", (run) => Object.assign(run.player, { x: 36.3, z: 29.7 })],
  ["nothing decoded", (run) => Object.assign(run.companion, { decoded: 0 })],
])("no repair with %s", (_, change) => {
  const run = atTheGate();
  change(run);
  expect(repair(run)).toEqual([]);
});

test("a landed kick breaks the rack once, from any side, but not through a wall", () => {
  const rack = { x: 0, z: 0, w: 4, d: 0.8 };
  const reach = (x: number, z: number, heading: number) => castKickRack(rack, { x, z }, heading)?.distance;
  expect([reach(0, -3, 0), reach(1, 3, Math.PI), reach(5, 0, -Math.PI / 2)]).toEqual([2.6, 2.6, 3]);
  for (const miss of [reach(0, -4.3, 0), reach(2.1, -3, 0), reach(0, 3, 0), reach(0, -3, Number.NaN)]) {
    expect(miss).toBeUndefined();
  }
  const run: RunState = { ...createRun(), phase: "playing", kickRack: createKickRack() };
  const kick = (phase: "windup" | "recover", seen: boolean) => {
    const intent = { kind: "kick", phase, time: 1, heading: 0, x: 0, z: 5, hit: false } as const;
    return breakKickRack(run, rack, enemyAt("oskid", 0, -3, { intent }), () => seen) !== undefined;
  };
  const kicks = [kick("windup", true), kick("recover", false), kick("recover", true), kick("recover", true)];
  expect(kicks).toEqual([false, false, true, false]);
});
